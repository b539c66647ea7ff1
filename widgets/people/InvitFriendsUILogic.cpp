#include "widgets/people/InvitFriendsUILogic.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "state/match/MatchRequests.h"
#include "state/match/invitations/InvitManager.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/FriendDataManager.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <unicode/coll.h>

#include <algorithm>
#include <memory>

namespace {

// Friends first, by name as in a dictionary: neither capital letters nor accents decide first, in any alphabet. Members
// of the guild stay in its order: their names are requested row by row, and each would move the rows under the finger.
void SortPeople(std::vector<std::string>& roles) {
  const auto nameOf = [](const std::string& role) {
    const auto known = OtherRoles::Ins().GetOtherRoleInfo(role);
    return known ? std::string(known->about.RoleName) : "";
  };
  const auto others = std::ranges::stable_partition(
      roles, [](const std::string& role) { return FriendDataManager::Ins().IsFriend(role); });
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<icu::Collator> dictionary(icu::Collator::createInstance(icu::Locale::getRoot(), error));
  if (!dictionary) return;
  std::stable_sort(roles.begin(), others.begin(), [&](const std::string& a, const std::string& b) {
    return dictionary->compareUTF8(nameOf(a), nameOf(b), error) == UCOL_LESS;
  });
}

}  // namespace

// ---- InvitUserItem: one player

void InvitUserItem::ShowPerson(const OtherRoleInfo& who) {
  PersonCell::ShowPerson(who);
  const bool locked = who.IsGetRoleInfo && who.about.Level < least;
  const int seconds = InvitManager::Ins().SecondsToAnswer(who.roleId);
  if (locked)
    Text("State", Format(L("ID_FromRank"), least), UICommonUtil::Ink("dim"));
  else if (seconds)
    Text("State", Format(L("ID_Invited"), seconds), UICommonUtil::Ink("accent"));
  Shown("SelectFlag", selected && !locked);
}

// ---- InvitFriendsUILogic: the list

void InvitFriendsUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("sureButton").click(this, &InvitFriendsUILogic::OnInvitClick);
  need("SelectAllButton").click(this, &InvitFriendsUILogic::OnSelectAll);
  mFriendListUI.OnNew([this](InvitUserItem& row) { row.OnTap = {this, &InvitFriendsUILogic::OnSelect}; });
  need("SelectFriends", mFriendListUI);
}

void InvitFriendsUILogic::ShowUI(const Param& param) {
  mSelected.clear();
  mFriendListUI.Clear();  // begins with the first player again
  if (LegionDataMod::Ins().Exist()) DepotStageEvent::SendLegionMemberListToServer();  // updates who is online
  Listen(LegionDataMod::Ins().changed, &InvitFriendsUILogic::ReloadDatas);
  Listen(FriendDataManager::Ins().changed, &InvitFriendsUILogic::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &InvitFriendsUILogic::OnPerson);
  Listen(Team->changed, &InvitFriendsUILogic::ReloadDatas);
  Listen(InvitManager::Ins().OnChange, &InvitFriendsUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

bool InvitFriendsUILogic::MayCome(const std::string& role) const {
  const auto known = OtherRoles::Ins().GetOtherRoleInfo(role);
  return !InvitManager::Ins().IsAsked(role) &&
         (!known || !known->IsGetRoleInfo || known->about.Level >= Team->LeastRank());
}

// Whoever is online and doesn't fight.
std::vector<std::string> InvitFriendsUILogic::Candidates() const {
  constexpr std::uint32_t kHere = 1;  // TMember::online
  const FriendDataManager& friends = FriendDataManager::Ins();
  std::vector<std::string> here;
  for (const std::string& role : friends.GetFriendList()) {
    const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
    const bool comes = who && (who->State() == PersonState::Here || who->State() == PersonState::Waits);
    if (comes && !Team->Member(role)) here.push_back(role);
  }
  for (const auto& member : LegionDataMod::Ins().LegionMeberList)
    if (member.online == kHere && !friends.IsFriend(member.RoleID) && !friends.IsBlocked(member.RoleID) &&
        !Team->Member(member.RoleID))
      here.push_back(member.RoleID);
  return here;
}

void InvitFriendsUILogic::ReloadDatas() {
  std::vector<std::string> offered = Candidates();
  SortPeople(offered);
  std::erase_if(mSelected,
                [&](const auto& one) { return !MayCome(one.first) || !std::ranges::count(offered, one.first); });
  if (offered.size() == 1 && MayCome(offered[0])) mSelected.try_emplace(offered[0], true);  // there is only one choice
  UpdateActive("NoFriend", offered.empty());
  UpdateActive("SelectFriends", !offered.empty());
  UpdateActive("Foot", std::ranges::any_of(offered, [this](const std::string& role) { return MayCome(role); }));
  mFriendListUI.Show(
      mOffered = std::move(offered),
      [this](InvitUserItem& row, const std::string& role) {
        row.least = Team->LeastRank();
        const auto chosen = mSelected.find(role);  // creates none: the only choice is selected as soon as it may come
        row.selected = chosen != mSelected.end() && chosen->second;
        row.ReloadDatas(role);
      },
      kKeepPlace);
}

void InvitFriendsUILogic::EverySecond() {
  const bool waits =
      std::ranges::any_of(mOffered, [](const std::string& role) { return InvitManager::Ins().IsAsked(role); });
  if (std::exchange(mWaits, waits) || waits) ReloadDatas();
}

void InvitFriendsUILogic::OnSelect(PersonCell& row) {
  const std::string& role = row.ItemDatas();
  if (!MayCome(role)) return;
  mSelected[role] = !mSelected[role];
  mFriendListUI.Refresh();
}

void InvitFriendsUILogic::OnSelectAll() {
  for (const std::string& role : mOffered) mSelected[role] = MayCome(role);
  mFriendListUI.Refresh();
}

void InvitFriendsUILogic::OnInvitClick() {
  std::vector<std::string> invited;
  for (const auto& [role, selected] : mSelected)
    if (selected && MayCome(role)) invited.push_back(role);
  if (invited.empty()) return UIHelper::ShowToast({.mDesc = L("ID_InviteNobody")});
  InvitManager::Ins().Asked(invited);
  DepotStageEvent::SendToServerTeamInvitation(invited);
  OnCloseUI({});
}
