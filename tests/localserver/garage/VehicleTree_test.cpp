// Simulates a year with twelve battles per evening: when does the player get each vehicle of the tree, and is there
// always a next one?
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"
#include "rules/garage/RankUp.h"
#include "rules/garage/VehicleWays.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>
#include <tuple>
#include <vector>

namespace vehicle_tree_test {  // named, since neighbouring tests use the same names for other things

// The part of an average evening's income that is spent on vehicles: half of the silver, and all vehicle materials.
const std::map<std::uint32_t, double> kEvening{{kSilver, 40'000}, {kVehicleParts, 7.2}, {kOptics, 1.3}};
constexpr double kExperience = 4000;
constexpr int kFactory = 20, kPromotion = 5;  // evenings that factory orders and promotion tasks take

struct Player {
  int rank = 1;
  double experience = 0;
  std::map<std::uint32_t, double> wallet{{kGold, 1000}, {kSilver, 25'000}, {kVehicleParts, 6}};
  std::map<std::int32_t, int> vehicles{{110024, 1}};  // the player's vehicles and their ranks
  std::map<std::int32_t, int> work;                   // evenings spent on factory orders or promotion tasks

  void Play() {
    for (const auto& [item, count] : kEvening) wallet[item] += count;
    for (experience += kExperience;;) {
      const auto* row = GetMetaData<StdRoleInfo>(rank);
      const auto* next = GetMetaData<StdRoleInfo>(rank + 1);
      if (!row || !next || experience < double(row->exp)) return;
      experience -= double(row->exp);
      ++rank;
      for (int i = 1; i <= 4; ++i)
        if (next->GetIntProperty("itemid" + std::to_string(i)) == int(kGold))
          wallet[kGold] += next->GetIntProperty("count" + std::to_string(i));
    }
  }
  bool Pay(const std::optional<Items>& price) {
    if (!price || std::ranges::any_of(
                      *price, [&](const ItemCount& one) { return wallet[std::uint32_t(one.id)] < double(one.count); }))
      return false;
    for (const ItemCount& one : *price) wallet[std::uint32_t(one.id)] -= double(one.count);
    return true;
  }
  bool Comes(const StdVehicle& row) {
    const int opens = int(row.unlock_level), first = int(row.Vehicletgroup);
    if (WayOf(row) == VehicleWay::Researched)
      return rank >= opens && (opens <= 2 || Pay(NextRankOf(std::uint32_t(row.id), 0, {}).price));
    if (WayOf(row) == VehicleWay::ForGold) return rank >= 5 && Pay(GoldPriceOf(row, 0));
    if (const auto* of = GetMetaData<StdVehicleSkill>(first); of && of->LifteVehicleSkill == row.id) {
      const auto own = vehicles.find(first);
      return rank >= 9 && own != vehicles.end() && own->second == 5 && Pay(PriceOf(of->Remouldformula));
    }
    return (first ? vehicles.contains(first) : rank >= opens) && ++work[row.id] > (first ? kPromotion : kFactory);
  }
  // Spends the rest on one vehicle at a time, first on those that can be converted to another one.
  void Raise() {
    const auto worth = [](std::int32_t id) {
      const auto* row = GetMetaData<StdVehicleSkill>(id);
      return row && row->LifteVehicleSkill;
    };
    std::int32_t best = 0;
    for (const auto& [id, at] : vehicles)
      if (at < 5 && (!best || std::tuple(worth(id), at) > std::tuple(worth(best), vehicles[best]))) best = id;
    if (!best) return;
    std::vector<PROTO_VEHICLE::stBasePart> parts;
    for (std::uint32_t part = 1; part <= 4; ++part)
      parts.push_back({.PartStdID = std::uint32_t(best) * 10 + part, .Rank = std::uint32_t(vehicles[best])});
    if (Pay(NextRankOf(std::uint32_t(best), vehicles[best], parts).price)) ++vehicles[best];
  }
};

TEST(VehicleTree, AYearBringsOneAfterTheOther) {
  constexpr int kYear = 261;  // five evenings a week
  UseTables();
  std::vector<const StdVehicle*> left;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (row.have_type != 0 && WayOf(row) != VehicleWay::Lent && row.id != 110024) left.push_back(&row);
  std::ranges::sort(left, {}, [](const StdVehicle* row) { return std::pair(row->unlock_level, row->id); });
  Player player;
  int last = 1, longest = 0;
  for (int evening = 1; evening <= kYear && !left.empty(); ++evening) {
    player.Play();
    std::erase_if(left, [&](const StdVehicle* row) {
      if (!player.Comes(*row)) return false;
      player.vehicles[row->id] = 1;
      std::printf("evening %3d, rank %2d: %s\n", evening, player.rank, row->res_id.c_str());
      longest = std::max(longest, evening - last);
      last = evening;
      return true;
    });
    player.Raise();
  }
  for (const StdVehicle* row : left) std::printf("not within a year: %s\n", row->res_id.c_str());
  EXPECT_LE(longest, 21) << "evenings without a new vehicle";
  EXPECT_LE(left.size(), 6u);
  EXPECT_GE(last, 60) << "and then nothing is left to wish for";
}

}  // namespace vehicle_tree_test
