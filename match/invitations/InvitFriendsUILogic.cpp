/*
 * Lets the player pick friends who are online and not in the team, and invites them together.
 * ReloadDatas works out who is offered and cleans up mSelected; a tap on a row reaches OnSelect,
 * and the button OnInvitClick, which sends and closes. mInvitedEnd holds the time until which an
 * invited friend can't be picked again. Team must be set before ShowUI, which listens to it.
 */
#include "match/invitations/InvitFriendsUILogic.h"

#include "base/Clock.h"
#include "match/MatchRequests.h"
#include "match/team/TeamRecord.h"
#include "social/people/FriendDataManager.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Players.h"

#include <algorithm>

namespace {
// InvitManager keeps an invitation for 60 s, so this wait lasts one second longer.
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
  // Drops a late answer about somebody whom the row no longer shows.
  if (who.roleId != mTData) return;
  UpdateLabel("UserName", who.about.RoleName);
  UpdateLabel("StateLabel", invited ? L("ID_Invited") : UICommonUtil::GetMilitaryRankName(int(who.about.Level)));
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
  // The choice starts afresh, but mInvitedEnd stays, so opening the list again doesn't shorten
  // anybody's wait.
  mSelected.clear();
  Listen(FriendDataManager::Ins().onFriendDataUpdate, &InvitFriendsUILogic::ReloadDatas);
  Listen(Team->changed, &InvitFriendsUILogic::ReloadDatas);
  Screen::ShowUI(param);
}
void InvitFriendsUILogic::HideUI() {
  // Takes back the Listen calls of ShowUI, so Team must still be the same one.
  Unlisten(FriendDataManager::Ins().onFriendDataUpdate, &InvitFriendsUILogic::ReloadDatas);
  Unlisten(Team->changed, &InvitFriendsUILogic::ReloadDatas);
  Screen::HideUI();
}

bool InvitFriendsUILogic::IsInvited(const std::string& role) const {
  const auto found = mInvitedEnd.find(role);
  // Entries stay after their time, and only the comparison counts: invited at 100, a friend is
  // free again at 161.
  return found != mInvitedEnd.end() && found->second > Clock::Now();
}

void InvitFriendsUILogic::ReloadDatas() {
  std::vector<std::string> offered;
  for (const FriendData& one : FriendDataManager::Ins().GetFriendList())
    if (one.Online && !Team->Member(one.RoleId)) offered.push_back(one.RoleId);
  // A friend whose data isn't known yet counts as an empty name and comes first.
  std::ranges::sort(offered, {}, [](const std::string& role) {
    const auto known = OtherRoles::Ins().GetOtherRoleInfo(role);
    return known ? std::string(known->about.RoleName) : std::string();
  });
  // Without this, OnInvitClick could send to friends who have gone offline, joined the team or
  // been invited already.
  std::erase_if(mSelected, [&](const auto& one) { return IsInvited(one.first) || !std::ranges::count(offered, one.first); });
  // try_emplace keeps an existing entry, so a lone friend whom the player has deselected stays
  // deselected.
  if (offered.size() == 1 && !IsInvited(offered[0])) mSelected.try_emplace(offered[0], true);  // there is nothing to choose
  UpdateActive("NoFriend", offered.empty());
  UpdateActive("SelectFriends", !offered.empty());
  // all_of is true for an empty list, so the button is hidden then, too.
  UpdateActive("sureButton", !std::ranges::all_of(offered, [this](const std::string& role) { return IsInvited(role); }));
  mFriendListUI.Show(std::move(offered), [this](InvitUserItem& row, const std::string& role) {
    // Must come before ReloadDatas, as UpdateUserInfo chooses the state label by it.
    row.invited = IsInvited(role);
    row.ReloadDatas(role);
    row.Select(mSelected[role]);
  }, kKeepPlace);
}

void InvitFriendsUILogic::OnSelect(const std::string& role) {
  if (IsInvited(role)) return;  // he has a minute to answer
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
