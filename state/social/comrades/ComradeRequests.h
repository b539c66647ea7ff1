/*
 * Packs each request of a veteran or newcomer into one protocol message and hands it to
 * NetSubsystem. Nothing is checked or stored here: SolderFriendDataManager changes when the
 * server's messages arrive.
 */
#pragma once

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_SOLDER.h"
#include "protocol/PROTO_TASKSOLDER.h"

#include <cstdint>
#include <string>

// What veterans and newcomers ask of the server. Its answers come as messages (ComradeMessages.cpp).
namespace DepotStageEvent {

// ---- as a newcomer
inline void SendToServerSolderOldAward(std::uint32_t task) {
  NetSubsystem::Send(PROTO_TASKSOLDER::TCM_TASKSOLDER_GETREWARD{.taskstdid = task});
}

// ---- as a veteran
inline void SendToServerSolderAgree(const std::string& role) {
  NetSubsystem::Send(PROTO_SOLDER::TCM_SOLDER_AGREE{.RoleID = role});
}
inline void SendToServerSolderRefuse(const std::string& role) {
  NetSubsystem::Send(PROTO_SOLDER::TCM_SOLDER_REFUSE{.RoleID = role});
}
inline void SendToServerSolderDel(const std::string& role) {
  NetSubsystem::Send(PROTO_SOLDER::TCM_SOLDER_DEL{.RoleID = role});
}
inline void SendToServerSolderAward(const std::string& role, std::uint32_t task) {
  NetSubsystem::Send(PROTO_SOLDER::TCM_SOLDER_AWARD{.RoleID = role, .TaskID = task});
}
// A box's id is also the progress that it needs, so the box for 30 points is claimed by sending
// 30.
inline void SendToServerSolderProgressAward(std::uint32_t box) {
  NetSubsystem::Send(PROTO_SOLDER::TCM_SOLDER_PROGRESS_AWARD{.Progress = box});
}
// Doesn't set `hasAsked`; without that flag `ReceiveSolderBase` neither shows the toast nor calls
// `OnAsked`.
inline void SendToServerSolderAdd(const std::string& code) {
  NetSubsystem::Send(PROTO_SOLDER::TCM_SOLDER_ADD{.invitation_code = code});
}

}  // namespace DepotStageEvent
