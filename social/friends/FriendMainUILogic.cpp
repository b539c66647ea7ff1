/*
 * Runs the tabs of the friends screen, with one panel visible at a time. LoadResource fills a slot
 * of mTabs for each tab, and the other methods reach item and panel through Of(mTab). ReloadDatas
 * picks a tab if none is chosen and opens it by way of OnClickTopTab, as a tap does. Follow
 * listens to the friend data and refreshes just the count and the red dots.
 */
#include "social/friends/FriendMainUILogic.h"

#include "base/Format.h"
#include "social/friends/AddFriendUILogic.h"
#include "social/friends/FriendApplyUILogic.h"
#include "social/friends/FriendBlackListUILogic.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/people/FriendUILogic.h"
#include "widgets/people/PlayerOperateBox.h"

void FriendMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  const auto add = [this](FriendTab tab, const char* button, const char* text, const Ref<PeoplePanel>& panel) {
    Tab& one = Of(tab);
    need(button, one.item, TabItem::Click(this, &FriendMainUILogic::OnClickTopTab));
    // The tab's number is its index in mTabs, the id given to its item and the argument of
    // OnClickTopTab, so these have to agree.
    one.item->RefreshDateItemInfo(int(tab), L(text), false);
    one.panel = panel;
    panel->OnTap = {this, &FriendMainUILogic::OpenOperateBox};
  };
  // Kept under its own type as well, because HideUI needs ClearFindData from it.
  mAddFriend = AddSubUI<AddFriendUILogic>("AddFriendPart");
  add(FriendTab::Friend, "FriendTab", "ID_Friend_Friend", AddSubUI<FriendUILogic>("FriendPart"));
  add(FriendTab::AddFriend, "AddFriendTab", "ID_Friend_AddFriend", mAddFriend);
  add(FriendTab::FriendApply, "FriendApplyTab", "ID_Friend_FriendApply",
      AddSubUI<FriendApplyUILogic>("FriendApplyPart"));
  add(FriendTab::BlackList, "BlackListTab", "ID_Friend_BlackList", AddSubUI<FriendBlackListUILogic>("BlackListPart"));
  need("OperateBox", mOperateBox);
  mOperateBox->deletes = true;
  need("RoleCurrencyGrid", mPlayerCurrency, this);
}

void FriendMainUILogic::ShowUI(const Param& param) {
  if (!IsCovered()) FriendDataManager::Ins().ClearProposed();  // the answer to the last search may have come too late
  Listen(FriendDataManager::Ins().changed, &FriendMainUILogic::Follow);
  Screen::ShowUI(param);
}

// Keeps the search and the tab while another screen covers this one.
void FriendMainUILogic::HideUI() {
  mOperateBox->Close();
  // Has to come before mTab is reset below: afterwards nothing would tell which panel to hide.
  // Over itself has no slot in mTabs.
  if (mTab != FriendTab::Over) Of(mTab).panel->HideUI();
  if (!IsCovered()) {
    mAddFriend->ClearFindData();
    // Makes the next ReloadDatas choose a tab again. Under another screen mTab is kept, and the
    // same tab comes back.
    mTab = FriendTab::Over;
  }
  Screen::HideUI();
}

void FriendMainUILogic::ReloadDatas() {
  mPlayerCurrency->ShowUsual();
  const bool alone = FriendDataManager::Ins().GetFriendList().empty();
  // Somebody without friends starts at the suggestions, since the friend list would be empty; with
  // one friend or more it is the list.
  if (mTab == FriendTab::Over) mTab = alone ? FriendTab::AddFriend : FriendTab::Friend;
  // A visible tab stays as it is when only a balance has changed: the player may be typing a name there.
  if (!Of(mTab).panel->IsVisible()) OnClickTopTab(int(mTab));
  Follow();
}

void FriendMainUILogic::OnClickTopTab(int tab) {
  // The old panel is hidden while mTab still names it. ReloadDatas may pass the tab that is
  // already current; its panel is then hidden and shown again.
  if (mTab != FriendTab::Over) Of(mTab).panel->HideUI();
  mTab = FriendTab(tab);
  for (const Tab& one : mTabs) one.item->SwitchTabState(tab);
  Of(mTab).panel->ShowUI({});
  SlideIn(Find<engine::Node>("Panels"));
  UpdateActive("LTAnchor", mTab != FriendTab::BlackList);
  // With each tab, since suggested players may have become friends by their own requests.
  FriendDataManager::Ins().CheckRecommendData();
}

void FriendMainUILogic::Follow() {
  const FriendDataManager& friends = FriendDataManager::Ins();
  UpdateLabel("FriendNumLabel", Format(L("ID_FriendCount"), friends.GetFriendList().size(), friends.MaxFriendCount));
  // Both dots are computed afresh from the data, so they go out again once the last request is
  // answered or no gift waits.
  Of(FriendTab::FriendApply).item->RedPrompt(!friends.GetFriendApplyList().empty());
  Of(FriendTab::Friend).item->RedPrompt(friends.AnyGiftWaits());
}

void FriendMainUILogic::OpenOperateBox(PersonCell& row) { mOperateBox->Open(row.ItemDatas(), "", row.GetItemObj()); }
