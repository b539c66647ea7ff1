/*
 * Keeps the player's friends, requests, blocked players, proposals, search results and gifts as
 * the server reports them. An Apply overload takes one kind of message, updates the lists it
 * concerns and then has changed called, so that listeners read the finished state. The lists for
 * display are copies, and those of friends, requests and blocked players are sorted by what
 * OtherRoles knows of each person.
 */
#include "social/people/FriendDataManager.h"

#include "social/people/OtherRoles.h"
#include "social/people/PeopleRequests.h"

#include <algorithm>

using namespace PROTO_FRIEND;

namespace {

bool Has(const FriendDataManager::Roles& roles, std::string_view role) {
  return std::ranges::find(roles, role) != roles.end();
}
// Skips empty and known ids, so a message that comes twice adds nothing.
void Add(FriendDataManager::Roles& roles, const std::string& role) {
  if (!role.empty() && !Has(roles, role)) roles.push_back(role);
}
// The member pointer names the text to compare, so the same search serves friends and gifts. On a
// list that isn't const, the caller can change the entry through the iterator.
template <class List>
auto FindBy(List& list, proto::Text std::ranges::range_value_t<List>::*member, std::string_view role) {
  return std::ranges::find_if(list, [&](const auto& one) { return one.*member == role; });
}
template <class List> FriendDataManager::Roles RolesOf(const List& list) { return {list.begin(), list.end()}; }

// Higher states come first, and within a state the latest logout: of two offline players who left
// at 500 and 900, the one from 900 leads. A role without a summary counts as offline with logout
// time 0, so it falls behind those two. Ties keep their order.
FriendDataManager::Roles Sorted(FriendDataManager::Roles roles) {
  std::ranges::stable_sort(roles, std::greater(), [](const std::string& role) {
    const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
    return who ? std::pair(who->State(), who->about.logouttime) : std::pair(PersonState::Offline, 0u);
  });
  return roles;
}

}  // namespace

// ---- friends, requests, blocked players and search results

const TFriendInfo* FriendDataManager::GetFriendData(std::string_view role) const {
  const auto found = FindBy(mFriends, &TFriendInfo::friendRoleID, role);
  // Points into mFriends, so it must not be kept across a change of the list.
  return found == mFriends.end() ? nullptr : &*found;
}
bool FriendDataManager::IsFriend(std::string_view role) const { return GetFriendData(role) != nullptr; }
bool FriendDataManager::IsBlocked(std::string_view role) const { return Has(mBlocked, role); }
// A friend without a summary counts as away; somebody who isn't a friend never does.
bool FriendDataManager::IsAway(const std::string& role) const {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  return IsFriend(role) && (!who || who->State() == PersonState::Offline);
}

FriendDataManager::Roles FriendDataManager::GetFriendList() const {
  Roles roles;
  for (const TFriendInfo& one : mFriends) roles.push_back(one.friendRoleID);
  return Sorted(std::move(roles));
}
FriendDataManager::Roles FriendDataManager::GetFriendApplyList() const { return Sorted(mAsking); }
FriendDataManager::Roles FriendDataManager::GetBlackList() const { return Sorted(mBlocked); }
// Filters a copy: mProposed keeps the ids, so a player who is unblocked can appear again.
FriendDataManager::Roles FriendDataManager::GetRecommendFriendList() const {
  Roles roles = mProposed;
  std::erase_if(roles,
                [this](const std::string& role) { return IsFriend(role) || IsBlocked(role) || Has(mFound, role); });
  return roles;
}

// Counts what is left after filtering, not mProposed itself, so that hidden proposals are made up
// for. If 10 are wanted and 7 are left, it asks for 3. The comparison also keeps the unsigned
// subtraction from wrapping.
void FriendDataManager::CheckRecommendData() const {
  const std::size_t held = GetRecommendFriendList().size();
  if (held < RecommendFriendNum) DepotStageEvent::SendToServerGetRecommendFriend(int(RecommendFriendNum - held));
}
void FriendDataManager::RemoveProposed(std::string_view role) {
  std::erase(mProposed, role);
  std::erase(mFound, role);
  changed();
}
// Unlike RemoveProposed, this doesn't call changed.
void FriendDataManager::ClearProposed() {
  mProposed.clear();
  mFound.clear();
}

void FriendDataManager::Apply(const TSM_FRIEND_LIST& told) {
  MaxFriendCount = told.MaxCount;
  mFriends.assign(told.FriendsList.begin(), told.FriendsList.end());
  changed();
}
// The message brings only an id, so the other fields hold their defaults until the full list or a
// fight update comes. The pending flag is cleared even if the friend was already known.
void FriendDataManager::Apply(const TSM_FRIEND_ADD& told) {
  if (!IsFriend(told.FriendID)) mFriends.push_back({.friendRoleID = told.FriendID});
  isSendAdd = false;
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_DEL& told) {
  std::erase_if(mFriends, [&](const TFriendInfo& one) { return one.friendRoleID == told.FriendID; });
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_MAX_COUNT& told) {
  MaxFriendCount = told.Value;
  changed();
}
// For an id that isn't a friend nothing is stored, but changed is still called.
void FriendDataManager::Apply(const TSM_FRIEND_FIGHTINFO_UPDATE& told) {
  for (TFriendInfo& one : mFriends)
    if (one.friendRoleID == told.friendRoleID) {
      one.fightingStatus = told.fightingStatus;
      one.fightInfo = told.fightInfo;
    }
  changed();
}

void FriendDataManager::Apply(const TSM_FRIEND_APPLY_LIST& told) {
  mAsking = RolesOf(told.Applys);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_APPLY& told) {
  Add(mAsking, told.ApplyID);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_APPLY_DEL& told) {
  std::erase(mAsking, told.ApplyID);
  changed();
}

void FriendDataManager::Apply(const TSM_FRIEND_BLACK_LIST& told) {
  mBlocked = RolesOf(told.Blacks);
  changed();
}
// A blocked player also leaves the requests, proposals and search results. RemoveProposed comes
// last because it calls changed, once for all of these steps.
void FriendDataManager::Apply(const TSM_FRIEND_BLACK_ADD& told) {
  Add(mBlocked, told.BlackID);
  std::erase(mAsking, told.BlackID);
  RemoveProposed(told.BlackID);
}
void FriendDataManager::Apply(const TSM_FRIEND_BLACK_DEL& told) {
  std::erase(mBlocked, told.BlackID);
  changed();
}

// Adds to the proposals held instead of replacing them, since CheckRecommendData asks only for as
// many as are short.
void FriendDataManager::Apply(const TSM_FRIEND_RECOMMEND& told) {
  for (const std::string& role : told.RecommendID) Add(mProposed, role);
  changed();
}
// Each search replaces the last one's results, and an empty answer clears them.
void FriendDataManager::Apply(const PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_NAME& told) {
  mFound.clear();
  for (const auto& one : told.list) Add(mFound, one.RoleID);
  changed();
}

// ---- gifts

bool FriendDataManager::CheckFriendSendState(std::string_view role) const { return Has(mGiven, role); }

FriendDataManager::Gift FriendDataManager::CheckFriendReceState(std::string_view role) const {
  const auto gift = FindBy(mReceived, &stSendRole::sendRoleID, role);
  // None means no gift or that the limit is reached: then even a waiting gift reads as None, and
  // AnyGiftWaits turns false with it. Otherwise a flag other than Waits reads as Taken.
  return gift == mReceived.end() || IsReceMaxcount() ? None : gift->ReceFlag == Waits ? Waits : Taken;
}
std::size_t FriendDataManager::GetCurrentReceiveCount() const {
  return std::size_t(std::ranges::count(mReceived, std::uint32_t(Taken), &stSendRole::ReceFlag));
}

// Goes through the friends, not the gifts, so a gift from somebody who is no longer a friend
// doesn't count.
bool FriendDataManager::AnyGiftWaits() const {
  return std::ranges::any_of(
      mFriends, [this](const TFriendInfo& one) { return CheckFriendReceState(one.friendRoleID) == Waits; });
}

void FriendDataManager::Apply(const TSM_FRIEND_SENDGIVE_LIST& told) {
  mGiven = RolesOf(told.ReceRoles);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_RECEGIVE_LIST& told) {
  mReceived.assign(told.SendRoles.begin(), told.SendRoles.end());
  mMaxReceCount = told.MaxReceCount;
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_SEND_GIVE& told) {
  Add(mGiven, told.ReceRoleID);
  changed();
}
void FriendDataManager::Apply(const TSM_FRIEND_RECE_GIVE& told) {
  // Without a sender there is nothing to store, and listeners aren't told.
  if (!told.SendRole) return;
  // Keeps one entry per sender: a new sender is added whole, for a known one only the flag
  // changes.
  const auto gift = FindBy(mReceived, &stSendRole::sendRoleID, told.SendRole->sendRoleID);
  if (gift == mReceived.end())
    mReceived.push_back(*told.SendRole);
  else
    gift->ReceFlag = told.SendRole->ReceFlag;
  changed();
}
