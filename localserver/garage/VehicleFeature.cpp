/*
 * Stores which vehicles a player has, sends them on entry, and decides what happens when an item
 * gives a vehicle. Such an item can add the vehicle, lend it for a time or some battles, or turn
 * into other items if the player can't use it. The rows in the vehicle and part tables are the
 * shared state, which most of the code reaches through Garage. Tasks, fittings and cheats read or
 * change the same rows.
 */
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Loans.h"
#include "rules/economy/ItemSums.h"
#include "rules/garage/VehicleItem.h"
#include "rules/garage/VehicleWays.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;

namespace {

constexpr std::uint32_t kFirst = 110024;  // the vehicle with which all players begin

void SendVehicles(Player& player) {
  // Read again after the first vehicle is added, so that the list below contains it.
  auto all = Garage::All(player);
  if (all.empty()) {  // the player joined before there were garages
    Garage::Add(player, kFirst);
    all = Garage::All(player);
  }
  TSM_VEHICLE_LIST vehicles;
  TSM_BASEPART_LIST parts;
  for (const Garage::Owned& owned : all) vehicles.Vehicle.push_back(Garage::RecordOf(player, owned));
  // Includes the parts of vehicles that the player is researching.
  for (const auto& [part, rank] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT part, rank FROM part WHERE role = ? ORDER BY part", player.role))
    parts.Part.push_back({.PartStdID = part, .Rank = rank});
  player.Send(std::move(parts));
  player.Send(std::move(vehicles));
  Garage::SendAbilities(player);
}

// Fills in the ranks of the parts that the setup already lists, and adds none. A part without a
// row counts as rank 1 here, while RaisePart takes it as 0.
void FitParts(const Player& player, VehicleSetup& setup) {
  const std::vector<stBasePart> stored = Garage::PartsOf(player, setup.vehicle);
  for (stBasePart& part : setup.All<stBasePart>()) {
    const auto own = std::ranges::find(stored, part.PartStdID, &stBasePart::PartStdID);
    part.Rank = own == stored.end() ? 1 : own->Rank;
  }
}

// Owners of the vehicle get the replacement that its row defines. Lent vehicles are extended.
Lobby::Instead GiveVehicle(Player& player, const StdItem& item, std::int64_t count) {
  const auto id = std::uint32_t(item.item_to_param2);
  const auto* vehicle = GetMetaData<StdVehicle>(id);
  const auto [seconds, battles] = TrialOf(item);
  // The item lends if its vehicle exists only as a lent one, or if it names a time or a number of
  // battles. Otherwise it gives the vehicle for good.
  if (const bool isLent = Garage::IsLent(id); isLent || seconds || battles) {
    const std::uint32_t lent = isLent ? id : Garage::LentFor(id);
    // There is nothing to lend if no lent form exists, or if the player already owns the real
    // vehicle. All the items are then replaced by loan returns.
    if (!lent || Garage::Find(player, isLent ? std::uint32_t(vehicle->fight_convert_id) : id))
      return {count, {{LoanReturns().id, LoanReturns().count * count}}};
    // Several items add up: two of 3600 seconds lend for 7200.
    const auto amount = [count](std::int32_t one) { return std::uint32_t(one * count); };
    // A time takes precedence over battles. With neither, each item counts as one battle, so three
    // items give three.
    Garage::Lend(player, lent, amount(seconds), seconds ? 0 : amount(std::max(battles, 1)));
    return {};
  }
  Items research;  // the parts that the player has researched would come with the vehicle
  // Must run before Add, after which the parts that come with the vehicle couldn't be told from
  // the researched ones. Only the first rank is refunded, as RaisePart allows no more without the
  // vehicle.
  for (const stBasePart& part : Garage::PartsOf(player, id))
    if (const auto* row = GetMetaData<StdFightparts>(part.PartStdID)) AddTo(research, PriceOf(PartRankUpCost(*row, 0)));
  // One item becomes the vehicle, and the rest are replaced. Three items for a new vehicle leave a
  // count of 2, and twice VehicleTransformNub in its place. An owner has all three replaced.
  if (Garage::Add(player, id)) {
    --count;
    player.Give(research, {.show = PROTO_ITEMPACK::emItemShowType_None});
  }
  return {count, {{vehicle->VehicleTransformID, vehicle->VehicleTransformNub * count}}};
}

// Gives 0 or 1, since the table allows a vehicle only once for each role.
std::int64_t CountVehicles(const Player& player, const StdItem& item) {
  return std::ranges::count(Garage::All(player), std::uint32_t(item.item_to_param2), &Garage::Owned::vehicle);
}

// ---- cheats

std::uint32_t RequestedRank(const Lobby::Words& words, std::size_t place) {
  // Ranks outside 1 to 5 move to the nearest end, so 9 becomes 5.
  return std::uint32_t(std::clamp(words.Number(place), 1, 5));
}

// "@grade 5" sets the rank of the first vehicle, "@grade 5 110025" that of another one.
std::string CheatGrade(Player& player, const Lobby::Words& words) {
  const Garage::Owned owned = Garage::Chosen(player, words.Number<std::uint32_t>(1));
  Garage::SetRank(player, owned.vehicle, RequestedRank(words, 0));
  // Looks the vehicle up again, so that the answer shows the stored rank and not the requested
  // one.
  return Format("Rank {0}", Garage::Chosen(player, owned.vehicle).rank);
}

// "@part 2 3" sets the second part of the first vehicle to rank 3.
std::string CheatPart(Player& player, const Lobby::Words& words) {
  // An optional third word names another vehicle than the first.
  const Garage::Owned owned = Garage::Chosen(player, words.Number<std::uint32_t>(2));
  const int part = words.Number(0);
  if (part < 1 || part > 4) return "a part from 1 to 4, and its rank";
  Garage::SetPart(player, owned.vehicle, part, RequestedRank(words, 1));
  return "raised";
}

// "@lend 110069 60" lends the vehicle for a minute.
std::string CheatLend(Player& player, const Lobby::Words& words) {
  const auto vehicle = words.Number<std::uint32_t>(0);
  if (!Garage::IsLent(vehicle)) return "a vehicle that is only lent, and seconds";
  // Lends for at least one second. The 0 means that no battles are counted, as for items with a
  // time.
  Garage::Lend(player, vehicle, std::uint32_t(std::max(words.Number(1), 1)), 0);
  return "lent";
}

// "@vehicle 110025" gives this vehicle, "@vehicle" all.
std::string CheatVehicle(Player& player, const Lobby::Words& words) {
  std::vector<std::uint32_t> chosen;
  // Without a word, vehicles that are lent or have no way to get them are left out. With one, the
  // id alone decides.
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (words.empty() ? WayOf(row) != VehicleWay::None && WayOf(row) != VehicleWay::Lent : words.Number(0) == row.id)
      chosen.push_back(std::uint32_t(row.id));
  std::ranges::sort(chosen);
  for (const std::uint32_t vehicle : chosen) Garage::Add(player, vehicle);
  return Format("{0} vehicles", Garage::All(player).size());
}

}  // namespace

// The vehicles in a player's garage.
void VehicleFeature(Lobby& lobby) {
  // The statements build on each other, so their order matters. The new columns have defaults for
  // rows that already exist. The INSERT gives each vehicle stored so far four parts of its own
  // rank: 110024 at rank 3 gets 1100241 to 1100244, all at rank 3.
  lobby.Tables("vehicle",
               {"CREATE TABLE vehicle (role INTEGER, vehicle INTEGER, rank INTEGER, UNIQUE (role, vehicle))",
                "ALTER TABLE vehicle ADD COLUMN own_paints INTEGER NOT NULL DEFAULT 1",
                "ALTER TABLE vehicle ADD COLUMN theme INTEGER NOT NULL DEFAULT 1",
                "CREATE TABLE part (role INTEGER, part INTEGER, rank INTEGER, PRIMARY KEY (role, part))",
                "INSERT INTO part SELECT role, vehicle * 10 + column1, rank FROM vehicle, (VALUES (1), (2), (3), (4))",
                "ALTER TABLE vehicle ADD COLUMN battle INTEGER NOT NULL DEFAULT 1",
                "ALTER TABLE vehicle ADD COLUMN due INTEGER NOT NULL DEFAULT 0",
                "ALTER TABLE vehicle ADD COLUMN uses INTEGER NOT NULL DEFAULT 0",
                "CREATE TABLE vehicle_skill (role INTEGER, vehicle INTEGER, skill INTEGER, level INTEGER, PRIMARY KEY "
                "(role, vehicle, skill))",
                "CREATE INDEX vehicle_due ON vehicle (due) WHERE due > 0",
                "UPDATE vehicle SET battle = 1 WHERE due > 0 OR uses > 0"});  // those that are lent
  // If the player doesn't have the vehicle, no row matches and nothing changes. The same goes for
  // the theme below.
  lobby.On([](Player& player, const TCM_PAINTING_STYLE& request) {
    player.db.Run("UPDATE vehicle SET own_paints = ? WHERE role = ? AND vehicle = ?", int(request.UseEquipPaintStyle),
                  player.role, request.VehicleStdID);
  });
  lobby.On([](Player& player, const TCM_PAINTING_THEME& request) {
    player.db.Run("UPDATE vehicle SET theme = ? WHERE role = ? AND vehicle = ?", int(request.UseTheme), player.role,
                  request.VehicleStdID);
  });
  lobby.On([](Player& player, const TCM_VEHICLE_BATTLELIST& request) {
    Garage::SetBattle(player, request.VehicleStdID, true);
  });
  lobby.On([](Player& player, const TCM_VEHICLE_UNBATTLELIST& request) {
    Garage::SetBattle(player, request.VehicleStdID, false);
  });
  // New players get their vehicle here, so the check in SendVehicles matters only for those
  // without any.
  lobby.OnNewRole([](Player& player) { Garage::Add(player, kFirst); });
  lobby.OnEnter(SendVehicles, Lobby::Turn::Vehicles);
  lobby.AddFitting(FitParts);
  // Lent vehicles are stored among the others, so they have to be left out of the total.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_Total_Vehicle, [](const Player& player, auto&) {
    return std::int64_t(std::ranges::count_if(Garage::All(player),
                                              [](const Garage::Owned& one) { return !Garage::IsLent(one.vehicle); }));
  });
  // A yes or no as a number: 1 if the player has the vehicle in ConditionP3, otherwise 0.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_OwnVehicle, [](const Player& player, const StdTaskComplete& asked) {
    return std::int64_t(Garage::Find(player, std::uint32_t(asked.ConditionP3)).has_value());
  });
  lobby.Goods(PROTO_ITEMPACK::ItemType_Vehicle, {.give = GiveVehicle, .count = CountVehicles});
  lobby.Cheat("grade", CheatGrade);
  lobby.Cheat("part", CheatPart);
  lobby.Cheat("lend", CheatLend);
  lobby.Cheat("vehicle", CheatVehicle);
}
