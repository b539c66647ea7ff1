/*
 * Connects to the battle server at the addresses kept in GlobalDatas and tells the caller how it
 * went. DoConnectArenaServer parks the caller's two callbacks in Callers, and the socket's success
 * or failure handler takes its own out and runs it. The addresses must be stored before the call.
 */
#include "battle/lockstep/LockStepManager.h"
#include "core/app/GameManager.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "lobby/stage/ComingBack.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_MATCH.h"

namespace DepotStageEvent {
namespace {

struct Callers : RunDatas<Callers> {
  ObjectFunctionCallback success, failed;  // of the current connection attempt
};

void OnConnectArenaServerSuccessed(const Param& session) { std::exchange(Callers::Ins().success, {})(session); }

// Reconnects only into a battle that is running. Otherwise `failed` informs the player.
void OnConnectArenaServerFailed(const Param& failed) {
  if (const auto session = failed.As<NetSession>()) ReportFailure(*session);
  if (ComingBack::Ins().NeedsBattle()) {
    LockStepManager::Instance().RegistCollideAI({});  // other clients drive the vehicles now
    ComingBack::Ins().Drops(SocketType::Socket_Arena);
  }
  // Emptied before the call, so a callback that starts another attempt keeps the ones it stores,
  // and a second failure can't run this one again.
  std::exchange(Callers::Ins().failed, {})(failed);
}

}  // namespace

void DoConnectArenaServer(ObjectFunctionCallback success, ObjectFunctionCallback failed) {
  auto* net = GameManager::GetSubsystem<NetSubsystem>();
  if (!net) return failed({});
  // Cleared before the old socket closes, so nothing that closing it reports can run the previous
  // attempt's callbacks.
  Callers::Ins() = {};
  net->Disconnect(SocketType::Socket_Arena);
  std::vector<ConnectInfo> addresses;
  for (const PROTO_MATCH::TArenaAddress& one : GlobalDatas::Datas().ArenaAddresss)
    addresses.push_back({.IP = one.address, .Port = int(one.port), .ProtoType = one.Type});
  if (addresses.empty()) {
    engine::LogError("战场网关列表为空----->!");
    return failed({});
  }
  Callers::Ins().success = std::move(success);
  Callers::Ins().failed = std::move(failed);
  ComingBack::Ins().Connects(SocketType::Socket_Arena);
  net->ConnectTo(SocketType::Socket_Arena, std::move(addresses), OnConnectArenaServerFailed,
                 OnConnectArenaServerSuccessed);
}

}  // namespace DepotStageEvent
