/*
 * Computes battle values of vehicles under chosen upgrades, for tests that compare them. An
 * upgrade works in up to two ways: its cheats change the player in the lobby, and its `raise` then
 * edits the setup taken from the garage. `RaisedVehicles` does this for one vehicle after the
 * other and turns each setup into a `VehicleInfo`.
 */
#pragma once

#include "localserver/battle/VehicleOf.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_PAINTING.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <cstdint>
#include <set>
#include <span>
#include <utility>
#include <vector>

// What strengthens a player's vehicles.
struct Upgrade {
  const char* name;
  // Run in this order, each with its words.
  std::vector<std::pair<const char*, localserver::Lobby::Words>> cheats;
  // Null if the cheats are enough. It can also follow them, as with "weapons", where it edits what
  // the cheat has equipped.
  void (*raise)(VehicleSetup& setup) = nullptr;  // for upgrades without a cheat
};

// Equipment without a row 5000 ids higher stays as it is: 1203 becomes 6203 only if the table has
// 6203. Rank and level come from the new row, so that they fit the new id.
inline void MakeLastVersions(VehicleSetup& setup) {
  constexpr std::uint32_t kLast = 5000;  // five stars
  for (PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>())
    if (const auto* best = GetMetaData<StdEquip>(equip.EquipStdID + kLast)) {
      equip.EquipStdID += kLast;
      equip.Rank = std::uint32_t(best->rank_max);
      equip.Level = std::uint32_t(best->max_level3);
    }
}
inline void LearnAllOfTheGuild(VehicleSetup& setup) {
  // The end is exclusive: ids 4401 to 4499 count. Skills are appended to those the setup has
  // already, so a second call would list them twice.
  constexpr int kFirst = 4401, kEnd = 4500;
  for (const StdScience& row : GetMetaDataMap<StdScience>())
    if (row.id >= kFirst && row.id < kEnd)
      setup.All<PROTO_ARMY_FRAME::TArmySkill>().push_back(
          {.stdID = std::uint32_t(row.id), .level = std::uint32_t(row.max_level)});
}
inline void WearOneOfEachKind(VehicleSetup& setup) {
  PROTO_PAINTING::TUsingPaintingInfo worn{.vehicle_id = setup.vehicle};
  std::set<int> kinds;
  // Paints without a `fightpropid` are passed over before their kind is noted, so they don't take
  // the place of a later one that has it. Of paints of the kinds 1, 1 and 2 that all have one, the
  // first and third are worn.
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
    if (paint.fightpropid && kinds.insert(int(paint.type)).second) worn.painting_id.push_back(std::uint32_t(paint.id));
  // Replaces whatever the player wore, on other vehicles too.
  setup.All<PROTO_PAINTING::TUsingPaintingInfo>() = {worn};
}

inline const Upgrade kUpgrades[] = {
    {"rank",
     {{"grade", {"5"}}, {"part", {"1", "5"}}, {"part", {"2", "5"}}, {"part", {"3", "5"}}, {"part", {"4", "5"}}}},
    {"weapons", {{"equip", {"full"}}}, MakeLastVersions},
    {"forging", {{"forge", {}}}},
    {"parts", {{"advance", {"full"}}}},
    {"abilities", {{"ability", {"5"}}}},
    {"crew", {{"crew", {}}, {"crew", {"20", "6"}}}},
    {"commander", {{"commander", {"1", "20", "10"}}}},
    {"science", {{"science", {"full"}}}},
    {"strategy", {{"strategy", {}}}},
    {"titles", {{"title", {"101", "201", "301"}}}},
    {"room", {{"piece", {"full"}}}},
    {"blueprints", {{"blueprint", {"full"}}}},
    {"paints", {}, WearOneOfEachKind},
    {"guild", {}, LearnAllOfTheGuild}};

// The vehicles of a veteran who has these upgrades.
inline std::vector<localserver::VehicleInfo> RaisedVehicles(localserver::Player player,
                                                            std::span<const std::uint32_t> vehicles,
                                                            std::span<const Upgrade* const> upgrades) {
  using namespace localserver;
  std::vector<VehicleInfo> raised;
  player.lobby.Do("a veteran", [&] {
    // The name must be one that `FindCheat` knows, since its result is called unchecked.
    const auto cheat = [&](const char* name, const Lobby::Words& words) {
      (*player.lobby.FindCheat(name))(player, words);
    };
    cheat("rank", {"20"});
    for (const std::uint32_t vehicle : vehicles) Garage::Add(player, vehicle);
    for (const std::uint32_t vehicle : vehicles) {
      // The vehicle joins the battle before the others leave it, so that there is one throughout.
      // Afterwards it is the only one, which `Chosen` finds at 0.
      Garage::SetBattle(player, vehicle, true);
      for (const Garage::Owned& other : Garage::All(player))
        if (other.vehicle != vehicle) Garage::SetBattle(player, other.vehicle, false);
      for (const Upgrade* upgrade : upgrades)
        for (const auto& [name, words] : upgrade->cheats) cheat(name, words);
      // Taken after the cheats of all upgrades, so that it contains their effects; only then do
      // the `raise` functions edit it. What they change therefore can't be overwritten by a later
      // upgrade's cheat.
      VehicleSetup setup = Garage::SetupOf(player, Garage::Chosen(player, 0));
      for (const Upgrade* upgrade : upgrades)
        if (upgrade->raise) upgrade->raise(setup);
      // One result for each id given, in the same order.
      raised.push_back(VehicleOf(setup));
    }
  });
  return raised;
}
