#pragma once

#include "core/app/AppTable.h"
#include "net/session/NetSession.h"
#include "state/lobby/LobbyState.h"

#include <span>
#include <string>
#include <vector>

namespace PROTO_ROOM_MAIN {
struct TSM_READY;
}

// The lobby's stage and the connections to its servers. Messages are handled by the features (…Messages.cpp); the
// tables in Steps.cpp list what they do when the player enters, leaves or reconnects.
//
//   connected -> 10/1 ready -> 10/1 login -> 10/2 accepted -> scene loaded
//   -> 10/2 ready -> 10/4, the player's data, 10/5 -> the lobby's screens (DepotDataEnd.cpp)
//
// After a lost connection the same steps follow again, behind the open screen (ComingBack.h).
namespace DepotStageEvent {

void RegisteDepotStageEvent();
void RegisterCheatCommand();  // CheatMessages.cpp

// ---- the lobby's server (DepotServer.cpp)
void DoConnectDepotServer();  // connects to the addresses of the gateway's answer; closes an earlier connection
void OnDepotServerReady(const PROTO_ROOM_MAIN::TSM_READY& ready);  // takes over its clock, and logs in
std::string TextOfRefusedLogin(std::uint32_t reason);              // ERefuseLoginReason
void SendToServerDepotReady();  // the scene is loaded: the server can send the player's data
bool CheckDepotSessionState();  // whether it is connected; if not, starts to reconnect

// ---- battle servers (ArenaServer.cpp), at GlobalDatas::ArenaAddresss. One of the callbacks is called, once.
void DoConnectArenaServer(ObjectFunctionCallback success, ObjectFunctionCallback failed);

// ---- the lobby's screens (DepotDataEnd.cpp)
void OnReceiveDepotServerDataEnd();

// Records for the publisher what a socket reported before it failed (SocketReport.cpp).
void ReportFailure(NetSession& session);

// ---- steps of the features, in this order (Steps.cpp)
std::span<const AppStep> CreateSteps();     // when the lobby begins
std::span<const AppStep> LeaveSteps();      // another stage covers it or takes its place
std::span<const AppStep> ReloginSteps();    // after a reconnect: data that the server has forgotten
std::span<const AppStep> DataBeginSteps();  // the player's data follows
std::span<const AppStep> DataEndSteps();    // the player's data is complete
std::span<const AppStep> RoleSteps();       // their role has arrived
std::span<const AppStep> LogoutSteps();  // what the next account must not find; stores of `LoginDatas` go by themselves
std::span<const AppStep> ResultSteps();  // on the main screen: shows the results of a battle
void Run(std::span<const AppStep> steps);

}  // namespace DepotStageEvent
