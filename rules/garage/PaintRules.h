#pragma once

#include "protocol/PROTO_PAINTING.h"
#include "rules/economy/Prices.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

constexpr int kPaintsOfParts = 100;  // StdPaint.type: from there on, for the part of type - 100

struct StdItem;
struct StdPaint;
struct StdPaintingSuit;
struct StdVehicle;

const StdPaint* PaintOf(const StdItem& item);  // which the item turns into; null if it isn't one for a paint

// Whether this vehicle can wear it: some paints are made for one class or for single vehicles, and those for weapons
// need such a weapon.
bool PaintFits(const StdPaint& paint, const StdVehicle& vehicle);

std::vector<std::uint32_t> PaintsOf(const StdPaintingSuit& suit);
// All paints of the suit that this one belongs to: worn together, they give some vehicles another model. Else itself.
std::vector<std::uint32_t> SuitOf(const StdPaint& paint);

// The bonus for wearing this many pieces of a suit: rows of StdFightProp and StdFightConvert.
struct PaintSuitLevel {
  int pieces = 0;
  std::int64_t props = 0, convert = 0;
};
std::vector<PaintSuitLevel> LevelsOf(const StdPaintingSuit& suit);  // in their order
int PiecesWorn(const StdPaintingSuit& suit, std::span<const std::uint32_t> worn);

// Some suits bring more than bonuses (StdPaintingSuit::TriggerType), as soon as enough of their pieces are worn.
enum SuitEffect : std::int32_t { kSuitChangesModel = 1, kSuitHasSkill = 2 };
bool SuitTakesEffect(const StdPaintingSuit& suit, std::span<const std::uint32_t> worn);

std::vector<const StdPaintingSuit*> SuitsWith(const StdPaint& paint);

// What remains when it is broken down; empty if that isn't possible.
std::optional<Items> BreakReturns(const StdPaint& paint);
// What players get instead of a paint that they already own.
std::optional<Items> DuplicateReturns(const StdPaint& paint);

std::vector<PROTO_PAINTING::TBuyMode> BuyModesOf(const StdPaint& paint);  // the ways to buy it
bool IsFree(const StdPaint& paint);                          // all players have it: it is neither sold nor won
ItemCount PaintPrice(const PROTO_PAINTING::TBuyMode& mode);  // less its discount

// Giving a paint the look of another one. Themes keep their own.
ItemCount PaintLookPrice();
bool CanLookLike(const StdPaint& paint, const StdPaint& look);
