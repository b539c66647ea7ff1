// Test drives: a battle for one player against targets, started in the lobby.
#include "localserver/World.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/NeedRow.h"
#include "localserver/match/Matchmaker.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_MATCH;

namespace {

constexpr int kTargets = 5;

// A vehicle as players get it.
Garage::Owned AsDelivered(std::uint32_t vehicle) {
  return {.vehicle = vehicle, .rank = std::uint32_t(std::max(NeedRow<StdVehicle>(vehicle).rank_begin, 1))};
}

// In any vehicle; players drive their own ones in their current state.
void TestDrive(Lobby& lobby, const Player& player, std::uint32_t vehicle) {
  const Garage::Owned driven =
      vehicle ? Garage::Find(player, vehicle).value_or(AsDelivered(vehicle)) : Garage::Chosen(player, 0);
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeTestDrive, 0, lobby.world.options.data).ForPractice(),
                  .mode = EBattleMode::EBattleModeTestDrive,
                  .matchMode = EMatchMode::EMatchModeTestDrive,
                  .countdown = 0,
                  .endless = true};
  plan.seats.push_back(SeatOf(player, driven, 0));
  for (int i = 0; i < kTargets; ++i) plan.seats.push_back({.camp = 1, .vehicle = VehicleOf(i % 2 ? 110025 : 110024)});
  MakeOpponents(plan, int(player.Level()), lobby.Random, lobby.world.options.data);
  lobby.Part<Fights>().Start(std::move(plan));
}

}  // namespace

void FightFeature(Lobby& lobby) {
  Fights& fights = lobby.Part<Fights>();
  lobby.On([&lobby, &fights](Player& player, const TCM_ROOM_MATCH_ENTER& request) {
    if (fights.IsFighting(player)) return player.Send(fights.CallOf(player.Uid()));
    if (EMatchMode(request.Mode) == EMatchMode::EMatchModeTestDrive) return TestDrive(lobby, player, request.ShipID);
    // Players who request a battle here wait like the others.
    const auto* mode = GetMetaData<StdTeamMode>(request.Mode * 100 + 1);
    if (mode) lobby.Part<Matchmaker>().Enter(player.Uid(), *mode, {{player.role, request.ShipID}});
  });
  // "@rules 4" makes the player's next battle one for several flags. The numbers are those of EBattleMode.
  lobby.Cheat("rules", [&lobby](Player& player, const Lobby::Words& words) -> std::string {
    const int rules = words.Number(0, 1);
    lobby.Part<Matchmaker>().SetNextRules(player, EBattleMode(rules));
    return "The next battle has rules " + std::to_string(rules);
  });
  // "@drive 110028" starts a test drive.
  lobby.Cheat("drive", [&lobby](Player& player, const Lobby::Words& words) -> std::string {
    TestDrive(lobby, player, words.Number<std::uint32_t>(0));
    return "off you go";
  });
}
