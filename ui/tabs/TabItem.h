#pragma once

#include "ui/cells.h"

#include <string>

// One tab of a strip (ui/tabs/TabBase.h). The selected one can't be clicked again; `disabled=` in its layout defines
// its look.
class TabItem : public ItemBase {
public:
  using Click = Callback<void(int id)>;
  TabItem(int id, Ref<engine::Node> object, Click itemOnClickCallBack)
      : ItemBase(id, std::move(object)), ItemOnClickCallBack(std::move(itemOnClickCallBack)) {}
  void LoadUI() override;

  virtual void SwitchTabState(int clickID);  // which tab is chosen now
  virtual void RefreshDateItemInfo(int id, const std::string& name, bool redPrompt);

  void RedPrompt(bool show) { UpdateActive(RedObj, show); }
  void LockPrompt(bool locked) { UpdateActive(LockObj, locked); }
  void UpdateTabLabel(const std::string& text);  // hidden when empty

protected:
  virtual void ItemOnClick(Ref<engine::Node>) { ItemOnClickCallBack(ItemID); }

  Ref<engine::Label> TabLabel;
  Ref<engine::Button> TabBtn;
  Ref<engine::Node> RedObj, LockObj;

private:
  Click ItemOnClickCallBack;
};

// The same as a cell of a recycled list, which fills it with other data again and again.
class WrapTabItem : public TabItem {
public:
  WrapTabItem(Ref<engine::Node> object, Click itemOnClickCallBack)
      : TabItem(0, std::move(object), std::move(itemOnClickCallBack)) {}
  int BaseID() const override { return ItemDataT<int>(); }
};
