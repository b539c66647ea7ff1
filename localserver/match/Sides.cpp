#include "localserver/match/Sides.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <tuple>

namespace localserver {

namespace {

struct Side {
  std::vector<const MatchUnit*> units;
  int people = 0, strength = 0;
};

// Distributes units to the sides: the largest first, each to the side with fewer players, then to the weaker one.
// Members of a guild stay together. False if a side gets too many players.
bool Deal(std::vector<const MatchUnit*> units, int perSide, std::array<Side, 2>& sides) {
  const auto crowd = [&units](const MatchUnit* unit) {
    std::size_t people = 0;
    for (const MatchUnit* one : units)
      if (one == unit || (!unit->guild.empty() && one->guild == unit->guild)) people += one->players.size();
    return std::pair(people, unit->players.size());
  };
  std::ranges::stable_sort(units, std::greater(), crowd);
  for (const MatchUnit* unit : units) {
    const auto weight = [unit](const Side& side) {
      const bool own =
          !unit->guild.empty() && std::ranges::find(side.units, unit->guild, &MatchUnit::guild) != side.units.end();
      return std::tuple(!own, side.people, side.strength);
    };
    Side& side = weight(sides[1]) < weight(sides[0]) ? sides[1] : sides[0];
    side.units.push_back(unit);
    side.people += int(unit->players.size());
    for (const MatchPlayer& player : unit->players) side.strength += player.strength;
    if (side.people > perSide) return false;
  }
  return true;
}

std::vector<const MatchUnit*> Pointers(std::span<const MatchUnit> units) {
  std::vector<const MatchUnit*> all;
  for (const MatchUnit& unit : units) all.push_back(&unit);
  return all;
}

// A random vehicle of those that are closest in class and rank.
MatchVehicle SimilarVehicle(const MatchVehicle& model, std::span<const MatchVehicle> vehicles, std::mt19937& random) {
  constexpr int kOtherClass = 2;  // a different class counts like two ranks
  constexpr std::size_t kChoice = 5;
  std::vector<MatchVehicle> near(vehicles.begin(), vehicles.end());
  if (near.empty()) return model;
  std::ranges::shuffle(near, random);
  std::ranges::stable_sort(near, {}, [&](const MatchVehicle& one) {
    return std::abs(one.rank - model.rank) + (one.type == model.type ? 0 : kOtherClass);
  });
  return near[random() % std::min(near.size(), kChoice)];
}

}  // namespace

bool MatchUnit::Newcomers() const {
  return std::ranges::all_of(players, [](const MatchPlayer& player) { return player.rank < kNewcomerRank; });
}

int PeopleOf(std::span<const MatchSeat> seats, int camp) {
  return int(
      std::ranges::count_if(seats, [&](const MatchSeat& seat) { return seat.camp == camp && !seat.role.empty(); }));
}

bool Fit(std::span<const MatchUnit> units, int perSide) {
  std::array<Side, 2> sides;
  return Deal(Pointers(units), perSide, sides);
}

std::vector<MatchSeat> MakeSides(std::vector<MatchUnit> units, int perSide, std::span<const MatchVehicle> vehicles,
                                 std::mt19937& random) {
  std::ranges::shuffle(units, random);
  std::array<Side, 2> sides;
  Deal(Pointers(units), perSide, sides);
  if (random() % 2) std::swap(sides[0], sides[1]);  // so that a single player isn't always on the same side

  std::array<std::vector<MatchSeat>, 2> seats;
  std::vector<MatchVehicle> driven;
  for (int camp = 0; camp < 2; camp++)
    for (const MatchUnit* unit : sides[camp].units)
      for (const MatchPlayer& player : unit->players) {
        seats[camp].push_back({player.role, unit->id, camp, player.vehicle, unit->guild});
        driven.push_back(player.vehicle);
      }

  // Players without a counterpart face their own vehicle; the other seats are filled in pairs.
  for (int camp = 0; camp < 2; camp++)
    while (seats[camp].size() < seats[1 - camp].size())
      seats[camp].push_back({{}, {}, camp, seats[1 - camp][seats[camp].size()].vehicle});
  while (int(seats[0].size()) < perSide) {
    const MatchVehicle model = driven.empty() ? MatchVehicle{} : driven[random() % driven.size()];
    MatchVehicle both = SimilarVehicle(model, vehicles, random);
    both.grade = model.grade;
    for (int camp = 0; camp < 2; camp++) seats[camp].push_back({{}, {}, camp, both});
  }
  seats[0].insert(seats[0].end(), seats[1].begin(), seats[1].end());
  return seats[0];
}

}  // namespace localserver
