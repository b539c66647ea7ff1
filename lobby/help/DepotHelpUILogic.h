#pragma once

#include "lobby/help/HelpPages.h"

#include <array>

class HelpBtnItem : public Cell<HelpBtnInfo> {
public:
  explicit HelpBtnItem(Ref<engine::Node> object) : Cell<HelpBtnInfo>(std::move(object), true) {}
  void ReloadDatas(HelpBtnInfo info) override;
  void RefreshItemState(std::int32_t currentID);  // the chosen one can't be clicked
  void OnClickItem(Ref<engine::Node>) override { onClick(ItemDatas().BtnID); }
  Callback<void(std::int32_t id)> onClick;
};

// The help: topics, their entries, and the page of the chosen one.
class DepotHelpUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;

  void RefreshFirstBtnState(std::int32_t firstID);
  void RefreshSceondBtnState(std::int32_t secondID);

private:
  template <class Page> void AddPage(std::string_view name);

  CellList<HelpBtnItem> mTopFirstBtn, mButtomSecondBtn;
  std::vector<Ref<HelpIntroduceUIBase>> mPages;       // by template, from 1 on
  std::array<Ref<HelpIntroduceUIBase>, 2> mDisplays;  // the first page, for keys and for touch controls
  std::int32_t mFirst = 0, mSecond = 0;
};
