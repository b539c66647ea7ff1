/*
 * Works out what an advance part can hold, what its attributes are worth and what work on it
 * costs. The rank leads to a step row, which gives the number of places and the attribute library;
 * library and attribute number together lead to the kind, with its range of values for each
 * colour. Grow and FillNextValues share one calculation of the next value, so the preview agrees
 * with what a rank-up brings.
 */
#include "rules/garage/AdvanceParts.h"

#include "rules/economy/ItemSums.h"
#include "tables/enums.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <cmath>
#include <tuple>

namespace AdvanceParts {
namespace {

bool IsPartType(int type) {
  return type >= int(EVehicleEquipmentType::Equipment_ExtraPart1) &&
         type <= int(EVehicleEquipmentType::Equipment_ExtraPart4);
}
const StdFightAdvenceParts* StepOf(const StdEquip& row, int rank) {
  // Equipment 12 at rank 3 has row 123. The last digit is the rank, so keys are unique only for
  // ranks 0 to 9.
  return GetMetaData<StdFightAdvenceParts>(row.equip_id * 10 + rank);
}

// The value at the same relative position in the range of the next rank.
int ValueAfter(const Part& part, const PartAttribute& attribute) {
  const auto now = KindAt(part, int(attribute.AttributeNum)),
             next = KindAt(part, int(attribute.AttributeNum), int(part.Rank) + 1);
  // 0 means that no next value is known: Grow then keeps the old value.
  if (!now || !next) return 0;
  const auto [lowest, highest] = RangeOf(*now, int(attribute.Color));
  const auto [from, to] = RangeOf(*next, int(attribute.Color));
  // A value of 30 in a range from 20 to 40 is at 0.5, which gives 70 in a range from 50 to 90. A
  // range with a single value counts as its top, which also avoids dividing by zero; the clamp
  // below brings values from outside the range to its ends.
  const double place = highest > lowest ? double(attribute.AttributeValue - lowest) / (highest - lowest) : 1;
  return from + int(std::lround(std::clamp(place, 0.0, 1.0) * (to - from)));
}

}  // namespace

bool IsPart(const StdEquip& row) { return IsPartType(row.Type); }
bool IsPlace(const StdEquipSlot& slot) { return IsPartType(slot.equip_weapontype); }
bool Fits(const StdEquip& row, const StdEquipSlot& slot, int vehicleRank) {
  return IsPlace(slot) && row.Type == slot.equip_weapontype && slot.unlock_rank <= vehicleRank;
}

int PlacesAt(const StdEquip& row, int rank) {
  const auto* step = StepOf(row, rank);
  return step ? step->Unlockslot : 0;
}
int OpensAt(const StdEquip& row, int place) {
  // Places count from 0, hence the strict comparison: if ranks 1 to 3 have 2, 2 and 3 places,
  // place 2 opens at rank 3. A place that no rank opens gives 1.
  for (int rank = 1; rank <= row.rank_max; ++rank)
    if (PlacesAt(row, rank) > place) return rank;
  return 1;
}
int LibraryAt(const StdEquip& row, int rank) {
  const auto* step = StepOf(row, rank);
  return step ? step->AttributeLibrary : 0;
}

std::optional<AttributeKind> KindAt(const Part& part, int number, int rank) {
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  // Attribute 25 of library 4 has row 4025.
  const auto* attribute =
      row ? GetMetaData<StdFightAdvenceAttribute>(LibraryAt(*row, rank ? rank : int(part.Rank)) * 1000 + number)
          : nullptr;
  return attribute ? std::optional(KindOf(*attribute)) : std::nullopt;
}

std::vector<AttributeSuit> Suits(const StdEquip& row) {
  const auto* suits = GetMetaData<StdFightAdvenceActivation>(row.equip_id);
  if (!suits) return {};
  const auto both = SuitsOf(*suits);
  return {both.begin(), both.end()};
}
bool IsActive(const AttributeSuit& suit, const Part& part) {
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  std::vector<int> colours;
  for (const PartAttribute& attribute : part.BaseAttribute) colours.push_back(int(attribute.Color));
  // Takes the places of the highest rank, not of the present one, so the number given to the suit
  // stays the same while the part grows.
  return row && suit.IsActive(colours, PlacesAt(*row, row->rank_max));
}

bool SameAttributes(const Part& before, const Part& now) {
  const auto rolled = [](const PartAttribute& one) {
    return std::tuple(one.AttributeNum, one.AttributeValue, one.Color);
  };
  // Locks and AttributeNextValue are left out: changing them doesn't make earlier results invalid.
  // The order of the attributes counts.
  return before.Rank == now.Rank && std::ranges::equal(before.BaseAttribute, now.BaseAttribute, {}, rolled, rolled);
}

int LocksOf(const Part& part, Work work) {
  return int(
      std::ranges::count_if(part.BaseAttribute, [work](const PartAttribute& one) { return IsLocked(one, work); }));
}

std::optional<Items> PriceOfWork(const Part& part, Work work, int times) {
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  // Only a rank-up ends at the highest rank; other work has a price there too.
  if (!row || (work == Work::RankUp && int(part.Rank) >= row->rank_max)) return std::nullopt;
  const int locks = LocksOf(part, work);
  const std::int64_t expend = work == Work::RankUp    ? EquipRankUpCost(*row, int(part.Rank))
                              : work == Work::Remould ? AdvancePartRemouldCost(*row, locks)
                              : work == Work::Refine  ? AdvancePartRefineCost(*row, locks)
                                                      : AdvancePartProtectCost(*row, locks);
  // The row's ratios apply to a single piece of work before it is multiplied, so ten times cost
  // exactly ten single prices, whatever the rounding.
  const auto price = PriceOf(expend, int(row->expend_money_ratio), int(row->expend_stuff_ratio));
  return price ? Times(*price, times) : price;
}

void Grow(Part& part) {
  // Must come before the rank goes up, as ValueAfter compares the part's present rank with the one
  // after it. The highest rank isn't checked here: PriceOfWork refuses it.
  for (PartAttribute& attribute : part.BaseAttribute)
    if (const int next = ValueAfter(part, attribute)) attribute.AttributeValue = next;
  ++part.Rank;
}

void FillNextValues(Part& part) {
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  for (PartAttribute& attribute : part.BaseAttribute)
    attribute.AttributeNextValue = row && int(part.Rank) < row->rank_max ? ValueAfter(part, attribute) : 0;
}

}  // namespace AdvanceParts
