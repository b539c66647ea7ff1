/*
 * Decides which paints fit a vehicle, when suits take effect and what paints cost or return. Suits
 * and paints refer to each other through numbered columns: SuitsWith leads from a paint to its
 * suits and PaintsOf from a suit to its paints, which PiecesWorn compares with what is worn.
 * PaintsOf, SuitsWith and BuyModesOf read such columns up to the first zero, so entries must be
 * filled without gaps.
 */
#include "rules/garage/PaintRules.h"

#include "base/Format.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/economy/ItemKind.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/constants.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

static bool HasSlot(const StdVehicle& vehicle, std::int64_t weapon) {
  return std::ranges::any_of(SlotsOf(vehicle.id),
                             [weapon](const StdEquipSlot* slot) { return slot->equip_weapontype == weapon; });
}

const StdPaint* PaintOf(const StdItem& item) {
  return TurnsInto(&item, PROTO_ITEMPACK::ItemType_Painting) ? GetMetaData<StdPaint>(item.item_to_param2) : nullptr;
}

bool PaintFits(const StdPaint& paint, const StdVehicle& vehicle) {
  // Above kPaintsOfParts the rest of the number is an equipment type, and the vehicle needs a slot
  // for it.
  if (paint.type > kPaintsOfParts && !HasSlot(vehicle, paint.type - kPaintsOfParts)) return false;
  // A vehicle type settles the matter, and the range below isn't looked at.
  if (paint.extra_vehicletype) return paint.extra_vehicletype == vehicle.type;
  if (!paint.FloorPaint && !paint.CeilPaint) return true;
  // Both ends belong to the range, and ids without a row are passed over.
  for (std::int64_t id = paint.FloorPaint; id <= paint.CeilPaint; ++id)
    if (const auto* one = GetMetaData<StdPaintExtra>(id); one && one->ExtraVehicle == vehicle.id) return true;
  return false;
}

std::vector<std::uint32_t> PaintsOf(const StdPaintingSuit& suit) {
  std::vector<std::uint32_t> all;
  for (int i = 1; const int skin = suit.GetIntProperty(Format("skin{0}", i)); ++i) all.push_back(std::uint32_t(skin));
  return all;
}

std::vector<std::uint32_t> SuitOf(const StdPaint& paint) {
  const auto* suit = GetMetaData<StdPaintingSuit>(paint.suit_id1);
  // Only the first suit counts here. A paint without one stands as a set of its own.
  return suit ? PaintsOf(*suit) : std::vector{std::uint32_t(paint.id)};
}

std::vector<PaintSuitLevel> LevelsOf(const StdPaintingSuit& suit) {
  std::vector<PaintSuitLevel> levels;
  for (int pieces = 2; pieces <= 7; ++pieces) {
    const PaintSuitLevel level{pieces, suit.GetIntProperty(Format("combat_fightpropid{0}", pieces)),
                               suit.GetIntProperty(Format("combat_fightconvertid{0}", pieces))};
    // A level needs both rows to have an effect. Levels add up in PaintGrowth: with four pieces,
    // those for 2, 3 and 4 all apply.
    if (level.props && level.convert) levels.push_back(level);
  }
  return levels;
}

int PiecesWorn(const StdPaintingSuit& suit, std::span<const std::uint32_t> worn) {
  // Counts the suit's paints rather than the worn ones, so a paint that is listed twice in worn is
  // still one piece.
  return int(
      std::ranges::count_if(PaintsOf(suit), [worn](std::uint32_t id) { return std::ranges::count(worn, id) > 0; }));
}

bool SuitTakesEffect(const StdPaintingSuit& suit, std::span<const std::uint32_t> worn) {
  const int pieces = PiecesWorn(suit, worn);
  // A suit that changes the model also takes effect when complete, whatever its TriggerCounting.
  // Otherwise the count decides: with TriggerCounting 3, three pieces of five are enough.
  const bool complete = suit.TriggerType == kSuitChangesModel && pieces == std::ssize(PaintsOf(suit));
  // Without the test for pieces, a suit that lists no paints would pass as complete with 0 of 0.
  return pieces > 0 && (complete || (suit.TriggerCounting > 0 && pieces >= suit.TriggerCounting));
}

std::vector<const StdPaintingSuit*> SuitsWith(const StdPaint& paint) {
  std::vector<const StdPaintingSuit*> suits;
  for (int i = 1; const int id = paint.GetIntProperty(Format("suit_id{0}", i)); ++i)
    if (const auto* suit = GetMetaData<StdPaintingSuit>(id)) suits.push_back(suit);
  return suits;
}

std::optional<Items> BreakReturns(const StdPaint& paint) {
  // Stricter than DuplicateReturns: a paint that can only be transformed is refunded as a
  // duplicate but can't be broken.
  return paint.CanBreak > 0 ? DuplicateReturns(paint) : std::nullopt;
}
std::optional<Items> DuplicateReturns(const StdPaint& paint) {
  const bool any = paint.CanBreak > 0 || paint.CanTransform > 0;
  return any ? ReturnsOf(GetMetaData<StdBreak>(paint.BreakID), 1) : std::nullopt;
}

ItemCount PaintLookPrice() {
  constexpr std::uint32_t kGold = 1;
  return {MoneyItem(kGold), Constant(OtherRow::PaintLookPrice)};
}
bool CanLookLike(const StdPaint& paint, const StdPaint& look) {
  constexpr int kMascot = 4;
  // The two must be different paints of the same type, from 1 to 4, which leaves out the paints of
  // parts.
  return paint.id != look.id && paint.type == look.type && paint.type >= 1 && paint.type <= kMascot;
}

std::vector<PROTO_PAINTING::TBuyMode> BuyModesOf(const StdPaint& paint) {
  const auto column = [&paint](std::string_view name, int i) {
    return std::uint32_t(paint.GetIntProperty(Format(name, i)));
  };
  std::vector<PROTO_PAINTING::TBuyMode> modes;
  // The currency marks the end of the list, so a price without one is never offered.
  for (int i = 1; const std::uint32_t currency = column("buymode_moneytype_{0}", i); ++i)
    modes.push_back({.currency_type = currency,
                     .price = column("money_num_{0}", i),
                     .discount = column("discount{0}", i),
                     .valid_time = column("validtime_{0}", i),
                     .need_vip = column("giveneedvip{0}", i),
                     .gave = column("give_{0}", i)});
  return modes;
}

// The first currency is enough to check, because BuyModesOf finds no modes when it is 0.
bool IsFree(const StdPaint& paint) { return !paint.buymode_moneytype_1 && !paint.get_resouce; }

ItemCount PaintPrice(const PROTO_PAINTING::TBuyMode& mode) {
  // The mode keeps price and discount apart as the table has them; they are combined only here.
  return {MoneyItem(mode.currency_type), GoodsPrice(mode.price, mode.discount)};
}
