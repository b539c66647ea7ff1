/*
 * Applies the server's messages about friends, requests, blocked players, suggestions and gifts to
 * plain lists of ids, and calls `changed` after them. The getters build sorted or filtered copies
 * from these lists on each call, and take presence and the time of the last visit from OtherRoles.
 * Blocking someone touches several lists at once, and suggestions are refilled when one of them is
 * used up.
 */
#include "state/social/people/FriendDataManager.h"

#include "base/MergeBy.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PeopleRequests.h"

#include <algorithm>
#include <string>

using namespace PROTO_FRIEND;

namespace {

bool Has(const FriendDataManager::Roles& roles, std::string_view role) {
  return std::ranges::find(roles, role) != roles.end();
}
// Keeps the lists free of empty ids and duplicates, so a message that repeats a player does no
// harm. New ids go to the end.
void Add(FriendDataManager::Roles& roles, const std::string& role) {
  if (!role.empty() && !Has(roles, role)) roles.push_back(role);
}
// `List` may be const, as in GetFriendData; range_value_t drops the const, so the same member
// pointer fits both cases.
template <class List>
auto FindBy(List& list, proto::Text std::ranges::range_value_t<List>::* member, std::string_view role) {
  return std::ranges::find_if(list, [&](const auto& one) { return one.*member == role; });
}
template <class List> FriendDataManager::Roles RolesOf(const List& list) { return {list.begin(), list.end()}; }

// Only the time of offline players counts. That of the others grows while they are online, so each new answer of the
// server would move their row.
FriendDataManager::Roles Sorted(FriendDataManager::Roles roles) {
  for (const std::string& role : roles)  // not every server sends the summaries of friends by itself
    if (const auto known = OtherRoles::Ins().GetOtherRoleInfo(role); !known || !known->IsGetRoleInfo)
      OtherRoles::Ins().Follow(role);
  // Shorter ids come first, so that "9" stands before "10". The stable sort below keeps this order
  // among players with equal state and time, so rows don't depend on the order in which ids
  // arrived.
  std::ranges::sort(roles, {}, [](const std::string& role) { return std::pair(role.size(), role); });
  // The groups follow the order of PersonState's values, highest first, so a new value there
  // changes the lists. Offline players who left at 200 come before those who left at 100; players
  // without a summary count as offline at 0 and come last.
  std::ranges::stable_sort(roles, std::greater(), [](const std::string& role) {
    const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
    const PersonState state = who ? who->State() : PersonState::Offline;
    return std::pair(state, who && state == PersonState::Offline ? std::uint32_t(who->about.logouttime) : 0u);
  });
  return roles;
}

}  // namespace

// ---- friends, requests, blocked players and search results

const TFriendInfo* FriendDataManager::GetFriendData(std::string_view role) const {
  const auto found = FindBy(mFriends, &TFriendInfo::friendRoleID, role);
  return found == mFriends.end() ? nullptr : &*found;
}
bool FriendDataManager::IsFriend(std::string_view role) const { return GetFriendData(role) != nullptr; }
bool FriendDataManager::IsBlocked(std::string_view role) const { return Has(mBlocked, role); }
// Without a summary the answer is false: a player isn't called away until the server has said so.
bool FriendDataManager::IsAway(const std::string& role) const {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  return who && who->IsGetRoleInfo && who->State() == PersonState::Offline && !GlobalDatas::Datas().IsSelf(role);
}

FriendDataManager::Roles FriendDataManager::GetFriendList() const {
  Roles roles;
  for (const TFriendInfo& one : mFriends) roles.push_back(one.friendRoleID);
  return Sorted(std::move(roles));
}
FriendDataManager::Roles FriendDataManager::GetFriendApplyList() const { return Sorted(mAsking); }
FriendDataManager::Roles FriendDataManager::GetBlackList() const { return Sorted(mBlocked); }
FriendDataManager::Roles FriendDataManager::GetRecommendFriendList() const {
  Roles roles = mProposed;
  // Filters when read, so mProposed can hold more than is shown. Search results are left out so
  // that nobody appears in both lists.
  std::erase_if(roles,
                [this](const std::string& role) { return IsFriend(role) || IsBlocked(role) || Has(mFound, role); });
  // The minimum also keeps resize from filling a short list up with empty ids.
  roles.resize(std::min(roles.size(), RecommendFriendNum));  // the rest came because an answer was late
  return roles;
}

void FriendDataManager::CheckRecommendData() const {
  // Counts after filtering: if two of five suggestions have since become friends, three are held
  // and two more are requested.
  const std::size_t held = GetRecommendFriendList().size();
  if (held < RecommendFriendNum) DepotStageEvent::SendToServerGetRecommendFriend(int(RecommendFriendNum - held));
}
// `role` must not be a view of a string inside mFound or mProposed, since erasing moves their
// elements.
void FriendDataManager::RemoveProposed(std::string_view role) {
  std::erase(mFound, role);
  // Only a player who really was among the suggestions leaves a gap to fill; one who came from a
  // search causes no request.
  if (std::erase(mProposed, role)) CheckRecommendData();
  changed();
}
void FriendDataManager::ClearProposed() {
  mProposed.clear();
  mFound.clear();
  mHasProposals = false;
}

// The list messages after a login only add to these three, so entries of an earlier login would
// otherwise stay. Gift lists are replaced by their messages and need no clearing.
void FriendDataManager::BeginLogin() {
  mFriends.clear();
  mAsking.clear();
  mBlocked.clear();
}
void FriendDataManager::Apply(const TSM_FRIEND_LIST& message) {
  MaxFriendCount = message.MaxCount;
  // Merged by id instead of assigned, so friends from earlier messages stay and repeated ones
  // don't appear twice.
  for (const TFriendInfo& one : message.FriendsList) MergeBy(mFriends, one, &TFriendInfo::friendRoleID);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_ADD& message) {
  // The message has only the id, so the fighting fields keep their defaults until an update brings
  // them.
  if (!IsFriend(message.FriendID)) mFriends.push_back({.friendRoleID = message.FriendID});
  // This settles the pending request, so ReceiveFriendError won't take a later answer for a reply
  // to it.
  isSendAdd = false;
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_DEL& message) {
  std::erase_if(mFriends, [&](const TFriendInfo& one) { return one.friendRoleID == message.FriendID; });
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_MAX_COUNT& message) {
  MaxFriendCount = message.Value;
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_FIGHTINFO_UPDATE& message) {
  for (TFriendInfo& one : mFriends)
    if (one.friendRoleID == message.friendRoleID) {
      one.fightingStatus = message.fightingStatus;
      one.fightInfo = message.fightInfo;
    }
  changed();
}

void FriendDataManager::Apply(const TSM_FRIEND_APPLY_LIST& message) {
  for (const std::string& role : message.Applys) Add(mAsking, role);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_APPLY& message) {
  Add(mAsking, message.ApplyID);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_APPLY_DEL& message) {
  std::erase(mAsking, message.ApplyID);
  changed();
}

void FriendDataManager::Apply(const TSM_FRIEND_BLACK_LIST& message) {
  for (const std::string& role : message.Blacks) {
    Add(mBlocked, role);
    // Blocking a player also drops their open friend request.
    std::erase(mAsking, role);
  }
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_BLACK_ADD& message) {
  Add(mBlocked, message.BlackID);
  std::erase(mAsking, message.BlackID);
  // Calls `changed` itself, and asks for another suggestion if the blocked player was one.
  RemoveProposed(message.BlackID);
}
void FriendDataManager::Apply(const TSM_FRIEND_BLACK_DEL& message) {
  std::erase(mBlocked, message.BlackID);
  changed();
}

void FriendDataManager::Apply(const TSM_FRIEND_RECOMMEND& message) {
  for (const std::string& role : message.RecommendID) Add(mProposed, role);
  // Set for an empty answer too, which tells "nobody to suggest" from "not answered yet".
  mHasProposals = true;
  changed();
}
void FriendDataManager::Apply(const PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_NAME& message) {
  // Each search replaces the last one's result, even when it found nobody.
  mFound.clear();
  for (const auto& one : message.list) Add(mFound, one.RoleID);
  changed();
}

// ---- gifts

bool FriendDataManager::CheckFriendSendState(std::string_view role) const { return Has(mGiven, role); }

FriendDataManager::Gift FriendDataManager::CheckFriendReceState(std::string_view role) const {
  const auto gift = FindBy(mReceived, &stSendRole::sendRoleID, role);
  // Once the limit is reached, the answer is None for every player, even those whose gift was
  // taken. With a limit of 3 and three gifts taken, a fourth that still waits gives None. Before
  // the server has sent a limit it is 0, which also gives None.
  return gift == mReceived.end() || IsReceMaxcount() ? None : gift->ReceFlag == Waits ? Waits : Taken;
}
std::size_t FriendDataManager::GetCurrentReceiveCount() const {
  return std::size_t(std::ranges::count(mReceived, std::uint32_t(Taken), &stSendRole::ReceFlag));
}

bool FriendDataManager::AnyGiftWaits() const {
  // Goes through the friends instead of mReceived, so a gift from somebody who is no longer a
  // friend doesn't count.
  return std::ranges::any_of(
      mFriends, [this](const TFriendInfo& one) { return CheckFriendReceState(one.friendRoleID) == Waits; });
}

void FriendDataManager::Apply(const TSM_FRIEND_SENDGIVE_LIST& message) {
  mGiven = RolesOf(message.ReceRoles);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_RECEGIVE_LIST& message) {
  mReceived.assign(message.SendRoles.begin(), message.SendRoles.end());
  mMaxReceCount = message.MaxReceCount;
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_SEND_GIVE& message) {
  Add(mGiven, message.ReceRoleID);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_RECE_GIVE& message) {
  // Serves new gifts as well as known ones: an unknown sender is added, while for a known one only
  // the flag changes. Going from Waits to Taken raises GetCurrentReceiveCount by one.
  if (!message.SendRole) return;
  const auto gift = FindBy(mReceived, &stSendRole::sendRoleID, message.SendRole->sendRoleID);
  if (gift == mReceived.end())
    mReceived.push_back(*message.SendRole);
  else
    gift->ReceFlag = message.SendRole->ReceFlag;
  changed();
}
