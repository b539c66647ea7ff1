#include "match/invitations/InvitFriendsUILogic.h"

#include "base/Clock.h"
#include "match/MatchDatas.h"
#include "match/MatchRequests.h"
#include "social/people/FriendDataManager.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Players.h"

#include <algorithm>

namespace {
constexpr double kInvitTimecd = 61;  // s
}

// ---- a row

void InvitUserItem::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnClick(mTData); }});
}
void InvitUserItem::ReloadDatas(std::string role) {
  mTData = std::move(role);
  OtherRoles::Ins().GetOtherRoleInfo(mTData, {this, &InvitUserItem::UpdateUserInfo});
}
void InvitUserItem::UpdateUserInfo(const OtherRoleInfo& who) {
  if (who.roleId != mTData) return;
  UpdateLabel("UserName", who.about.RoleName);
  UpdateLabel("StateLabel", UICommonUtil::GetMilitaryRankName(int(who.about.Level)));
}
void InvitUserItem::Select(bool selected) { UpdateActive("SelectFlag", selected); }

// ---- the list

void InvitFriendsUILogic::LoadResource() {
  ClosesWith("CloseButton", &InvitFriendsUILogic::OnCloseClick);
  need("sureButton").click(this, &InvitFriendsUILogic::OnInvitClick);
  mFriendListUI.OnNew([this](InvitUserItem& row) { row.OnClick = {this, &InvitFriendsUILogic::OnSelect}; });
  need("SelectFriends", mFriendListUI);
}

void InvitFriendsUILogic::ShowUI(const Param& param) {
  mSelected.clear();
  Listen(FriendDataManager::Ins().onFriendDataUpdate, &InvitFriendsUILogic::ReloadDatas);
  Listen(MatchDatas::Ins().mTeamInfodata.changed, &InvitFriendsUILogic::ReloadDatas);
  Screen::ShowUI(param);
}
void InvitFriendsUILogic::HideUI() {
  Unlisten(FriendDataManager::Ins().onFriendDataUpdate, &InvitFriendsUILogic::ReloadDatas);
  Unlisten(MatchDatas::Ins().mTeamInfodata.changed, &InvitFriendsUILogic::ReloadDatas);
  Screen::HideUI();
}

bool InvitFriendsUILogic::IsInvited(const std::string& role) const {
  const auto found = mInvitedEnd.find(role);
  return found != mInvitedEnd.end() && found->second > Clock::Now();
}

void InvitFriendsUILogic::ReloadDatas() {
  std::vector<std::string> offered;
  for (const FriendData& one : FriendDataManager::Ins().GetFriendList())
    if (one.Online && !MatchDatas::Ins().mTeamInfodata.Member(one.RoleId) && !IsInvited(one.RoleId))
      offered.push_back(one.RoleId);
  std::erase_if(mSelected, [&](const auto& one) { return !std::ranges::count(offered, one.first); });
  if (offered.size() == 1) mSelected.try_emplace(offered[0], true);  // there is nothing to choose
  UpdateActive("NoFriend", offered.empty());
  UpdateActive("SelectFriends", !offered.empty());
  UpdateActive("sureButton", !offered.empty());
  mFriendListUI.Show(std::move(offered), [this](InvitUserItem& row, const std::string& role) {
    row.ReloadDatas(role);
    row.Select(mSelected[role]);
  }, kKeepPlace);
}

void InvitFriendsUILogic::OnSelect(const std::string& role) {
  mSelected[role] = !mSelected[role];
  mFriendListUI.Refresh();
}

void InvitFriendsUILogic::OnInvitClick() {
  std::vector<std::string> invited;
  for (const auto& [role, selected] : mSelected)
    if (selected) invited.push_back(role);
  if (invited.empty()) return;
  for (const std::string& role : invited) mInvitedEnd[role] = Clock::Now() + kInvitTimecd;
  DepotStageEvent::SendToServerTeamInvitation(invited);
  OnCloseClick();
}

void InvitFriendsUILogic::OnCloseClick() {
  if (GetOwner()) GetOwner()->PopUIBase();
}
