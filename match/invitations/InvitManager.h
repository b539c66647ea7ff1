#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <string>
#include <vector>

// Somebody asks the player into his team.
struct TsTeamInvitation {
  std::string InvitationRoleID;
  std::uint32_t StdModeId = 0, MatchMode = 0;
  std::string Password;
  double End = 0;  // Clock::Now()
};

// The invitations that the player hasn't answered yet, the newest first. One a player: his next one takes its place.
class InvitManager : public LoginDatas<InvitManager> {
public:
  void AddInvitMessage(const PROTO_TEAM::TSM_TEAM_INVITATION& data);
  void DelInvitMessage(const std::string& roleId);
  const std::vector<TsTeamInvitation>& ListTeamInvit();  // without those that have ended

  VoidFunctionCallback OnChange;

private:
  std::vector<TsTeamInvitation> mListTeamInvit;
};
