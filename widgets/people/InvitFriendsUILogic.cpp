/*
 * Offers friends and guild members for the team, keeps track of who is selected and sends the
 * invitations. ReloadDatas is the centre: it rebuilds both groups, drops selections that no longer
 * hold, picks the tab and fills the rows. ShowUI connects it to the data it depends on, and
 * EverySecond keeps the countdowns moving. mSelected covers both tabs, so OnInvitClick also
 * invites those selected on the tab that isn't in view. MayCome decides who can be selected, and
 * is asked again before sending.
 */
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
#include <utility>

namespace {

// Indexed by Group, as mOffered is, so the order must match the values of kFriends and kGuild.
constexpr std::pair<const char*, const char*> kTabs[] = {{"FriendsTab", "ID_Friend"}, {"GuildTab", "ID_ArmyGroup"}};

// By name as in a dictionary: neither capital letters nor accents decide first, in any alphabet. Members of the guild
// stay in its order: their names are requested row by row, and each would move the rows under the finger.
void SortFriends(std::vector<std::string>& roles) {
  const auto nameOf = [](const std::string& role) {
    const auto known = OtherRoles::Ins().GetOtherRoleInfo(role);
    // People who aren't known yet have an empty name and come first.
    return known ? std::string(known->about.RoleName) : "";
  };
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<icu::Collator> dictionary(icu::Collator::createInstance(icu::Locale::getRoot(), error));
  // Without a collator the friends simply keep the order they came in.
  if (!dictionary) return;
  // Stable, so that friends with equal names don't change places from one refresh to the next.
  std::ranges::stable_sort(roles, [&](const std::string& a, const std::string& b) {
    return dictionary->compareUTF8(nameOf(a), nameOf(b), error) == UCOL_LESS;
  });
}

}  // namespace

// ---- InvitUserItem: one player

void InvitUserItem::ShowPerson(const OtherRoleInfo& who) {
  // Runs before the lines below, so that they have the last word on "State". For someone who is
  // neither locked nor asked, they leave it as it is.
  PersonCell::ShowPerson(who);
  // The level counts only once the person's data has arrived; until then the row isn't locked.
  // With a least of 10, level 9 is locked and level 10 is not.
  const bool locked = who.IsGetRoleInfo && who.about.Level < least;
  const int seconds = InvitManager::Ins().SecondsToAnswer(who.roleId);
  if (locked)
    UpdateLabel("State", Format(L("ID_FromRank"), least), UICommonUtil::Ink("dim"));
  else if (seconds)
    UpdateLabel("State", Format(L("ID_Invited"), seconds), UICommonUtil::Ink("accent"));
  UpdateActive("SelectFlag", selected && !locked);
}

// ---- InvitFriendsUILogic: the list

void InvitFriendsUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("sureButton").click(this, &InvitFriendsUILogic::OnInvitClick);
  need("SelectAllButton").click(this, &InvitFriendsUILogic::OnSelectAll);
  for (const Group group : {kFriends, kGuild})
    need(kTabs[group].first).click({*this, [this, group](const Ref<engine::Node>&) { Choose(group); }});
  mFriendListUI.OnNew([this](InvitUserItem& row) { row.OnTap = {this, &InvitFriendsUILogic::OnSelect}; });
  need("SelectFriends", mFriendListUI);
}

void InvitFriendsUILogic::ShowUI(const Param& param) {
  mSelected.clear();
  mGroup = kFriends;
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
  // Someone whose level isn't known yet may be selected. If it turns out to be too low, the next
  // ReloadDatas removes them from the selection.
  return !InvitManager::Ins().IsAsked(role) &&
         (!known || !known->IsGetRoleInfo || known->about.Level >= Team->LeastRank());
}

// Whoever doesn't fight.
InvitFriendsUILogic::Roles InvitFriendsUILogic::Friends() const {
  Roles here;
  for (const std::string& role : FriendDataManager::Ins().GetFriendList()) {
    const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
    // A friend without known data is left out, since there is no state to judge by.
    const bool comes = who && (who->State() == PersonState::Here || who->State() == PersonState::Waits);
    if (comes && !Team->Member(role)) here.push_back(role);
  }
  SortFriends(here);
  return here;
}

InvitFriendsUILogic::Roles InvitFriendsUILogic::GuildMembers() const {
  constexpr std::uint32_t kHere = 1;  // TMember::online
  const FriendDataManager& friends = FriendDataManager::Ins();
  Roles here;
  // Leaves friends to the other tab, so that a friend who is also in the guild isn't offered twice
  // or counted twice in ReloadDatas.
  for (const auto& member : LegionDataMod::Ins().LegionMeberList)
    if (member.online == kHere && !friends.IsFriend(member.RoleID) && !friends.IsBlocked(member.RoleID) &&
        !Team->Member(member.RoleID))
      here.push_back(member.RoleID);
  return here;
}

void InvitFriendsUILogic::ReloadDatas() {
  mOffered = {Friends(), GuildMembers()};
  Roles all = mOffered[kFriends];
  all.insert(all.end(), mOffered[kGuild].begin(), mOffered[kGuild].end());
  // Entries that are false stay, as long as the person is offered and may come: they record that
  // the player has decided against them.
  std::erase_if(mSelected, [&](const auto& one) { return !MayCome(one.first) || !std::ranges::count(all, one.first); });
  // try_emplace leaves an existing entry alone. If the player unselects the only person, the false
  // remains and the next refresh doesn't select them again. After an invitation has run out the
  // entry is gone, so they are selected anew.
  if (all.size() == 1 && MayCome(all[0])) mSelected.try_emplace(all[0], true);  // there is only one choice
  // As somebody is offered and this group is empty, the other one can't be.
  if (mOffered[mGroup].empty() && !all.empty()) mGroup = mGroup == kFriends ? kGuild : kFriends;
  for (const Group group : {kFriends, kGuild}) {
    const auto& [tab, name] = kTabs[group];
    UpdateActive(tab, !mOffered[group].empty());
    UpdateEnabled(Find<engine::Button>(tab), group != mGroup);
    UpdateLabel(tab, Format("{0}  {1}", L(name), mOffered[group].size()));
  }
  UpdateActive("NoFriend", all.empty());
  UpdateActive("Groups", !all.empty());
  UpdateActive("SelectFriends", !all.empty());
  // The foot disappears if everybody offered has been asked already or has too low a level.
  UpdateActive("Foot", std::ranges::any_of(all, [this](const std::string& role) { return MayCome(role); }));
  mFriendListUI.Show(
      mOffered[mGroup],
      [this](InvitUserItem& row, const std::string& role) {
        // ShowPerson reads `least` and `selected`, so both are set before the row is filled.
        row.least = Team->LeastRank();
        const auto chosen = mSelected.find(role);  // creates none: the only choice is selected as soon as it may come
        row.selected = chosen != mSelected.end() && chosen->second;
        row.ReloadDatas(role);
      },
      kKeepPlace);
}

void InvitFriendsUILogic::Choose(Group group) {
  mGroup = group;
  // ReloadDatas keeps the list's place, which would belong to the other group.
  mFriendListUI.Clear();
  ReloadDatas();
}

void InvitFriendsUILogic::EverySecond() {
  const bool waits = std::ranges::any_of(mOffered, [](const Roles& group) {
    return std::ranges::any_of(group, [](const std::string& role) { return InvitManager::Ins().IsAsked(role); });
  });
  // The exchange stands on the left so that mWaits is stored each time. It also gives one more
  // reload after the last invitation has run out: for true, true, false, false it reloads three
  // times, and the third removes the last countdown.
  if (std::exchange(mWaits, waits) || waits) ReloadDatas();
}

void InvitFriendsUILogic::OnSelect(PersonCell& row) {
  const std::string& role = row.ItemDatas();
  if (!MayCome(role)) return;
  // A missing entry counts as false, so the first tap selects. The second leaves a false behind,
  // which ReloadDatas relies on.
  mSelected[role] = !mSelected[role];
  mFriendListUI.Refresh();
}

void InvitFriendsUILogic::OnSelectAll() {
  // Covers only the group in view; selections on the other tab stay. Those who can't come are set
  // to false.
  for (const std::string& role : mOffered[mGroup]) mSelected[role] = MayCome(role);
  mFriendListUI.Refresh();
}

void InvitFriendsUILogic::OnInvitClick() {
  std::vector<std::string> invited;
  for (const auto& [role, selected] : mSelected)
    if (selected && MayCome(role)) invited.push_back(role);
  if (invited.empty()) return UIHelper::ShowToast({.mDesc = L("ID_InviteNobody")});
  // `invited` holds its own copies, so it stays whole even if this call leads to ReloadDatas,
  // which erases people who have been asked from mSelected.
  InvitManager::Ins().Asked(invited);
  DepotStageEvent::SendToServerTeamInvitation(invited);
  OnCloseUI({});
  UIHelper::ShowToast({L("ID_InvitSendedChat")});
}
