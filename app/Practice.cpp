/*
 * Starts a practice battle by doing locally what a lobby would do. Enter picks a map, PlanOf
 * describes the battle, and Battles starts it and issues a ticket. The ticket then goes to
 * ArenaEntry in the same message that announces a battle, so the client connects over TCP to the
 * server in its own process.
 */
#include "app/Practice.h"

#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "lobby/stage/ArenaEntry.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/VehicleOf.h"
#include "net/session/NetSession.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr const char* kPlayer = "player";
struct LobbyReceiver : IStageEventProcessor {};  // for the lobby's messages, which include those that start battles

BattlePlan PlanOf(const BattleMap& map, int targets) {
  constexpr std::uint32_t kOwn = 110024, kTargets[] = {110024, 110025};
  BattlePlan plan{.map = map.ForPractice(),
                  .mode = EBattleMode::EBattleModeTestDrive,
                  .matchMode = EMatchMode::EMatchModeTestDrive,
                  .countdown = 1,
                  .endless = true};
  // The player sits in the default camp; targets join camp 1.
  plan.seats.push_back({.role = kPlayer, .vehicle = VehicleOf(kOwn)});
  for (int i = 0; i < targets; ++i) {
    SeatPlan& target = plan.seats.emplace_back(SeatPlan{.camp = 1, .vehicle = VehicleOf(kTargets[i % 2])});
    target.vehicle.PlayerName = "Target " + std::to_string(i + 1);
    // With 3 targets, Target 1 and Target 3 are 110024 and get this AI, and Target 2 is 110025
    // without it.
    if (i % 2 == 0) target.vehicle.AIkismit = "stand";
  }
  return plan;
}

}  // namespace

bool Practice::Enter(const std::string& map, int targets) {
  const auto& maps = BattleMaps::All();
  // Both sides need a place to start, so even a map that is asked for by name is passed over
  // without them.
  const auto found = std::ranges::find_if(maps, [&](const BattleMap& one) {
    return !one.born[0].empty() && !one.born[1].empty() && (map.empty() || one.scene == map);
  });
  if (found == maps.end()) return false;
  battles_.Start(PlanOf(*found, targets));
  // The ticket exists because PlanOf seats kPlayer; the same name must be used in both places.
  const Battles::Ticket ticket = *battles_.TicketOf(kPlayer);
  engine::Module<LobbyReceiver>().RegisteStageEvents(AllLobbyMessages());
  GlobalDatas::Datas().Uid = kPlayer;
  PROTO_MATCH::TSM_ROOM_FIGHT_START call{.battle_id = ticket.battle, .check_code = ticket.code};
  call.addresss.push_back({.address = "127.0.0.1", .port = std::uint32_t(server_.Port()), .Type = ProtocolType_TCP});
  ArenaEntry::ArenaFightStart(call);
  return true;
}
