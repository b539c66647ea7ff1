#pragma once

#include "battle/arena/BattleEvents.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <map>
#include <span>
#include <string>
#include <vector>

// What this client has learned of the battle's deaths and of its player's own numbers: for the death panel, and for the
// battle's record. It listens from the battle's beginning on.
class ArenaDeadStatistics : public RunDatas<ArenaDeadStatistics> {
public:
  using Stat = PROTO_ARENA_LOGIC::TStat;
  void Begin();  // a new battle: everything is forgotten

  // The player who destroyed this player's vehicle last.
  int Killer_RemoteID = -1;
  int KillGameTime = 0;                                              // seconds that were left then
  std::vector<std::uint32_t> ListAssist_RemoteID;                    // and those who helped
  std::map<std::uint32_t, std::vector<std::uint32_t>> DicAllAssist;  // of each vehicle's last death
  std::vector<Stat> mBattleStat;                                     // the player's own, one of each kind

  std::uint32_t Value(std::uint32_t statID) const;  // 0: none
  std::vector<Stat> BattleTakeDamage() const;       // by kind of weapon

private:
  void OnStats(std::span<const Stat> stats);
  void OnDeath(const BattleEvents::Death& death);
};
