#pragma once

#include "base/Clock.h"
#include "core/util/EffectRandom.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <utility>

// At the edge of the map, as far from both sides. A wreck among their start positions would be in the way of one side.
inline localserver::Place Aside(const localserver::BattleMap& map) {
  constexpr float kAside = 0.45f;  // of the distance between the sides
  if (map.born[0].empty() || map.born[1].empty()) return {};
  const localserver::Place &a = map.born[0].front(), &b = map.born[1].front();
  return {(a.x + b.x) / 2 - (b.z - a.z) * kAside, a.y, (a.z + b.z) / 2 + (b.x - a.x) * kAside};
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
