/*
 * Decides which membership packages are shown and who may have them. ReceiversOf reduces a row to
 * its package and kind, IsListed uses that to keep one row where several address the same members,
 * and IsFor accepts only listed rows before it looks at the member's state.
 */
#include "rules/economy/BlueVip.h"

#include "tables/store.h"

#include <algorithm>
#include <utility>

Items BlueVip::ItemsOf(const StdBlueDiamond& row) { return ReadPairs(row, "id{}", "Num{}", PairRule::SkipEmptyPairs); }

// Whom a package is for. Only daily ones tell kinds of members apart.
static std::pair<BlueVip::Package, BlueVip::Kind> ReceiversOf(const StdBlueDiamond& row) {
  const auto package = BlueVip::Package(row.Package);
  // Other packages get kind 0, whatever their column says, so their rows compare as equal.
  return {package, package == BlueVip::Package::EveryDay ? BlueVip::Kind(row.BlueDiamondtypid) : BlueVip::Kind()};
}

bool BlueVip::IsListed(const StdBlueDiamond& row) {
  const auto [package, kind] = ReceiversOf(row);
  if (package == Package::GrowUp || kind == Kind::Normal) return true;
  if (package != Package::GreenHand && kind != Kind::Year && kind != Kind::Luxury) return false;
  // The lowest `indexid` wins, regardless of the order in the table.
  return std::ranges::none_of(GetMetaDataMap<StdBlueDiamond>(), [&row](const StdBlueDiamond& other) {
    return other.indexid < row.indexid && ReceiversOf(other) == ReceiversOf(row);
  });
}

bool BlueVip::IsTaken(const State& state, const StdBlueDiamond& row) {
  return std::ranges::count(state.record, std::uint32_t(row.indexid)) > 0;
}

bool BlueVip::IsFor(const State& state, const StdBlueDiamond& row, std::uint32_t rank) {
  if (!state.is_blue_vip || !IsListed(row)) return false;
  if (Package(row.Package) == Package::GreenHand) return true;
  // Compares signed with unsigned safely: a negative `Lv` is below every rank.
  if (Package(row.Package) == Package::GrowUp) return std::cmp_greater_equal(rank, row.Lv);
  switch (Kind(row.BlueDiamondtypid)) {
    // The level must match exactly; a higher one doesn't include the packages below.
    case Kind::Normal: return std::cmp_equal(state.blue_vip_level, row.BlueDiamondlv);
    case Kind::Year: return state.is_blue_year_vip;
    case Kind::Luxury: return state.is_super_blue_vip;
  }
  return false;
}
