/*
 * Works out what the player gets in place of something they already own. For an item, the answer
 * depends on what it turns into: a vehicle, a paint, a commander, or else a title. AsReceived
 * applies this to a list of rewards, and AnotherOneBrings puts a single result into words.
 */
#include "state/garage/items/SecondOne.h"

#include "base/Format.h"
#include "rules/economy/ItemSums.h"
#include "rules/garage/PaintRules.h"
#include "rules/garage/VehicleItem.h"
#include "rules/garage/VehicleWays.h"
#include "rules/social/TitleReturns.h"
#include "state/garage/items/ItemData.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

std::optional<ItemCount> InsteadOf(const AVehicle& vehicle) {
  const StdVehicle& row = *vehicle.VehicleData();
  if (!vehicle.IsOwn() || WayOf(row) == VehicleWay::Researched) return {};
  return ItemCount{row.VehicleTransformID, row.VehicleTransformNub};
}

std::optional<ItemCount> InsteadOf(std::uint32_t item) {
  using namespace PROTO_ITEMPACK;
  const auto* row = GetMetaData<StdItem>(item);
  if (!ItemData::ShowOwnTip(row)) return {};
  if (TurnsInto(row, ItemType_Vehicle)) {
    // An item that gives a vehicle for some time or some battles is a loan, and its returns don't
    // depend on the vehicle. Otherwise the vehicle's own rule above decides.
    const auto [seconds, battles] = TrialOf(*row);
    if (seconds || battles) return LoanReturns();
    const auto vehicle = VehicleDatas::Ins().Of(std::uint32_t(row->item_to_param2));
    return vehicle ? InsteadOf(*vehicle) : std::nullopt;
  }
  if (const StdPaint* paint = PaintOf(*row)) {
    // The result has room for one item, so only the first of the returns counts.
    const Items returns = DuplicateReturns(*paint).value_or(Items());
    return returns.empty() ? std::nullopt : std::optional(returns.front());
  }
  if (!TurnsInto(row, ItemType_Commander)) return TitleReturns();
  const auto* commander = GetMetaData<StdCommander>(row->item_to_param2);
  if (!commander) return {};
  return ItemCount{commander->commander_repeatitem_id, commander->commander_repeatitem_num};
}

std::string AnotherOneBrings(const std::optional<ItemCount>& instead) {
  const auto* row = instead ? GetMetaData<StdItem>(instead->id) : nullptr;
  return row ? Format(L("ID_RdVehicleGetTransformTips"), L(row->item_name), instead->count) : "";
}

Items AsReceived(Items rewards) {
  // The substitute's count is for one piece: 3 pieces that bring 50 each become 150. Several
  // rewards may turn into the same item, hence the summing afterwards.
  for (ItemCount& one : rewards)
    if (const auto instead = InsteadOf(std::uint32_t(one.id))) one = {instead->id, instead->count * one.count};
  return Summed(rewards);
}
