/*
 * Opens the connection to a battle's server and sends the login for it. ArenaFightStart must come
 * first: it stores the battle id, the check code and the addresses in GlobalDatas, from which
 * DoConnectArenaServer and SendToServerArenaLogin read them. SendToServerLookBattle, for watching
 * a friend, uses none of that and gets its ids and token from the caller.
 */
#include "battle/stage/ArenaEntry.h"

#include "core/app/GameManager.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_MAIN.h"

void ArenaEntry::DoConnectArenaServer() {
  auto* net = GameManager::GetSubsystem<NetSubsystem>();
  const auto& known = GlobalDatas::Datas().ArenaAddresss;
  if (!net) return;
  // The old connection is closed before the addresses are checked, so it ends even if there is
  // nowhere to connect to.
  if (net->IsSocketConnected(SocketType::Socket_Arena)) net->Disconnect(SocketType::Socket_Arena);
  if (known.empty()) return engine::LogError("The battle has no address");
  std::vector<ConnectInfo> addresses;
  for (const PROTO_MATCH::TArenaAddress& address : known)
    addresses.push_back({.IP = address.address, .Port = int(address.port), .ProtoType = address.Type});
  net->ConnectTo(SocketType::Socket_Arena, std::move(addresses), {}, {});
}

void ArenaEntry::ArenaFightStart(const PROTO_MATCH::TSM_ROOM_FIGHT_START& fight) {
  GlobalDatas& player = GlobalDatas::Datas();
  player.BattleId = fight.battle_id;
  player.CheckCode = fight.check_code;
  player.ArenaAddresss = fight.addresss;
  DoConnectArenaServer();
}

void ArenaEntry::SendToServerArenaLogin() {
  const GlobalDatas& player = GlobalDatas::Datas();
  if (player.IsLookBattle) return;
  NetSubsystem::Send(
      PROTO_ARENA_MAIN::TCM_LOGIN{.battleid = player.BattleId, .roleid = player.Uid, .token = player.CheckCode});
}

void ArenaEntry::SendToServerLookBattle(const std::string& battleId, const std::string& roleId,
                                        const std::string& friendRoleId, const std::string& token) {
  NetSubsystem::Send(PROTO_ARENA_MAIN::TCM_WATCH_WAR{
      .battleid = battleId, .roleid = roleId, .friend_roleid = friendRoleId, .token = token});
}
