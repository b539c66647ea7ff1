/*
 * Joins the veteran's and the newcomer's panels in one screen and decides which of them shows. On
 * each change of SolderFriendDataManager, ReloadDatas works out which sides are open to the
 * player, lets Switch exchange the panels and then sets the red marks of the tabs. mChosen is the
 * side that the player wants, mShown the one on the screen. Both panels pass taps on a person to
 * the same operate box.
 */
#include "social/comrades/SolderFriendUILogic.h"

#include "social/comrades/SolderAwardUILogic.h"
#include "social/comrades/SolderBindingOldTaskUI.h"
#include "social/comrades/SolderInviteNewUI.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/people/PlayerOperateBox.h"

void SolderFriendUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("HelpButton").click(this, &SolderFriendUILogic::OnHelp);
  const auto tab = [this](const char* button, std::shared_ptr<WrapTabItem>& item, Side side, const char* text) {
    need(button, item, TabItem::Click(this, &SolderFriendUILogic::OnTab));
    item->RefreshDateItemInfo(side, L(text), false);
  };
  tab("TaskTabButton", mIsLedTab, IsLed, "ID_SolderBingdingOldTab");
  tab("InviteTabButton", mInvitesTab, Invites, "ID_InviteNewTab");
  mInviteNewUI = AddSubUI<SolderInviteNewUI>("InviteParent");
  mBindingOldUI = AddSubUI<SolderBindingOldTaskUI>("BindingOldParent");
  mSolderAwardUI = AddSubUI<SolderAwardUILogic>("AwardParnetPanel");
  mInviteNewUI->OnTap = {this, &SolderFriendUILogic::OpenOperateBox};
  mBindingOldUI->OnTap = {this, &SolderFriendUILogic::OpenOperateBox};
  mInviteNewUI->OnAwards = {*this, [this](const std::string& newcomer) { PushUIBase(mSolderAwardUI, newcomer); }};
  need("OperateBox", mOperateBox);
}

void SolderFriendUILogic::ShowUI(const Param& param) {
  // A fresh opening takes the present veteran as known. After a cover the old value stays, so a
  // veteran bound meanwhile still counts as a change in ReloadDatas.
  if (!IsCovered()) mVeteran = SolderFriendDataManager::Ins().SolderOldRoleID();
  Listen(SolderFriendDataManager::Ins().changed, &SolderFriendUILogic::ReloadDatas);
  Screen::ShowUI(param);
}
void SolderFriendUILogic::HideUI() {
  mOperateBox->Close();
  // Also resets mShown; otherwise Switch would return at once at the next opening and leave the
  // panel hidden.
  Switch(Nothing);
  // A covered screen comes back, so its pushed panels, typed code and chosen tab are kept.
  if (!IsCovered()) {
    PopAllUI();
    mBindingOldUI->ForgetCode();
    mChosen = IsLed;
  }
  Screen::HideUI();
}

void SolderFriendUILogic::ReloadDatas() {
  SolderFriendDataManager& comrades = SolderFriendDataManager::Ins();
  const bool mayBeLed = comrades.ShowBindingOldTab(), mayInvite = comrades.CanInviteNewPlayer();
  const std::string veteran = comrades.SolderOldRoleID();
  if (std::exchange(mVeteran, veteran) != veteran) mChosen = IsLed;
  UpdateActive("Tabs", mayBeLed && mayInvite);
  // The player's choice counts only when both sides are open; with neither open, Invites shows.
  Switch(!mayBeLed ? Invites : mayInvite ? mChosen : IsLed);
  // Comes before the marks, because HaveCanReceiveTask looks at whether the requests have been
  // checked.
  if (mShown == Invites) comrades.CheckSolderApply(true);
  mIsLedTab->RedPrompt(comrades.HaveCanReceiveNewRoleTask());
  mInvitesTab->RedPrompt(comrades.HaveCanReceiveTask());
}

void SolderFriendUILogic::Switch(Side side) {
  // The same side again changes nothing, so ReloadDatas can call this at each update without
  // reopening a panel.
  if (std::exchange(mShown, side) == side) return;
  if (side != Invites) mInviteNewUI->HideUI();
  if (side != IsLed) mBindingOldUI->HideUI();
  if (side == Invites) mInviteNewUI->ShowUI({});
  if (side == IsLed) mBindingOldUI->ShowUI({});
  for (const auto& tab : {mIsLedTab, mInvitesTab}) tab->SwitchTabState(side);
}

void SolderFriendUILogic::OnTab(int side) {
  mChosen = Side(side);
  ReloadDatas();
}

void SolderFriendUILogic::OnHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_SolderRuleTitle"), .Rule = L("ID_SolderRuleDes")});
}

void SolderFriendUILogic::OpenOperateBox(PersonCell& card) {
  mOperateBox->Open(card.ItemDatas(), "", card.GetItemObj());
}
