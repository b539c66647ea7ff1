#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_MATCH.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"

namespace DepotStageEvent {
namespace {

struct Callers : RunDatas<Callers> {
  ObjectFunctionCallback success, failed;  // of the running connection
};

NetSubsystem* Net() { return GameManager::GetSubsystem<NetSubsystem>(); }

void OnConnectArenaServerSuccessed(const Param& session) {
  State::Ins().IsCanAutoReconnectionArenaNet = true;
  std::exchange(Callers::Ins().success, {})(session);
}

// Nobody misses a battle that is over, or one that he has only watched and that isn't shown yet.
bool NobodyMinds() {
  return (GlobalDatas::Datas().IsLookBattle && UIHelper::IsLoading()) || !GameArenaManager::Manager();
}

// Back into the battle leads the lobby: it names the battle again once it has let the player in.
void Recover(const std::shared_ptr<NetSession>& session) {
  State& state = State::Ins();
  auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
  std::string text = L(IsGuaJi() ? "ID_BattleKick_Box" : "ID_ArenaLogin_ConnectFailded");
  if (session && !IsGuaJi()) {
    const SocketReport report = Describe(*session, "ArenaServer", "Arena");
    text = Format("{0}\n{1}\n({2})", text, report.state, GlobalDatas::Datas().RoleNumID);
    Services::Ins().PointEvent("SocketError", Format("{0}|{1}", report.tag, report.all));
    if (timers && IsOpenReconnect() && session->GetSocketState().bCanTriggerNetReconnect &&
        std::exchange(state.IsCanAutoReconnectionArenaNet, false)) {
      ++state.mAutoReconnectFlag;
      UIHelper::ShowToast({L("ID_BrokenLinkAndReconnect")});
      return timers->RegisteFrame(DoConnectDepotServer);
    }
  }
  state.mAutoReconnectFlag = 0;
  UIHelper::ShowDialog({.Desc = text, .OKStr = L("ID_BtnTryAgain"), .OKCallback = DoConnectDepotServer});
}

void OnConnectArenaServerFailed(const Param& failed) {
  if (!NobodyMinds()) {
    Recover(failed.As<NetSession>());
    DisconnectAllInArena();
  }
  std::exchange(Callers::Ins().failed, {})(failed);
}

}  // namespace

void DoConnectArenaServer(ObjectFunctionCallback success, ObjectFunctionCallback failed) {
  NetSubsystem* net = Net();
  if (!net) return failed({});
  Callers::Ins() = {};
  State::Ins().DisconnectReason = EDisconnectReason::Normal;
  if (net->IsSocketConnected(SocketType::Socket_Arena)) net->Disconnect(SocketType::Socket_Arena);
  std::vector<ConnectInfo> addresses;
  for (const PROTO_MATCH::TArenaAddress& one : GlobalDatas::Datas().ArenaAddresss)
    addresses.push_back({.IP = one.address, .Port = int(one.port), .ProtoType = one.Type});
  if (addresses.empty()) {
    engine::LogError("战场网关列表为空----->!");
    return failed({});
  }
  Callers::Ins().success = std::move(success);
  Callers::Ins().failed = std::move(failed);
  net->ConnectTo(SocketType::Socket_Arena, std::move(addresses), OnConnectArenaServerFailed, OnConnectArenaServerSuccessed);
}

bool CheckArenaSocketIsValid() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (StageSubsystem::CurStateType() != StageType_Arena || !arena || !arena->IsGameReady() || !Net()) return false;
  const auto& session = Net()->GetSocket(SocketType::Socket_Arena);
  return session && session->IsConnected() && session->GetSocketConnectFlag() == 1;
}

void DisconnectAllInArena() {
  if (StageSubsystem::CurStateType() == StageType_Arena) DisconnectAllArenaAndDepot();
}

void DisconnectAllArenaAndDepot() {
  NetSubsystem* net = Net();
  if (!net) return;
  net->ActiveDisconnect(SocketType::Socket_Depot);
  net->ActiveDisconnect(SocketType::Socket_Arena);
}

}  // namespace DepotStageEvent
