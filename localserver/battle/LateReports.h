#pragma once

#include "localserver/battle/Battle.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <utility>

// Reports of players' games arrive late, especially on a bad connection. These classes find out when something
// happened, and where everybody was at that time.
namespace localserver {

inline constexpr int kStampBehind = 3 * Battle::kFramesPerSecond,
                     kStampAhead = 8;  // tolerated frames by which a stamp may be too old or too new

// The game frame of an event in a client's report, within plausible limits.
inline int StampOf(const Battle& battle, int told) {
  return std::clamp(told, battle.Frame() - kStampBehind, battle.Frame() + kStampAhead);
}

// Converts the times of the players' games. The message that arrived fastest gives the difference between their clock
// and ours.
class Clocks {
public:
  // In frames of the battle. `tick`: ms of the client that computes this vehicle.
  float FrameOf(const Seat& client, const Seat& vehicle, std::uint32_t tick) {
    const std::int64_t now = std::int64_t(client.battle.Frame()) * Battle::kFrameMs, off = now - tick;
    std::int64_t& least = off_.try_emplace({client.id, vehicle.id}, off).first->second;
    least = std::min(least, off);
    return float(std::max(tick + least, now - kStampBehind * Battle::kFrameMs)) / Battle::kFrameMs;
  }
  void Forget(const Seat& client) {
    std::erase_if(off_, [&](const auto& one) { return one.first.first == client.id; });
  }

private:
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::int64_t> off_;  // by client and vehicle; ms
};

// Recent positions of the vehicles: on a bad connection a hit is reported some time later.
class Trails {
public:
  void Note(Battle& battle) {
    if (battle.Frame() % kEvery) return;
    for (const Seat& seat : battle.Seats())
      places_[seat.id][std::size_t(battle.Frame() / kEvery) % kPlaces] = seat.place;
  }
  // Of its places since that frame the one that is nearest.
  Place Nearest(const Seat& vehicle, const Place& to, int since) const {
    Place nearest = vehicle.place;
    const auto known = places_.find(vehicle.id);
    if (known == places_.end()) return nearest;
    const int now = vehicle.battle.Frame() / kEvery,
              first = std::max({since / kEvery, vehicle.relivedAt / kEvery + 1, now - int(kPlaces) + 1});
    for (int i = first; i <= now; ++i)
      if (const Place& place = known->second[std::size_t(i) % kPlaces]; Distance(place, to) < Distance(nearest, to))
        nearest = place;
    return nearest;
  }

  // Metres that it may have moved since its last report: when its connection pauses, the others' games extrapolate its
  // movement.
  float GoneOn(const Seat& vehicle) const {
    // Vehicles that are silent for longer don't move.
    constexpr int kLongest = 3 * Battle::kFramesPerSecond / 2 / kEvery;
    const auto known = places_.find(vehicle.id);
    if (known == places_.end()) return 0;
    const int now = vehicle.battle.Frame() / kEvery, born = vehicle.relivedAt / kEvery + 1;
    const auto step = [&](int back) {  // how far it came from one place to the next
      const auto at = [&](int place) { return known->second[std::size_t(place) % kPlaces]; };
      return now - back - 1 < born ? 0 : Distance(at(now - back), at(now - back - 1));
    };
    int silent = 0;
    while (silent < kLongest && step(silent) == 0) ++silent;
    // Nobody drives faster: the vehicle was moved by the game.
    const float most = 30.f * kEvery / Battle::kFramesPerSecond;
    return float(silent) * (step(silent) <= most ? step(silent) : 0);
  }

private:
  static constexpr int kEvery = 4;                              // frames
  static constexpr std::size_t kPlaces = 16;                    // as far back as stamps go
  std::map<std::uint32_t, std::array<Place, kPlaces>> places_;  // by vehicle
};

}  // namespace localserver
