/*
 * Shows one tab's caption and marks, and reports its current id when clicked.
 */
#include "ui/tabs/TabItem.h"

#include "ui/WidgetHelper.h"

void TabItem::LoadUI() {
  need("BtnItemLabel", TabLabel);
  find("Red", RedObj);
  find("Lock", LockObj);
  TabBtn = RootObj->Get<engine::Button>();
  RedPrompt(false);
  LockPrompt(false);
  AddWidgetClickCallback(RootObj, {this, &TabItem::ItemOnClick});
}

// With 3 as the chosen id, tab 3 gets its button disabled and the others get theirs enabled.
void TabItem::SwitchTabState(int clickID) { UpdateEnabled(TabBtn, clickID != ItemID); }

void TabItem::RefreshDateItemInfo(int id, const std::string& name, bool redPrompt) {
  ActiveItem(true);
  ItemID = id;
  UpdateTabLabel(name);
  RedPrompt(redPrompt);
}

void TabItem::UpdateTabLabel(const std::string& text) { UIHelper::SetLabelInfo(TabLabel, text); }
