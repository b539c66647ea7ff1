#pragma once

#include "localserver/battle/Battle.h"

#include <functional>
#include <optional>

namespace localserver {

// What convoys and defences have in common: a vehicle to protect, and a judgement at the end. The players are side 0.
class Mission {
public:
  // Tells by what the players will be judged; `add` puts it into the rule of the mode.
  using Purposes = std::vector<PROTO_ARENA_LOADING::TPurposeStatus>;
  Mission(Battle& battle, const std::function<void(PROTO_ARENA_LOADING::TRule&, const Purposes&)>& add);

  Mission(const Mission&) = delete;

  Seat& Target() const { return target_; }
  // Ends the battle when the target is lost or everything is done; call it each frame.
  void Judge(std::uint32_t percentDone);

private:
  void Report(const BattleResult& result) const;
  Battle& battle_;
  Seat& target_;
  std::uint32_t percent_ = 0;
  bool warned_ = false;           // the players have been warned that it is nearly lost
  std::uint32_t mostLosses_ = 0;  // that still count as few, of all players together
};

// Enemies that come together: none of side 1 returns alone.
class Waves {
public:
  explicit Waves(Battle& battle);
  // Destroyed ones return with this share of their hit points, the last one of them as their leader, if it has a share
  // of its own. They appear near `about`, else near the players. Returns the leader's seat, 0: none.
  std::uint32_t Next(int percent, int leaders = 0, const std::optional<Place>& about = {});
  bool Over() const;   // all are destroyed
  bool Whole() const;  // none is destroyed
  int Count() const { return count_; }

private:
  std::optional<Place> Gathering(const std::optional<Place>& about) const;
  Battle& battle_;
  std::map<std::uint32_t, int> whole_;  // hit points as planned, by seat
  int count_ = 1;
};

// The usual reports of the players' side, for records that hold them: without what it protects.
std::vector<PROTO_ARENA_LOGIC::TRoleReport> ReportsOf(const Battle& battle, const BattleResult& result);

}  // namespace localserver
