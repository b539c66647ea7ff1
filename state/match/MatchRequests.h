#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

// Requests to the lobby server about matchmaking, alone and as a team. They never block: answers come as messages
// (match/queue/QueueMessages.cpp, match/team/TeamMessages.cpp).
namespace DepotStageEvent {

// ---- alone

// In the mode of MatchDatas::SingleModeSelect, with the selected vehicle. Nothing is sent without one.
void SendToServerStartRoomMatch();
void SendToServerCreateAlone(std::uint32_t stdModeid, std::uint32_t vehicleid);  // StdTeamMode, StdVehicle
// On a floor of the tower; the standby vehicles come when the first one is destroyed.
void SendToServerCreatePvePataAlone(std::uint32_t stdModeid, std::uint32_t level, std::uint32_t vehicleid,
                                    std::span<const std::uint32_t> standby);
void SendToSweepReward(std::uint32_t level);          // the rewards of a floor, without a battle
void SendToServerStarDrive(std::uint32_t vehicleid);  // a test drive
void SendToServerTeamMatchCancel();                   // also of a team

// ---- teams

void SendToServerCtreatTeam();
void SendToServerCreatPVEteam(std::uint32_t stdModeid);
void SendToServerTeamInvitation(std::span<const std::string> targetroleList);
void SendToServerTeamInvitationToken(std::uint32_t Token);  // who has it can join, unless the captain removed them
// Whether the player may join teams of that mode, an EMatchMode; tells them from which rank on.
bool MayJoinTeam(int mode);
// Nothing is sent when they may not.
void SendToServerJoinTeam(const std::string& InvitRoleid, std::uint32_t Token, int mode, const std::string& pasword);
void SendToServerExitTeam();
void SendToServerExpelTeam(const std::string& memberid);
void SendToServerTeamChangeCaptain(const std::string& memerbId);
void SendToServerTeamChangeMode(std::uint32_t stdModeid);
void SendToServerTeamChangeVehicle(std::uint32_t vehicleid);  // 0: none
void SendToServerTeamReady();  // or not any more; from the captain: stops the countdown to the team's mission
void SendToServerTeamMatchEnter();

}  // namespace DepotStageEvent
