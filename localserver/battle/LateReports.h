#pragma once

#include "localserver/battle/Battle.h"
#include "rules/battle/WayGrid.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

// Reports from players' games arrive late, especially on a bad connection. These classes find out when something
// happened, and where the vehicles were at that time.
namespace localserver {

// Frames by which a timestamp may be too old or too new.
inline constexpr int kStampBehind = 3 * Battle::kFramesPerSecond, kStampAhead = 8;

// The game frame of an event in a client's report, within plausible limits.
inline int StampOf(const Battle& battle, int reported) {
  return std::clamp(reported, battle.Frame() - kStampBehind, battle.Frame() + kStampAhead);
}

// A vehicle's place, at the height of the ground there: games could report any other.
inline Place OnGround(const Seat& vehicle) {
  Place place = vehicle.place;
  if (const auto& ways = vehicle.battle.plan.map.ways) place.y = ways->Height({place.x, place.z});
  return place;
}

// Recent positions of the vehicles: on a bad connection a hit is reported some time later.
class Trails {
public:
  static constexpr int kASecond = 5;  // places

  void Note(Battle& battle) {
    if (battle.Frame() % kEvery) return;
    last_ = battle.Frame() / kEvery;
    for (const Seat& seat : battle.Seats()) places_[seat.id][std::size_t(last_) % kPlaces] = OnGround(seat);
  }
  // Where the vehicle was since that frame, the oldest place first, and where it is now.
  std::vector<Place> Way(const Seat& vehicle, int since) const {
    std::vector<Place> way;
    const auto known = places_.find(vehicle.id);
    const int first = std::max({0, since / kEvery, vehicle.relivedAt / kEvery + 1, last_ - int(kPlaces) + 1});
    for (int i = first; known != places_.end() && i <= last_; ++i)
      way.push_back(known->second[std::size_t(i) % kPlaces]);
    way.push_back(OnGround(vehicle));
    return way;
  }
  // The nearest one of these places. If it has stood there, as it stands now: it may have turned.
  Place Nearest(const Seat& vehicle, const Place& to, int since) const {
    const auto way = Way(vehicle, since);
    return *std::ranges::min_element(way.rbegin(), way.rend(), {}, [&to](const Place& at) { return Distance(at, to); });
  }

  // Metres that the vehicle may have moved since its last report: while its connection pauses, the other games
  // extrapolate its movement.
  float GoneOn(const Seat& vehicle) const {
    // After a longer silence the vehicle doesn't move any more.
    constexpr int kLongest = 3 * Battle::kFramesPerSecond / 2 / kEvery;
    const auto known = places_.find(vehicle.id);
    if (known == places_.end()) return 0;
    const int now = vehicle.battle.Frame() / kEvery, born = vehicle.relivedAt / kEvery + 1;
    const auto step = [&](int back) {  // distance between two consecutive positions
      const auto at = [&](int place) { return known->second[std::size_t(place) % kPlaces]; };
      return now - back - 1 < born ? 0 : Distance(at(now - back), at(now - back - 1));
    };
    int silent = 0;
    while (silent < kLongest && step(silent) == 0) ++silent;
    // No vehicle drives faster. Computer players report half as often, so that a step can be twice as long; a longer
    // one is a respawn or a correction.
    const float most = 30.f * kEvery / Battle::kFramesPerSecond, last = step(silent);
    return last <= 2 * most ? float(silent) * std::min(last, most) : 0;
  }

private:
  static constexpr int kEvery = Battle::kFramesPerSecond / kASecond;  // frames
  static constexpr std::size_t kPlaces = 16;                          // enough for the oldest accepted timestamp
  std::map<std::uint32_t, std::array<Place, kPlaces>> places_;        // by vehicle
  int last_ = 0;                                                      // number of the last place
};

}  // namespace localserver
