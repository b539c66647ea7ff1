/*
 * Keeps the player's totals for the battle and a copy of them from the last respawn; the
 * difference is what happened in the current life. Events feed it: new stats replace totals, and
 * deaths record the killer and the helpers. Begin must load the earlier totals before it calls
 * BeginLife, or they would count for the first life.
 */
#include "battle/hud/status/ArenaDeadStatistics.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"

#include <algorithm>

void ArenaDeadStatistics::Begin() {
  DicAllAssist.clear();
  mBattleStat.clear();
  // After a reconnection: what the player did before.
  for (const auto& [id, stat] : ArenaRoster::Ins().OwnStats) mBattleStat.push_back(stat);
  BeginLife();
  // Removing the handler first lets Begin run again for the next battle without handling each
  // event twice.
  const auto subscribe = [this](auto& event, auto method) {
    event -= {this, method};
    event += {this, method};
  };
  subscribe(BattleEvents::Ins().stats, &ArenaDeadStatistics::OnStats);
  subscribe(BattleEvents::Ins().died, &ArenaDeadStatistics::OnDeath);
}

void ArenaDeadStatistics::OnDeath(const BattleEvents::Death& death) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!death.vehicle || !arena) return;
  // Stored for every vehicle, so it comes before the check for the player's own.
  DicAllAssist[std::uint32_t(death.vehicle->GetVehicleID())] = {death.record.AssistId.begin(),
                                                                death.record.AssistId.end()};
  if (!death.vehicle->IsLocalVehicle()) return;
  ListAssist_RemoteID = {death.record.AssistId.begin(), death.record.AssistId.end()};
  KillGameTime = arena->GetGameTime();
  Killer_RemoteID = death.killer ? death.killer->GetVehicleID() : int(death.record.KillerID);  // they may have left
}

void ArenaDeadStatistics::OnStats(std::span<const Stat> stats) {
  for (const Stat& stat : stats) {
    // An incoming value is a new total, not an increase, so it replaces the old one.
    const auto known = std::ranges::find(mBattleStat, stat.statID, &Stat::statID);
    if (known == mBattleStat.end())
      mBattleStat.push_back(stat);
    else
      *known = stat;
  }
}

// Nobody reports the next destruction if it happens while the connection is lost.
void ArenaDeadStatistics::BeginLife() {
  mBefore = mBattleStat;
  Killer_RemoteID = -1;
  ListAssist_RemoteID.clear();
}

// A total of 1200 with 700 at the respawn gives 500. An id missing from a list counts as 0 there,
// so a kind first reported in this life gives its whole total.
std::uint32_t ArenaDeadStatistics::Value(std::uint32_t statID) const {
  const auto valueIn = [statID](const std::vector<Stat>& stats) {
    const auto found = std::ranges::find(stats, statID, &Stat::statID);
    return found == stats.end() ? 0 : std::uint32_t(found->value);
  };
  return valueIn(mBattleStat) - valueIn(mBefore);
}

std::vector<ArenaDeadStatistics::Stat> ArenaDeadStatistics::BattleTakeDamage() const {
  // The death panel lists its rows in this order; kinds without damage in this life are left out.
  constexpr std::uint32_t kKinds[] = {31, 32, 33, 34, 35, 36, 37, 69, 74};
  std::vector<Stat> taken;
  for (const std::uint32_t kind : kKinds)
    if (const std::uint32_t value = Value(kind)) taken.push_back({.statID = kind, .value = value});
  return taken;
}
