#pragma once

#include "battle/vehicle/BattleEvents.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <map>
#include <span>
#include <string>
#include <vector>

// Statistics about deaths and about the local player, for the death panel and the battle's record. Collected from the
// start of the battle.
class ArenaDeadStatistics : public RunDatas<ArenaDeadStatistics> {
public:
  using Stat = PROTO_ARENA_LOGIC::TStat;
  void Begin();  // clears everything for a new battle

  // The player who destroyed this player's vehicle last.
  int Killer_RemoteID = -1;
  int KillGameTime = 0;                                              // remaining seconds of the battle at that time
  std::vector<std::uint32_t> ListAssist_RemoteID;                    // and those who helped
  std::map<std::uint32_t, std::vector<std::uint32_t>> DicAllAssist;  // of each vehicle's last death

  void BeginLife();  // the player's vehicle has respawned: its statistics start again
  std::uint32_t Value(std::uint32_t statID) const;
  std::vector<Stat> BattleTakeDamage() const;  // by kind of weapon

private:
  void OnStats(std::span<const Stat> stats);
  void OnDeath(const BattleEvents::Death& death);

  std::vector<Stat> mBattleStat;  // the player's own of the whole battle, one of each kind
  std::vector<Stat> mBefore;      // the same when the vehicle last respawned
};
