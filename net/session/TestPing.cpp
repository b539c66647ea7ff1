/*
 * Times a ping by subtracting its sending time from the arrival time passed along with the answer,
 * so both must come from the same clock.
 */
#include "net/session/TestPing.h"

#include "base/Clock.h"
#include "engine/engine.h"
#include "net/codec/NetProtocolManager.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PING_PONG.h"
#include "protocol/PROTO_ROOM_MAIN.h"

bool TestPing::IsServerReady(const MessageObject& message) {
  return (message.CmdType == PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN && message.Cmd == PROTO_ROOM_MAIN::SM_READY) ||
         (message.CmdType == PROTO_CMD_TYPE::CMD_TYPE_ARENA_MAIN && message.Cmd == PROTO_ARENA_MAIN::SM_ARENA_READY);
}

void TestPing::Send(NetSession& session) {
  // Only the latest ping can be timed: sending another before the answer arrives overwrites its
  // start.
  sent_ = Clock::Now();
  const PROTO_PING_PONG::TCM_PING ping{.clt_tick = float(engine::Time().now)};
  session.Send(NetProtocolManager::SerializeMessageObject(NetProtocolManager::MessageOf(ping)));
}

std::optional<double> TestPing::Answer(const MessageObject& message, double arrived) const {
  return message.Rec<PROTO_PING_PONG::TSM_PONG>() ? std::optional(arrived - sent_) : std::nullopt;
}
