#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// An invitation into another player's team.
struct TsTeamInvitation {
  std::string InvitationRoleID;
  std::uint32_t StdModeId = 0, MatchMode = 0;
  std::string Password;
  double End = 0;  // Clock::Now()
};

// The invitations that the player hasn't answered yet, the newest first and one per player: the next one of the same
// player replaces it. Also those that they have sent, from any room: each expires after a minute.
class InvitManager : public LoginDatas<InvitManager> {
public:
  void AddInvitMessage(const PROTO_TEAM::TSM_TEAM_INVITATION& data);
  // Joins the team. False: its mode is locked. The invitation stays, since a new rank may be about to unlock the mode.
  bool Accept(const std::string& roleId);
  void DelInvitMessage(const std::string& roleId);
  const std::vector<TsTeamInvitation>& ListTeamInvit();  // without those that have ended, or of blocked players

  void Asked(const std::vector<std::string>& roles);
  void CantBeAsked(const std::string& role);  // the server has refused it, or they have gone
  void JoinedTeam(const std::string& role);   // the player's own: what the two have asked each other is answered
  // How long the player can still answer; 0: they haven't been asked, or can be asked again.
  int SecondsToAnswer(const std::string& role) const;
  bool IsAsked(const std::string& role) const { return SecondsToAnswer(role) > 0; }

  VoidFunctionCallback OnChange;

private:
  std::map<std::string, double> mAsked;  // until when; Clock::Now()
  std::vector<TsTeamInvitation> mListTeamInvit;
};
