#pragma once

#include "base/Clock.h"
#include "core/util/EffectRandom.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"

#include <functional>
#include <optional>
#include <utility>

// At the edge of the map, as far from both sides. A wreck among their start positions would be in the way of one side.
inline localserver::Place Aside(const localserver::BattleMap& map) {
  constexpr float kAside = 0.45f;  // of the distance between the sides
  if (map.born[0].empty() || map.born[1].empty()) return {};
  const localserver::Place &a = map.born[0].front(), &b = map.born[1].front();
  return {(a.x + b.x) / 2 - (b.z - a.z) * kAside, a.y, (a.z + b.z) / 2 + (b.x - a.x) * kAside};
}

// Runs a battle in which the game controls all vehicles. The rig's player gets an additional seat, since their client
// computes the other vehicles, but is dead from the beginning. Equal seeds give equal battles. Returns nothing if the
// battle didn't end.
inline std::optional<localserver::BattleResult> DriveBattle(
    LobbyRig& rig, localserver::BattlePlan plan, std::uint32_t seed,
    const std::function<void(localserver::Battle&, localserver::Seat& onlooker)>& begin = {}) {
  using namespace localserver;
  constexpr double kLongest = 4000;  // s
  EffectRandom::Ins().random = Rand(std::int32_t(seed));
  const std::string role = rig.Player().Uid();
  plan.seats.push_back({.role = role, .vehicle = VehicleOf(kKestrel), .place = Aside(plan.map)});
  std::optional<BattleResult> result;
  plan.ended = [&result](const BattleResult& ended) { result = ended; };
  Fights& fights = rig.World().lobby.Part<Fights>();
  fights.Start(std::move(plan));
  Battle& battle = *fights.battles.Of(role);
  Seat& onlooker = *battle.SeatOf(role);
  onlooker.dead = true;
  onlooker.hp = 0;
  onlooker.returns = false;
  if (begin) begin(battle, onlooker);
  for (const double end = Clock::Now() + kLongest; !result && Clock::Now() < end;) rig.Step(0.05);
  return result;
}
