/*
 * Runs the search for vehicle parts in the factories: the player begins an order, searches for
 * parts, ends the order for a reward, and exchanges pieces for the finished vehicle. A running
 * order is kept as rows of the `factory` table, while the limits of the day are tallies whose
 * names start with "factory.". The handlers check through NeedFactory that the factory is open
 * before they write. The order and search replies are built by FactoryRecord, which reads the
 * database again, so it has to run after the writes.
 */
#include "localserver/garage/Factories.h"

#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/economy/Drops.h"
#include "localserver/garage/Exchanges.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_VEHICLE_FACTORY.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE_FACTORY;

namespace {

// A day: searches for all factories together, orders for each.
constexpr std::int64_t kFreeSearches = 6, kOrdersADay = 1;
constexpr std::int64_t kMaterialsFound = 3801;  // StdDropGroup: materials that are found besides the parts
constexpr std::uint32_t kPartsOfVehicle = 6, kOrderRuns = 1;

// SearchParts increments the returned temporary, so a Counter has to write through to the stored
// tally.
Counter FreeSearches(const Player& player) { return player.Tally("factory.free", Period::Day); }
Counter PaidSearches(const Player& player) { return player.Tally("factory.paid", Period::Day); }
// The factory's number is part of the name, so factory 3 counts under "factory.orders 3", apart
// from the others.
Counter FactoryOrders(const Player& player, std::uint32_t factory) {
  return player.Tally("factory.orders " + std::to_string(factory), Period::Day);
}

struct FactoryOrder {
  bool running = false;
  std::vector<std::uint32_t> parts{};  // their positions on the vehicle, 1 to 6
};

// An order runs as long as it has rows. The row with part 0 only marks it as begun: rows 0, 2 and
// 5 give a running order with the parts 2 and 5, row 0 alone a running order without parts.
FactoryOrder FactoryOrderOf(const Player& player, std::uint32_t factory) {
  FactoryOrder order;
  for (const std::uint32_t part : player.db.Rows<std::uint32_t>(
           "SELECT part FROM factory WHERE role = ? AND factory = ? ORDER BY part", player.role, factory)) {
    order.running = true;
    if (part) order.parts.push_back(part);
  }
  return order;
}
void AddFactoryPart(const Player& player, std::uint32_t factory, std::uint32_t part) {
  player.db.Run("INSERT INTO factory VALUES (?, ?, ?)", player.role, factory, part);
}

// Goes from the factory to its item and from there to the vehicle. If either row is missing, the
// factory counts as closed.
bool FactoryIsOpen(const Player& player, const StdFactory& row) {
  const auto* item = GetMetaData<StdItem>(row.itemid);
  const auto* vehicle = item ? GetMetaData<StdVehicle>(item->item_to_param2) : nullptr;
  return vehicle && player.MayUse(FunctionType::VehicheFactory) &&
         std::int64_t(player.Level()) >= vehicle->unlock_level;
}

// An unknown factory gets the same refusal as a closed one, so callers can use the returned row
// without a check.
const StdFactory& NeedFactory(const Player& player, std::uint32_t factory) {
  const auto* row = GetMetaData<StdFactory>(factory);
  if (!row || !FactoryIsOpen(player, *row)) throw Refused(eGarage_HigherRank);
  return *row;
}

TFACTORY FactoryRecord(const Player& player, std::uint32_t factory) {
  const FactoryOrder order = FactoryOrderOf(player, factory);
  // order_count is what remains today: 1 - 0 = 1 before the order, 1 - 1 = 0 after it. The max
  // keeps a higher tally from wrapping around in the unsigned field.
  return {.factory_id = factory,
          .collocted_parts = order.parts,
          .order_status = order.running ? kOrderRuns : 0,
          .order_count = std::uint32_t(std::max<std::int64_t>(kOrdersADay - FactoryOrders(player, factory), 0)),
          .salvage_count = std::uint32_t(PaidSearches(player) + 1)};
}

std::uint32_t FreeSearchesLeft(const Player& player) {
  return std::uint32_t(std::max<std::int64_t>(kFreeSearches - FreeSearches(player), 0));
}

void BeginOrder(Player& player, const TCM_SALVAGE_ORDER_BEGIN& request) {
  NeedFactory(player, request.factory_id);
  Counter orders = FactoryOrders(player, request.factory_id);
  // A running order may have begun on an earlier day, since its rows don't expire with the tally.
  // It must be ended before the next one.
  if (FactoryOrderOf(player, request.factory_id).running || orders >= kOrdersADay) throw Refused(eFactory_NoOrder);
  ++orders;
  // Part 0 makes the order exist before anything is found.
  AddFactoryPart(player, request.factory_id, 0);
  TSM_SALVAGE_ORDER_END begun;  // the record without anything found
  begun.factory.Make() = FactoryRecord(player, request.factory_id);
  player.Send(std::move(begun));
}

void EndOrder(Player& player, const TCM_SALVAGE_ORDER_END& request) {
  NeedFactory(player, request.factory_id);
  // Read before the rows are deleted, because the reward depends on the number of parts found.
  const FactoryOrder order = FactoryOrderOf(player, request.factory_id);
  if (!order.running) throw Refused(eFactory_NoOrder);
  player.db.Run("DELETE FROM factory WHERE role = ? AND factory = ?", player.role, request.factory_id);
  // The reward row must match both the factory and the exact number of parts. Without such a row
  // the order ends with nothing given. The day's order stays counted either way.
  for (const StdFactoryOverReward& reward : GetMetaDataMap<StdFactoryOverReward>())
    if (std::uint32_t(reward.index) == request.factory_id && std::size_t(reward.num) == order.parts.size())
      player.Give(ReadPairs(reward, "itemid{}", "count{}", PairRule::SkipEmptyPairs));
  TSM_SALVAGE_ORDER_END ended;
  ended.factory.Make() = FactoryRecord(player, request.factory_id);
  player.Send(std::move(ended));
}

// Each search gives a missing part, and some material.
void SearchParts(Player& player, const TCM_SALVAGE_REQUEST& request) {
  NeedFactory(player, request.factory_id);
  const FactoryOrder order = FactoryOrderOf(player, request.factory_id);
  // Refusing a complete order also guarantees that `missing` below isn't empty, so the remainder
  // has no zero divisor.
  if (!order.running || order.parts.size() >= kPartsOfVehicle) throw Refused(eFactory_NoOrder);
  if (FreeSearchesLeft(player)) {
    ++FreeSearches(player);
  } else {
    std::int64_t last = 0;
    // The highest row id caps the price. With last = 5, the third paid search uses row 3, and the
    // eighth uses row min(8, 5) = 5.
    for (const StdFactoryConsume& row : GetMetaDataMap<StdFactoryConsume>())
      last = std::max<std::int64_t>(last, row.id);
    Counter paid = PaidSearches(player);
    const StdFactoryConsume& price = NeedRow<StdFactoryConsume>(std::min<std::int64_t>(paid + 1, last));
    player.Pay({MoneyItem(std::uint32_t(price.Currencytype)), price.money});
    // Counted only after the price was looked up, and before SendFactories, which reads the new
    // count.
    ++paid;
    SendFactories(player);  // the next search costs more in all of them
  }
  // With the parts 2 and 5 found, this is 1, 3, 4, 6; a random number with remainder 2 then picks
  // part 4.
  std::vector<std::uint32_t> missing;
  for (std::uint32_t part = 1; part <= kPartsOfVehicle; ++part)
    if (!std::ranges::count(order.parts, part)) missing.push_back(part);
  Did(player, PROTO_TASKCOND::ETaskCondType_VehicleFactorySalvage);
  const std::uint32_t part = missing[player.lobby.Random() % missing.size()];
  AddFactoryPart(player, request.factory_id, part);
  // If the draw yields nothing, the search still gives its part, and the player gets an empty
  // list.
  const Items found = Drops::Draw(player.lobby, kMaterialsFound).value_or(Items());
  player.Give(found, {.show = PROTO_ITEMPACK::emItemShowType_None});  // the factory's screen shows them
  TSM_FACTORY_UPDATE update{.salvage_count_free = FreeSearchesLeft(player),
                            .salvage_count = std::uint32_t(PaidSearches(player))};
  TFACTORY& record = update.factory.Make();
  // Reads the order again, so collocted_parts already includes the new part. The `order` above
  // still lacks it.
  record = FactoryRecord(player, request.factory_id);
  // The part comes first in the list and is told by vehicle_idx; the materials after it are told
  // by item_id.
  record.salvage_list.push_back({.item_count = 1, .vehicle_idx = part});
  for (const ItemCount& one : found)
    record.salvage_list.push_back({.item_id = std::uint32_t(one.id), .item_count = std::uint32_t(one.count)});
  player.Answer(std::move(update));
}

void TakeMadeVehicle(Player& player, const PROTO_EXCHANGE::TCM_EXCHANGE& request) {
  // The request names an exchange, not a factory, so the factory is searched by its exchangeid.
  // The first match decides: its pieces are paid and one vehicle item is given.
  for (const StdFactory& row : GetMetaDataMap<StdFactory>()) {
    if (std::uint32_t(row.exchangeid) != request.exchange_id) continue;
    NeedFactory(player, std::uint32_t(row.id));
    player.Pay({row.pieceid, row.needpiece});
    player.Give({row.itemid, 1});
    return player.Send(PROTO_EXCHANGE::TSM_EXCHANGE{.item_list = {{std::uint32_t(row.itemid), 1}},
                                                    .exchange_type = request.exchange_type});
  }
  // Reached only when no factory has this exchange.
  throw Refused(eRoom_NotForSale);
}

}  // namespace

void localserver::SendFactories(const Player& player) {
  TSM_VEHICLEFACTORY list{.salvage_count_free = FreeSearchesLeft(player),
                          .salvage_count = std::uint32_t(PaidSearches(player))};
  // Closed factories are left out, so the list has to be sent again when the player's level opens
  // another one.
  for (const StdFactory& row : GetMetaDataMap<StdFactory>())
    if (FactoryIsOpen(player, row)) list.factory_list.push_back(FactoryRecord(player, std::uint32_t(row.id)));
  player.Send(std::move(list));
}

// Players assemble vehicles from parts that they search for. Each vehicle has one order a day, and is complete after
// about twenty.
void FactoryFeature(Lobby& lobby) {
  // The primary key rejects the same part twice within an order, and also a second starting row.
  lobby.Tables(
      "factory",
      {"CREATE TABLE factory (role INTEGER, factory INTEGER, part INTEGER, PRIMARY KEY (role, factory, part))"});
  lobby.OnEnter(SendFactories);
  lobby.OnNewDay(SendFactories);
  // The player's rank may have risen.
  lobby.Part<Fights>().OnReleased(
      [&lobby](const std::string& role, const std::string&) { SendFactories(lobby.Of(RoleOf(role))); });
  lobby.On(BeginOrder);
  lobby.On(EndOrder);
  lobby.On(SearchParts);
  lobby.Part<Exchanges>().On(PROTO_EXCHANGE::EExchangeType_VehicleFactory, TakeMadeVehicle);
  // "@factory" restores the day's searches and orders.
  lobby.Cheat("factory", [](Player& player, const Lobby::Words&) {
    // Deletes only the tallies, by their common prefix. A running order and its parts stay, since
    // they are in the `factory` table.
    player.db.Run("DELETE FROM tally WHERE role = ? AND name LIKE 'factory.%'", player.role);
    SendFactories(player);
    return "a new day";
  });
}
