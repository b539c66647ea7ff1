#pragma once

#include "protocol/PROTO_RICHMAN.h"

#include <array>
#include <cstdint>
#include <functional>
#include <optional>

namespace localserver {

// The board of the dice game: 50 places along a line, all decided by its seed. A token walks from the first one to the
// last, and each place works once, so that "forward" and "back" can't form an endless loop.
class Board {
public:
  static constexpr int kPlaces = 50, kGoal = kPlaces - 1;

  struct Place {
    PROTO_RICHMAN::emEventType event = PROTO_RICHMAN::emEventType_None;
    PROTO_RICHMAN::emEventType shown = PROTO_RICHMAN::emEventType_None;  // _Random hides the event
    int steps = 0;                                                       // for "forward" and "back"
    std::uint32_t luck = 0;                                              // draws the place's reward
  };

  explicit Board(std::uint32_t seed, int at = 0, std::uint64_t used = 0);

  const Place& At(int place) const { return places_[std::size_t(place)]; }
  int Token() const { return at_; }
  std::uint64_t Used() const { return used_; }
  bool IsUsed(int place) const { return used_ >> place & 1; }
  // The token is on a place whose effect is still pending: it can't move before.
  bool Waits() const { return At(at_).event != PROTO_RICHMAN::emEventType_None && !IsUsed(at_); }
  // The effect stays pending until the player has fought, paid or given up.
  static bool Holds(PROTO_RICHMAN::emEventType event);

  void Walk(int steps);  // by the dice; never beyond the goal
  void Use() { used_ |= std::uint64_t{1} << at_; }

  // How a place moves the token. Nothing for places that do something else. `dice` returns a random throw.
  struct Move {
    PROTO_RICHMAN::emMoveType how;
    int steps;
  };
  std::optional<Move> MoveOn(const std::function<int()>& dice);

private:
  std::array<Place, kPlaces> places_;
  int at_;
  std::uint64_t used_;
};

}  // namespace localserver
