#pragma once

#include "localserver/battle/Battle.h"

#include <functional>
#include <optional>
#include <set>

namespace localserver {

// The common part of convoys and defences: a target to protect, and the evaluation at the end. The players are side 0.
class Mission {
public:
  // The criteria of the evaluation; `add` writes them into the mode's rule.
  using Purposes = std::vector<PROTO_ARENA_LOADING::TPurposeStatus>;
  Mission(Battle& battle, const std::function<void(PROTO_ARENA_LOADING::TRule&, const Purposes&)>& add);

  Mission(const Mission&) = delete;

  Seat& Target() const { return target_; }
  // Ends the battle when the target is destroyed or everything is done; call it each frame.
  void Judge(std::uint32_t percentDone);

private:
  void Report(const BattleResult& result) const;
  Battle& battle_;
  Seat& target_;
  std::uint32_t percent_ = 0;
  bool warned_ = false;  // the players have been warned that the target is nearly destroyed
  // Seats of the players whose losses count. The limit was announced to them: it doesn't rise when somebody joins late.
  std::set<std::uint32_t> crew_;
  Purposes limits_;
};

inline constexpr float kLeaderSize = 1.25f;  // of a leader's vehicle, compared with others (AIModelScale)

// Enemies in waves: vehicles of side 1 don't respawn individually.
class Waves {
public:
  explicit Waves(Battle& battle);
  // Lets the destroyed enemies respawn with this percentage of their hit points. With `leaders`, the last one is the
  // wave's leader with that percentage. They appear near `about`, by default near the players. Returns the leader's
  // seat; 0: none.
  std::uint32_t Next(int percent, int leaders = 0, const std::optional<Place>& about = {});
  bool Over() const;   // all enemies are destroyed
  bool Whole() const;  // no enemy is destroyed
  int Count() const { return count_; }

private:
  std::optional<Place> Gathering(const std::optional<Place>& about) const;
  Battle& battle_;
  std::map<std::uint32_t, int> whole_;  // planned hit points by seat
  int count_ = 1;
};

// The usual reports of the players' side, without the protected target.
std::vector<PROTO_ARENA_LOGIC::TRoleReport> ReportsOf(const Battle& battle, const BattleResult& result);

}  // namespace localserver
