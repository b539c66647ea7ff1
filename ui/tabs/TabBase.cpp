/*
 * Keeps a growing list of tabs cloned from a hidden template. Tabs are reused by position and
 * hidden rather than destroyed, and a click passes the tab's id to the owner.
 */
#include "ui/tabs/TabBase.h"

#include "ui/WidgetHelper.h"

void TabBase::LoadUI() {
  need("TabGrid", TabGrid);
  need("TabItem", TabItemTamplate);
  TabScrollView = RootObj->Get<engine::ScrollView>();
  InitUI();
  UpdateActive(TabItemTamplate, false);
}

void TabBase::RefreshTabItemState(int clickID) {
  for (const auto& tab : CurrentTabItemList)
    if (tab) tab->SwitchTabState(clickID);
}

std::shared_ptr<TabItem> TabBase::GetIntroduceItem(std::size_t index, int id) {
  if (index < CurrentTabItemList.size()) return CurrentTabItemList[index];
  // Appends just one tab, however large the index is. Without a template the entry is empty, hence
  // the tests in the loops over this list.
  return CurrentTabItemList.emplace_back(CreateItem(id));
}

std::shared_ptr<TabItem> TabBase::CreateItem(int itemID) {
  if (!TabItemTamplate) return {};
  const Ref<engine::Node> object = Clone(*TabItemTamplate, TabItemTamplate->Parent());
  object->SetActive(true);
  return MakeCell<TabItem>(itemID, object, TabItem::Click(this, &TabBase::DateItemOnClick));
}

void TabBase::HideIntroduceItem() {
  for (const auto& tab : CurrentTabItemList)
    if (tab) tab->ActiveItem(false);
}

void TabBase::RepositionGrid() {
  UIHelper::RepositionGrid(TabGrid);
  UIHelper::ResetScrollViewPosition(TabScrollView);
}
