#include "lobby/stage/ArenaEntry.h"

#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/Practice.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "state/match/MatchDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

void StayInLobby(const Param&) {
  if (StageSubsystem::CurStateType() == StageType_Arena) return;  // ComingBack asks whether to reconnect
  UIHelper::ShowToast({.mDesc = L("ID_ArenaLogin_ConnectFailded")});
  ArenaEntry::GiveUp();
}

// A battle server may accept the connection and never send the battle. Entering that clears the timer.
constexpr int kPatience = 2147473649;  // id of the timer
void Connect(ObjectFunctionCallback connected) {
  constexpr double kLongest = 20;  // s
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>()) {
    timers->UnregisteTime(kPatience);
    timers->RegisteTime(kPatience, kLongest, [] { StayInLobby({}); });
  }
  DepotStageEvent::DoConnectArenaServer(std::move(connected), StayInLobby);
}

}  // namespace

void ArenaEntry::ArenaFightStart(const PROTO_MATCH::TSM_ROOM_FIGHT_START& fight) {
  for (const std::uint32_t start : {WaitingManager::LOAD_TEAMPVE_CMD_TYPE, WaitingManager::LOAD_FREEDOMROOM_CMD_TYPE})
    WaitingManager::HideLoadingUI(start, WaitingManager::STOP);
  MatchDatas::Ins().Waits = false;
  LeavePractice();  // what it sends would be taken for a part of the battle's login
  GlobalDatas& player = GlobalDatas::Datas();
  player.BattleId = fight.battle_id;
  player.CheckCode = fight.check_code;
  player.ArenaAddresss = fight.addresss;
  player.IsLookBattle = false;  // until the scene information says otherwise: they may have been watching friends
  Connect({});
}

void ArenaEntry::GiveUp() {
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>()) timers->UnregisteTime(kPatience);
  // Test drives and the tower wait until the battle's loading screen opens, which won't happen now.
  for (const std::uint32_t start :
       {WaitingManager::LOAD_DRIVEVEHICLE_CMD_TYPE, WaitingManager::LOAD_CLIMBTOWER_CMD_TYPE})
    WaitingManager::HideLoadingUI(start, WaitingManager::STOP);
  GlobalDatas::Datas().IsLookBattle = false;
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Arena);
  Ins().OnUnreachable();
}

void ArenaEntry::Watch(const std::string& friendRoleId, const PROTO_FRIEND::TFightInfo& fight) {
  constexpr double kSettle = 1;  // s; until then, the battle server doesn't accept spectators
  GlobalDatas& player = GlobalDatas::Datas();
  player.ArenaAddresss.clear();
  for (const PROTO_FRIEND::TAreanGateway& one : fight.gateway)
    player.ArenaAddresss.push_back({.address = one.szAddress, .port = one.unPort, .Type = one.unType});
  player.IsLookBattle = true;  // otherwise they would log in as a participant
  Ins().mWatch = {.battle = fight.fightBattleID, .friendRoleId = friendRoleId, .token = fight.fightToken};
  const auto settle = [] {
    if (Ins().mWatch) Ins().mWatch->settled = true;
    SendWatchRequest();
  };
  Connect([settle](const Param&) { TimerSubsystem::After(kSettle, settle); });
}

void ArenaEntry::OnReady() {
  const GlobalDatas& player = GlobalDatas::Datas();
  if (!player.IsLookBattle)
    return void(NetSubsystem::Send(PROTO_ARENA_MAIN::TCM_LOGIN{
        .battleid = player.BattleId, .roleid = player.Uid, .token = player.CheckCode, .steers = true}));
  if (Ins().mWatch) Ins().mWatch->ready = true;
  SendWatchRequest();
}

void ArenaEntry::SendWatchRequest() {
  const GlobalDatas& player = GlobalDatas::Datas();
  std::optional<WatchRequest>& request = Ins().mWatch;
  if (!request || !request->settled || !request->ready) return;
  if (player.IsLookBattle)  // otherwise the player's own battle has begun
    SendToServerLookBattle(request->battle, player.Uid, request->friendRoleId, request->token);
  request.reset();
}

void ArenaEntry::SendToServerLookBattle(const std::string& battleId, const std::string& roleId,
                                        const std::string& friendRoleId, const std::string& token) {
  NetSubsystem::Send(PROTO_ARENA_MAIN::TCM_WATCH_WAR{
      .battleid = battleId, .roleid = roleId, .friend_roleid = friendRoleId, .token = token});
}
