/*
 * Keeps the received invitations for 60 seconds, the newest in front. Expired ones go only when
 * ListTeamInvit is called, and without OnChange, so a screen has to ask again to notice.
 */
#include "match/invitations/InvitManager.h"

#include "base/Clock.h"

namespace {
constexpr double kDurationtime = 60;  // s
}

void InvitManager::AddInvitMessage(const PROTO_TEAM::TSM_TEAM_INVITATION& data) {
  // The sender's earlier invitation goes first, so the new one starts in front with its full time.
  std::erase_if(mListTeamInvit, [&](const auto& one) { return one.InvitationRoleID == data.InvitationRoleID; });
  mListTeamInvit.insert(mListTeamInvit.begin(), {.InvitationRoleID = data.InvitationRoleID,
                                                 .StdModeId = data.StdModeID,
                                                 .MatchMode = data.MatchMode,
                                                 .Password = data.Password,
                                                 .End = Clock::Now() + kDurationtime});
  OnChange();
}

void InvitManager::DelInvitMessage(const std::string& roleId) {
  if (std::erase_if(mListTeamInvit, [&](const auto& one) { return one.InvitationRoleID == roleId; })) OnChange();
}

const std::vector<TsTeamInvitation>& InvitManager::ListTeamInvit() {
  // One added at 100 is gone at 160 exactly.
  std::erase_if(mListTeamInvit, [](const auto& one) { return one.End <= Clock::Now(); });
  return mListTeamInvit;
}
