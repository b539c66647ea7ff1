/*
 * Raises the ranks of parts and vehicles, and gives new vehicles for research or gold. Parts lead:
 * each may be one rank ahead of its vehicle, and the vehicle follows when NextRankOf finds no part
 * missing, or takes the missing ones along with OneKey. Research is the same step from rank 0, for
 * a vehicle that the player doesn't have yet. Handlers check first, then take the price, and only
 * then change the garage.
 */
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "localserver/match/Scores.h"
#include "rules/garage/RankUp.h"
#include "rules/garage/VehicleWays.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;

namespace {

// Only vehicles of the research way pass, and only from the player level that their row asks for.
void NeedResearch(const Player& player, const StdVehicle& row) {
  if (WayOf(row) != VehicleWay::Researched) throw Refused(eRoom_NotForSale);
  if (std::int64_t(player.Level()) < row.unlock_level) throw Refused(eGarage_HigherRank);
}

// Also for a vehicle that the player doesn't have yet: that is how research begins.
void RaisePart(Player& player, const TCM_BASEPART_RANKUP& request) {
  const auto* part = GetMetaData<StdFightparts>(request.PartStdID);
  if (!part || std::uint32_t(part->vehicle_id) != request.VehicleStdID) throw Refused(eRoom_NotForSale);
  const auto owned = Garage::Find(player, request.VehicleStdID);
  const StdVehicle& row = NeedRow<StdVehicle>(request.VehicleStdID);
  if (WayOf(row) == VehicleWay::Lent) throw Refused(eRoom_NotForSale);
  if (!owned) NeedResearch(player, row);
  const auto parts = Garage::PartsOf(player, request.VehicleStdID);
  const auto stored = std::ranges::find(parts, request.PartStdID, &stBasePart::PartStdID);
  // A part without a row counts as rank 0, so its first raise brings it to 1.
  const std::uint32_t rank = stored == parts.end() ? 0 : stored->Rank;
  if (int(rank) >= part->rank_max) throw Refused(eGarage_Highest);
  // With the vehicle at rank 2, a part of rank 2 may rise to 3, but one of rank 3 has to wait.
  // Without the vehicle only the step from 0 to 1 is possible.
  if (rank > (owned ? owned->rank : 0)) throw Refused(eGarage_VehicleFirst);
  player.Pay(PriceOf(PartRankUpCost(*part, int(rank))));
  Garage::SetPart(player, request.VehicleStdID, part->type, rank + 1);
}

void RaiseVehicle(Player& player, const TCM_VEHICLE_RANKUP& request) {
  const auto owned = Garage::Find(player, request.VehicleStdID);
  if (!owned) throw Refused(eRoom_NotYourVehicle);
  const StdVehicle& row = NeedRow<StdVehicle>(request.VehicleStdID);
  if (WayOf(row) == VehicleWay::Lent) throw Refused(eRoom_NotForSale);
  if (int(owned->rank) >= row.rank_max) throw Refused(eGarage_Highest);
  // Tells which parts still lack the next rank, and the price of the step.
  const RankUp next = NextRankOf(owned->vehicle, int(owned->rank), Garage::PartsOf(player, owned->vehicle));
  if (request.OneKey)
    player.Need(FunctionType::OneKeyRank);
  else if (!next.parts.empty())
    throw Refused(eGarage_PartsFirst);
  player.Pay(next.price);
  // The last digit of a part's id is its place in the vehicle: 1100243 is part 3.
  for (const std::uint32_t part : next.parts) Garage::SetPart(player, owned->vehicle, int(part % 10), owned->rank + 1);
  Garage::SetRank(player, owned->vehicle, owned->rank + 1);
  Did(player, PROTO_TASKCOND::ETaskCondType_VehicleRankUp, 1, owned->vehicle);
}

// Sends two messages: the garage's screen waits for the update, all others for the new vehicle.
void GiveNew(const Player& player, std::uint32_t vehicle) {
  Garage::Add(player, vehicle);
  // Stores the rank that the vehicle already has, only for the sake of the second message. Find is
  // dereferenced, so Add has to come first.
  Garage::SetRank(player, vehicle, Garage::Find(player, vehicle)->rank);
}

void Research(Player& player, const TCM_VEHICLE_UNLOCK& request) {
  NeedResearch(player, NeedRow<StdVehicle>(request.VehicleStdID));
  if (Garage::Find(player, request.VehicleStdID)) throw Refused(eGarage_HasIt);
  // Rank 0 stands for a vehicle not yet owned. Its parts must have been raised through RaisePart
  // before.
  const RankUp next = NextRankOf(request.VehicleStdID, 0, Garage::PartsOf(player, request.VehicleStdID));
  if (!next.parts.empty()) throw Refused(eGarage_PartsFirst);
  player.Pay(next.price);
  GiveNew(player, request.VehicleStdID);
}

std::vector<std::uint32_t> VehiclesForGold() {
  std::vector<std::uint32_t> sold;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (WayOf(row) == VehicleWay::ForGold) sold.push_back(std::uint32_t(row.id));
  // DiscountOf picks by position, so the order must be the same at each call.
  std::ranges::sort(sold);
  return sold;
}

// Each week another one of the vehicles for gold is cheaper.
std::uint32_t DiscountOf(std::int64_t week, std::uint32_t vehicle) {
  constexpr std::uint32_t kCheaper = 8000;  // ten-thousandths of its price
  const auto sold = VehiclesForGold();
  // The week number runs through the list in a circle: with 5 vehicles, week 12 picks index 2, the
  // third. The check for an empty list prevents a division by zero.
  return !sold.empty() && sold[std::size_t(week) % sold.size()] == vehicle ? kCheaper : 0;
}

// Who has agreed to last week's price just before midnight, pays that: the request was on its way.
std::uint32_t DiscountToPay(const Lobby& lobby, std::uint32_t vehicle) {
  constexpr std::int64_t kOnItsWay = 10;  // s
  const std::int64_t week = lobby.Week();
  const bool begins = Clock::UnixTime() < Scores::WeekBegins(week) + kOnItsWay;
  // In the first 10 seconds of a week two vehicles can be cheaper, last week's and the new one.
  // Later only the new one is.
  const std::uint32_t last = begins ? DiscountOf(week - 1, vehicle) : 0;
  return last ? last : DiscountOf(week, vehicle);
}

void Buy(Player& player, const TCM_VEHICLE_BUY& request) {
  const StdVehicle& row = NeedRow<StdVehicle>(request.VehicleStdID);
  if (WayOf(row) != VehicleWay::ForGold) throw Refused(eRoom_NotForSale);
  if (Garage::Find(player, request.VehicleStdID)) throw Refused(eGarage_HasIt);
  player.Need(FunctionType::BuyVehicleByGold);
  // The discount is worked out again here and not taken from the request.
  player.Pay(GoldPriceOf(row, DiscountToPay(player.lobby, request.VehicleStdID)));
  GiveNew(player, request.VehicleStdID);
}

// Shows the discount of the current week, without the few seconds of grace that Buy allows.
void SendDiscount(const Player& player, std::uint32_t vehicle) {
  player.Send(
      TSM_VEHICLE_DISCOUNT{.VehicleID = vehicle, .Discount = DiscountOf(player.lobby.Week(), vehicle), .weekly = true});
}

}  // namespace

// Players upgrade their vehicles, research new ones, or buy them for gold.
void UpgradeFeature(Lobby& lobby) {
  lobby.On(RaisePart);
  lobby.On(RaiseVehicle);
  lobby.On(Research);
  lobby.On(Buy);
  lobby.On([](Player& player, const TCM_VEHICLE_DISCOUNT& request) {
    SendDiscount(player, std::uint32_t(NeedRow<StdVehicle>(request.VehicleStdID).id));
  });
  lobby.OnNewDay([](Player& player) {  // for pages that are open when the week ends
    for (const std::uint32_t vehicle : VehiclesForGold()) SendDiscount(player, vehicle);
  });
}
