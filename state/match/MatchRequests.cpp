#include "state/match/MatchRequests.h"

#include "base/Clock.h"
#include "core/state/RunDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/battle/ModeFunctions.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "tables/enums.h"

using namespace PROTO_TEAM;

namespace {

bool Send(CLT_CMD command) { return NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, command); }

struct ReadyTap : RunDatas<ReadyTap> {
  double time = -1;  // of Clock::Now
};

}  // namespace

void DepotStageEvent::SendToServerStartRoomMatch() {
  const auto vehicle = SelectedVehicle::Ins().Get();
  if (!vehicle) return;
  switch (const std::uint32_t mode = MatchDatas::Ins().SingleModeSelect; EMatchMode(mode)) {
    case EMatchMode::EMatchModeNormal:
    case EMatchMode::EMatchModeLadder:
    case EMatchMode::EMatchModePVPDefend: return SendToServerCreateAlone(mode * 100 + 1, std::uint32_t(vehicle->Id()));
    default: return;
  }
}

void DepotStageEvent::SendToServerCreateAlone(std::uint32_t stdModeid, std::uint32_t vehicleid) {
  MatchDatas::Ins().SingleVehicle = vehicleid;
  NetSubsystem::Send(TCM_TEAM_CREATE_ALONE{.StdModeID = stdModeid, .VehicleID = vehicleid});
}

void DepotStageEvent::SendToServerCreatePvePataAlone(std::uint32_t stdModeid, std::uint32_t level,
                                                     std::uint32_t vehicleid, std::span<const std::uint32_t> standby) {
  MatchDatas::Ins().SingleVehicle = vehicleid;
  TCM_TEAM_CREATE_PVE_ALONE request{.StdModeID = stdModeid, .LevelId = level};
  request.SelectedVehicle.Make().VehicleID = vehicleid;
  for (const std::uint32_t next : standby) request.NotSelectedVehicles.push_back({.VehicleID = next});
  NetSubsystem::Send(std::move(request));
}
void DepotStageEvent::SendToSweepReward(std::uint32_t level) {
  NetSubsystem::Send(TCM_TEAM_SWEEP_LEVEL{.LevelID = level});
}

void DepotStageEvent::SendToServerStarDrive(std::uint32_t vehicleid) {
  constexpr auto kMode = std::uint32_t(EMatchMode::EMatchModeTestDrive);
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = vehicleid, .Mode = kMode});
  MatchDatas::Ins().SingleModeSelect = kMode;
}

void DepotStageEvent::SendToServerTeamMatchCancel() { Send(CM_TEAM_MATCH_CANCEL); }

void DepotStageEvent::SendToServerCtreatTeam() { Send(CM_TEAM_CREATE); }
void DepotStageEvent::SendToServerCreatPVEteam(std::uint32_t stdModeid) {
  NetSubsystem::Send(TCM_TEAM_CREATE_2{.StdModeID = stdModeid});
}
void DepotStageEvent::SendToServerTeamInvitation(std::span<const std::string> targetroleList) {
  TCM_TEAM_INVITATION request;
  request.TargetRoles.assign(targetroleList.begin(), targetroleList.end());
  NetSubsystem::Send(request);
}
void DepotStageEvent::SendToServerTeamInvitationToken(std::uint32_t Token) {
  NetSubsystem::Send(TCM_TEAM_INVITATION_TOKEN{.Token = Token});
}

bool DepotStageEvent::MayJoinTeam(int mode) {
  return UICommon::FunctionUnlockPrompt(std::int32_t(FunctionType::Team)) &&
         UICommon::FunctionUnlockPrompt(std::int32_t(FunctionOfMode(EMatchMode(mode))));
}
void DepotStageEvent::SendToServerJoinTeam(const std::string& InvitRoleid, std::uint32_t Token, int mode,
                                           const std::string& pasword) {
  if (!MayJoinTeam(mode)) return;
  NetSubsystem::Send(TCM_TEAM_JOIN{.InvitationRoleID = InvitRoleid, .Token = Token, .Password = pasword});
}

void DepotStageEvent::SendToServerExitTeam() { Send(CM_TEAM_EXIT); }
void DepotStageEvent::SendToServerExpelTeam(const std::string& memberid) {
  NetSubsystem::Send(TCM_TEAM_EXPEL{.MemberID = memberid});
}
void DepotStageEvent::SendToServerTeamChangeCaptain(const std::string& memerbId) {
  NetSubsystem::Send(TCM_TEAM_CAPTAIN_CHG{.MemberID = memerbId});
}
void DepotStageEvent::SendToServerTeamChangeMode(std::uint32_t stdModeid) {
  NetSubsystem::Send(TCM_TEAM_CHANGE_MODE{.StdModeID = stdModeid});
}
void DepotStageEvent::SendToServerTeamChangeVehicle(std::uint32_t vehicleid) {
  NetSubsystem::Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = vehicleid});
}
void DepotStageEvent::SendToServerTeamReady() {
  constexpr double kSecondTap = 0.5;  // s; players may change their mind as soon as the answer has come
  double& last = ReadyTap::Ins().time;
  if (Clock::Now() < last + kSecondTap) return;
  if (Send(CM_TEAM_READY)) last = Clock::Now();
}
void DepotStageEvent::SendToServerTeamMatchEnter() { Send(CM_TEAM_MATCH_ENTER); }
