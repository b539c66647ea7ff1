/*
 * Stores the vehicles of each role with their ranks and paint choices, and the ranks of their
 * parts. Garage's methods write the tables and send the matching message themselves, so new roles,
 * goods and cheats all go through them. On entering, the player gets both lists in full; when a
 * vehicle is set up, the stored ranks of its parts replace those from the factory. A part's id is
 * its vehicle's id times ten plus the part's number, which ties the two tables together.
 */
#include "base/Format.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Garage.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;

namespace {

constexpr std::uint32_t kFirst = 110024;  // what everybody begins with
constexpr int kHighestRank = 5;

stVehicle Record(const Garage::Owned& owned) {
  return {.VehicleStdID = owned.vehicle,
          .IsGet = true,
          .IsBattleList = true,
          .Rank = owned.rank,
          .UseEquipPaintStyle = owned.ownPaints,
          .UsePaintTheme = owned.theme};
}

// The integer division takes the part's number off its id: 1100243 / 10 = 110024, so this is part
// 3 of vehicle 110024.
std::vector<stBasePart> Parts(const Player& player, std::uint32_t vehicle) {
  std::vector<stBasePart> parts;
  for (const auto& [part, rank] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT part, rank FROM part WHERE role = ? AND part / 10 = ? ORDER BY part", player.role, vehicle))
    parts.push_back({.PartStdID = part, .Rank = rank});
  return parts;
}

// Whether players can have it: turrets and trucks are for the computer alone.
bool IsForPlayers(const StdVehicle& row) { return row.have_type != 0; }

}  // namespace

// The order by rowid is the order in which the vehicles were added. Chosen relies on it for the
// first vehicle.
std::vector<Garage::Owned> Garage::All(const Player& player) {
  std::vector<Owned> all;
  for (const auto& [vehicle, rank, ownPaints, theme] : player.db.Rows<std::uint32_t, std::uint32_t, int, int>(
           "SELECT vehicle, rank, own_paints, theme FROM vehicle WHERE role = ? ORDER BY rowid", player.role))
    all.push_back({vehicle, rank, ownPaints != 0, theme != 0});
  return all;
}

// Returns false, and neither stores nor sends anything, if the player has the vehicle already. An
// id that is unknown or not for players throws instead. Parts are sent before their vehicle, the
// same order as on entering.
bool Garage::Add(const Player& player, std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  if (!row || !IsForPlayers(*row)) throw std::invalid_argument("there is no such vehicle");
  if (std::ranges::count(All(player), vehicle, &Owned::vehicle)) return false;
  // A rank_begin below 1 counts as rank 1. The INSERT names three columns only, so the paint
  // choices get the table's default of 1.
  const Owned added{vehicle, std::uint32_t(std::max(row->rank_begin, 1))};
  player.db.Run("INSERT INTO vehicle (role, vehicle, rank) VALUES (?, ?, ?)", player.role, added.vehicle, added.rank);
  for (const stBasePart& part : Factory(added.vehicle, int(added.rank)).All<stBasePart>()) {
    player.db.Run("INSERT OR REPLACE INTO part VALUES (?, ?, ?)", player.role, part.PartStdID, part.Rank);
    TSM_BASEPART_ADD record;
    record.Part.Make() = part;
    player.Send(std::move(record));
  }
  TSM_VEHICLE_ADD record;
  record.Vehicle.Make() = Record(added);
  player.Send(std::move(record));
  return true;
}

// This can be called again for the same rank, since Add passes over what the player has.
void Garage::AddOfRank(const Player& player, std::uint32_t rank) {
  constexpr int kOfRank = 2;  // StdVehicle::have_type
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (row.have_type == kOfRank && row.unlock_level == int(rank)) Add(player, std::uint32_t(row.id));
}

// A wish of 0 means the first vehicle. An empty garage and a vehicle that isn't his both lead to
// all.end(), so one check refuses both.
Garage::Owned Garage::Chosen(const Player& player, std::uint32_t wish) {
  const auto all = All(player);
  const auto found = wish ? std::ranges::find(all, wish, &Owned::vehicle) : all.begin();
  if (found == all.end()) throw Refused(eRoom_NotYourVehicle);
  return *found;
}

VehicleSetup Garage::SetupOf(const Player& player, const Owned& vehicle) {
  VehicleSetup setup = Factory(vehicle.vehicle, int(vehicle.rank));
  player.lobby.Fit(player, setup);
  return setup;
}

// The row is read again after the update, so the message also carries the paint choices as stored.
// For a vehicle that the player doesn't have, the UPDATE changes nothing and Chosen refuses. The
// ranks of the parts stay as they are.
void Garage::SetRank(const Player& player, std::uint32_t vehicle, std::uint32_t rank) {
  player.db.Run("UPDATE vehicle SET rank = ? WHERE role = ? AND vehicle = ?", rank, player.role, vehicle);
  TSM_VEHICLE_UPDATE update;
  update.Vehicle.Make() = Record(Chosen(player, vehicle));
  player.Send(std::move(update));
}

// Only the part's existence is checked here, not who owns the vehicle: the cheat below gets the
// vehicle from Chosen first.
void Garage::SetPart(const Player& player, std::uint32_t vehicle, int part, std::uint32_t rank) {
  const auto* row = GetMetaData<StdFightparts>(VehiclePart(vehicle, part));
  if (!row) throw std::invalid_argument("there is no such part");
  player.db.Run("INSERT OR REPLACE INTO part VALUES (?, ?, ?)", player.role, row->id, rank);
  TSM_BASEPART_UPDATE update;
  update.Part.Make() = {.PartStdID = std::uint32_t(row->id), .Rank = rank};
  player.Send(std::move(update));
}

// What stands in a player's garage.
void VehicleFeature(Lobby& lobby) {
  // The order matters, since later statements build on earlier ones. The last one gives each
  // vehicle that is already stored its four parts at the vehicle's own rank: 110024 at rank 3 gets
  // 1100241 to 1100244 at rank 3.
  lobby.Tables("vehicle", {"CREATE TABLE vehicle (role INTEGER, vehicle INTEGER, rank INTEGER, UNIQUE (role, vehicle))",
                           "ALTER TABLE vehicle ADD COLUMN own_paints INTEGER NOT NULL DEFAULT 1",
                           "ALTER TABLE vehicle ADD COLUMN theme INTEGER NOT NULL DEFAULT 1",
                           "CREATE TABLE part (role INTEGER, part INTEGER, rank INTEGER, PRIMARY KEY (role, part))",
                           "INSERT INTO part SELECT role, vehicle * 10 + column1, rank FROM vehicle, (VALUES (1), (2), (3), (4))"});
  // The condition on the role means that a vehicle which isn't the player's matches no row, and
  // nothing changes.
  lobby.On([](Player& player, const TCM_PAINTING_STYLE& wish) {
    player.db.Run("UPDATE vehicle SET own_paints = ? WHERE role = ? AND vehicle = ?", int(wish.UseEquipPaintStyle), player.role,
                  wish.VehicleStdID);
  });
  lobby.On([](Player& player, const TCM_PAINTING_THEME& wish) {
    player.db.Run("UPDATE vehicle SET theme = ? WHERE role = ? AND vehicle = ?", int(wish.UseTheme), player.role, wish.VehicleStdID);
  });
  lobby.OnNewRole([](Player& player) { Garage::Add(player, kFirst); });
  lobby.OnEnter([](Player& player) {
    auto all = Garage::All(player);
    if (all.empty()) {  // a player from the time before there were garages
      Garage::Add(player, kFirst);
      all = Garage::All(player);
    }
    TSM_VEHICLE_LIST vehicles;
    TSM_BASEPART_LIST parts;
    for (const Garage::Owned& owned : all) {
      vehicles.Vehicle.push_back(Record(owned));
      std::ranges::copy(Parts(player, owned.vehicle), std::back_inserter(parts.Part));
    }
    player.Send(std::move(parts));
    player.Send(std::move(vehicles));
  });
  lobby.Fits([](const Player& player, VehicleSetup& setup) {
    const std::vector<stBasePart> stored = Parts(player, setup.vehicle);
    // A part without a stored row gets rank 1, whatever rank the factory gave it.
    for (stBasePart& part : setup.All<stBasePart>()) {
      const auto own = std::ranges::find(stored, part.PartStdID, &stBasePart::PartStdID);
      part.Rank = own == stored.end() ? 1 : own->Rank;
    }
  });
  lobby.Goods(PROTO_ITEMPACK::ItemType_Vehicle,
              {.give = [](Player& player, const StdItem& item, std::int64_t count) -> Lobby::Instead {
                 const auto* vehicle = GetMetaData<StdVehicle>(item.item_to_param2);
                 // A new vehicle uses up one of the count, and the rest is turned into
                 // VehicleTransformNub pieces each. With a count of 3 and 10 pieces per vehicle, a
                 // player without it gets the vehicle and 20 pieces, an owner 30 pieces.
                 if (Garage::Add(player, std::uint32_t(item.item_to_param2))) --count;
                 return {count, {{vehicle->VehicleTransformID, vehicle->VehicleTransformNub * count}}};
               },
               .has =
                   [](const Player& player, const StdItem& item) {
                     return std::int64_t(std::ranges::count(Garage::All(player), std::uint32_t(item.item_to_param2),
                                                            &Garage::Owned::vehicle));
                   }});
  // "@grade 5" for his first vehicle, "@grade 5 110025" for another one; "@part 2 3" raises its second part to rank 3.
  const auto number = [](const Lobby::Words& words, std::size_t i) { return words.size() > i ? std::atoi(words[i].c_str()) : 0; };
  lobby.Cheat("grade", [number](Player& player, const Lobby::Words& words) {
    // A missing second word becomes 0, which Chosen takes as the first vehicle. The rank is kept
    // within 1 to 5: 9 becomes 5, and a missing one 1.
    const Garage::Owned owned = Garage::Chosen(player, std::uint32_t(number(words, 1)));
    Garage::SetRank(player, owned.vehicle, std::uint32_t(std::clamp(number(words, 0), 1, kHighestRank)));
    return Format("Rank {0}", Garage::Chosen(player, owned.vehicle).rank);
  });
  lobby.Cheat("part", [number](Player& player, const Lobby::Words& words) -> std::string {
    const Garage::Owned owned = Garage::Chosen(player, std::uint32_t(number(words, 2)));
    const int part = number(words, 0);
    if (part < 1 || part > 4) return "a part from 1 to 4, and its rank";
    Garage::SetPart(player, owned.vehicle, part, std::uint32_t(std::clamp(number(words, 1), 1, kHighestRank)));
    return "raised";
  });
  // "@vehicle 110025", or "@vehicle" for all that there are.
  lobby.Cheat("vehicle", [](Player& player, const Lobby::Words& words) {
    std::vector<std::uint32_t> wished;
    for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
      if (words.empty() ? IsForPlayers(row) : words.front() == std::to_string(row.id))
        wished.push_back(std::uint32_t(row.id));
    // Sorted, because the order of adding stays visible as the order of the garage. The number in
    // the answer counts the whole garage, not just the new vehicles.
    std::ranges::sort(wished);
    for (const std::uint32_t vehicle : wished) Garage::Add(player, vehicle);
    return Format("{0} vehicles", Garage::All(player).size());
  });
}
