#pragma once

#include "ui/tabs/TabItem.h"

#include <memory>
#include <vector>

// A strip of tabs, copies of one in its layout; TabStrip.ui is the usual one. Derived classes fill it from a list of
// ids:
//
//   HideIntroduceItem();
//   for (std::size_t i = 0; i < ids.size(); ++i)
//     if (const auto tab = GetIntroduceItem(i, ids[i])) tab->RefreshDateItemInfo(ids[i], NameOf(ids[i]), false);
//   RepositionGrid();
//
// The callback gets the tab that was clicked; RefreshTabItemState then shows it as selected.
// Nothing in the game uses this.
class TabBase : public CellBase {
public:
  TabBase(Ref<engine::Node> object, TabItem::Click clickTabCallBack)
      : CellBase(std::move(object)), ClickTabCallBack(std::move(clickTabCallBack)) {}
  void LoadUI() override;

  virtual void RefreshTabItemState(int clickID);
  // The tab at that place, which keeps the id that it has; a new one behind the last when there is none.
  virtual std::shared_ptr<TabItem> GetIntroduceItem(std::size_t index, int id);
  virtual std::shared_ptr<TabItem> CreateItem(int itemID);  // none without a template

  void HideIntroduceItem();
  void RepositionGrid();

protected:
  virtual void InitUI() {}
  void DateItemOnClick(int tabID) { ClickTabCallBack(tabID); }

  Ref<engine::Grid> TabGrid;
  Ref<engine::ScrollView> TabScrollView;
  Ref<engine::Node> TabItemTamplate;
  std::vector<std::shared_ptr<TabItem>> CurrentTabItemList;

private:
  TabItem::Click ClickTabCallBack;
};
