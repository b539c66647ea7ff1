/*
 * Keeps the team invitations that the player has received and the roles that they have asked, with
 * deadlines on Clock::Now(). No timer removes them: received ones are purged when ListTeamInvit is
 * read, and sent ones count down to 0 in SecondsToAnswer. An answer or a joined team removes them
 * earlier and calls OnChange.
 */
#include "state/match/invitations/InvitManager.h"

#include "base/Clock.h"
#include "core/stage/Practice.h"
#include "state/match/MatchRequests.h"
#include "state/social/people/FriendDataManager.h"

#include <algorithm>
#include <cmath>

namespace {
// s until an invitation expires, for the invited player and for the sender
constexpr double kDurationtime = 60, kInvitTimecd = 61;
}  // namespace

void InvitManager::AddInvitMessage(const PROTO_TEAM::TSM_TEAM_INVITATION& data) {
  // A repeated invitation also gets its full 60 s again.
  std::erase_if(mListTeamInvit, [&](const auto& one) { return one.InvitationRoleID == data.InvitationRoleID; });
  mListTeamInvit.insert(mListTeamInvit.begin(), {.InvitationRoleID = data.InvitationRoleID,
                                                 .StdModeId = data.StdModeID,
                                                 .MatchMode = data.MatchMode,
                                                 .Password = data.Password,
                                                 .End = Clock::Now() + kDurationtime});
  OnChange();
}

bool InvitManager::Accept(const std::string& roleId) {
  const auto found = std::ranges::find(mListTeamInvit, roleId, &TsTeamInvitation::InvitationRoleID);
  if (found == mListTeamInvit.end() || !DepotStageEvent::MayJoinTeam(int(found->MatchMode))) return false;
  // This has to precede DelInvitMessage, which erases the entry that found points to.
  DepotStageEvent::SendToServerJoinTeam(roleId, 0, int(found->MatchMode), found->Password);
  DelInvitMessage(roleId);
  LeavePractice();  // for the team's room
  return true;
}

void InvitManager::DelInvitMessage(const std::string& roleId) {
  // Without a match nothing is announced, so JoinedTeam can call this for a player who has sent no
  // invitation.
  if (std::erase_if(mListTeamInvit, [&](const auto& one) { return one.InvitationRoleID == roleId; })) OnChange();
}

const std::vector<TsTeamInvitation>& InvitManager::ListTeamInvit() {
  // The purge doesn't call OnChange, so a listener can read the list from its handler without
  // setting it off again.
  std::erase_if(mListTeamInvit, [](const auto& one) {
    return one.End <= Clock::Now() || FriendDataManager::Ins().IsBlocked(one.InvitationRoleID);
  });
  return mListTeamInvit;
}

void InvitManager::Asked(const std::vector<std::string>& roles) {
  for (const std::string& role : roles) mAsked[role] = Clock::Now() + kInvitTimecd;
  OnChange();
}
void InvitManager::CantBeAsked(const std::string& role) {
  if (mAsked.erase(role)) OnChange();
}
void InvitManager::JoinedTeam(const std::string& role) {
  CantBeAsked(role);
  DelInvitMessage(role);
}
int InvitManager::SecondsToAnswer(const std::string& role) const {
  const auto found = mAsked.find(role);
  // Rounded up: with 0.2 s left this is 1, so IsAsked holds until the time is over. Past deadlines
  // give negative numbers, which become 0.
  return found == mAsked.end() ? 0 : std::max(0, int(std::ceil(found->second - Clock::Now())));
}
