#pragma once

#include "base/Clock.h"
#include "core/util/EffectRandom.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Bases.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/battle/modes/Tower.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// At the edge of the map, as far from both sides. A wreck among their start positions would be in the way of one side.
inline localserver::Place Aside(const localserver::BattleMap& map) {
  constexpr float kAside = 0.45f;  // of the distance between the sides
  if (map.born[0].empty() || map.born[1].empty()) return {};
  const localserver::Place &a = map.born[0].front(), &b = map.born[1].front();
  return {(a.x + b.x) / 2 - (b.z - a.z) * kAside, a.y, (a.z + b.z) / 2 + (b.x - a.x) * kAside};
}

// A battle with these rules on this map, and the computer's vehicles for all other seats. Each `number` has other
// vehicles, missions another difficulty, and the tower another floor. Players fight on both sides in turn, unless the
// mode lets them fight together.
inline localserver::BattlePlan PlanBattle(localserver::Lobby& lobby, std::vector<localserver::SeatPlan> players,
                                          const localserver::BattleMap& map, EBattleMode rules, int number,
                                          int seats = 20) {
  using namespace localserver;
  using enum EBattleMode;
  constexpr std::uint32_t kVehicles[] = {110024, 110025, 110030, 110026, 110034, 110027, 110028, 110033,
                                         110029, 110036, 110031, 110037, 110035, 110032, 110038, 110039};
  constexpr std::pair<EBattleMode, EMatchMode> kModes[] = {
      {EBattleModePVEEscort, EMatchMode::EMatchModePVEEscort},
      {EBattleModePVEDefendAthena, EMatchMode::EMatchModePVEDefend},
      {EBattleModeInfinite, EMatchMode::EMatchModeInfinite},
      {EBattleModePVPDefendAthena, EMatchMode::EMatchModePVPDefend}};
  constexpr int kRank = 5, kAlones = 6;
  BattlePlan plan{.map = map, .mode = rules, .seconds = map.seconds, .difficulty = 1 + number % 3};
  if (const auto* mode = std::ranges::find(kModes, rules, [](const auto& one) { return one.first; });
      mode != std::end(kModes))
    plan.matchMode = mode->second;
  plan.seats = std::move(players);
  lobby.Random.seed(std::uint32_t(number) + 1);
  if (rules == EBattleModeClimbingTower) {
    const auto& floors = GetMetaDataMap<StdClimbingTower>();
    MakeFloor(lobby, plan, *GetMetaData<StdClimbingTower>(1 + number % int(floors.size())));
    return plan;
  }
  if (IsMission(plan.matchMode)) {
    MakeMission(lobby, plan, kRank);
    return plan;
  }
  for (int i = int(plan.seats.size()); i < (plan.HasSides() ? seats : kAlones); ++i)
    plan.seats.push_back(
        {.vehicle = VehicleOf(
             plan.IsRace() ? kKestrel : kVehicles[std::size_t(i / 2 + number * 5) % std::size(kVehicles)], kRank)});
  for (std::size_t i = 0; i < plan.seats.size(); ++i)
    plan.seats[i].camp = plan.HasSides() ? std::uint32_t(i % 2) : kAlone + std::uint32_t(i);
  if (rules == EBattleModePVPDefendAthena)
    MakeBases(lobby, plan, kRank);
  else
    MakeOpponents(plan, kRank, lobby.Random);
  return plan;
}
// The same as the rig's player finds it, who does nothing.
inline localserver::BattlePlan PlanBattle(LobbyRig& rig, const localserver::BattleMap& map, EBattleMode rules,
                                          int number, int seats = 20) {
  return PlanBattle(rig.World().lobby, {{.role = rig.Player().Uid(), .vehicle = localserver::VehicleOf(kKestrel)}}, map,
                    rules, number, seats);
}

// Runs a battle in which the game controls all vehicles. If no seat of the plan is the rig's player's, they get an
// additional one, since their client computes the other vehicles, but are dead from the beginning. Equal seeds give
// equal battles. Returns nothing if the battle didn't end.
inline std::optional<localserver::BattleResult> DriveBattle(
    LobbyRig& rig, localserver::BattlePlan plan, std::uint32_t seed,
    const std::function<void(localserver::Battle&, localserver::Seat& player)>& begin = {}) {
  using namespace localserver;
  constexpr double kLongest = 4000;  // s
  EffectRandom::Ins().random = Rand(std::int32_t(seed));
  const std::string role = rig.Player().Uid();
  const bool onlooks = std::ranges::find(plan.seats, role, &SeatPlan::role) == plan.seats.end();
  if (onlooks) plan.seats.push_back({.role = role, .vehicle = VehicleOf(kKestrel), .place = Aside(plan.map)});
  std::optional<BattleResult> result;
  plan.ended = [&result](const BattleResult& ended) { result = ended; };
  Fights& fights = rig.World().lobby.Part<Fights>();
  fights.Start(std::move(plan));
  Battle& battle = *fights.battles.Of(role);
  Seat& player = *battle.SeatOf(role);
  if (onlooks) {
    player.dead = true;
    player.hp = 0;
    player.returns = false;
  }
  battle.quit = nullptr;  // otherwise players would be removed for doing nothing
  if (begin) begin(battle, player);
  const auto runs = [&fights, &role] { return fights.battles.Of(role) != nullptr; };
  for (const double end = Clock::Now() + kLongest; !result && runs() && Clock::Now() < end;) rig.Step(0.05);
  return result;
}
