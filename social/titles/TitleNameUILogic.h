#pragma once

#include "ui/CellList.h"
#include "ui/Screen.h"

struct StdTitle;

// One of the looks that the hall can have.
class TitleSelectItem : public Cell<const StdTitle*> {
public:
  explicit TitleSelectItem(Ref<engine::Node> object) : Cell<const StdTitle*>(std::move(object), true) {}
  void ReloadDatas(const StdTitle* title) override;
  void RefreshSelectInfo(const StdTitle* picked);
  void OnClickItem(Ref<engine::Node>) override { OnClickCallBack(mTData); }
  Callback<void(const StdTitle* title)> OnClickCallBack;
};

// Where the player chooses how his hall looks.
class TitleNameUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void SelectItemCallBack(const StdTitle* title);
  void OnClickOpCallBack();

  CellList<TitleSelectItem> mItems;
  const StdTitle* mPicked = nullptr;
};
