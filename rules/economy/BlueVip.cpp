#include "rules/economy/BlueVip.h"

#include <algorithm>
#include <utility>

Items BlueVip::ItemsOf(const StdBlueDiamond& row) { return ReadPairs(row, "id{}", "Num{}", PairRule::SkipEmptyPairs); }

bool BlueVip::IsListed(const StdBlueDiamond& row) {
  const auto package = Package(row.Package);
  if (package != Package::EveryDay) return package == Package::GreenHand || package == Package::GrowUp;
  const auto kind = Kind(row.BlueDiamondtypid);
  return kind == Kind::Normal || kind == Kind::Year || kind == Kind::Luxury;
}

bool BlueVip::IsTaken(const State& state, const StdBlueDiamond& row) {
  return std::ranges::count(state.record, std::uint32_t(row.indexid)) > 0;
}

bool BlueVip::IsFor(const State& state, const StdBlueDiamond& row, std::uint32_t rank) {
  if (!state.is_blue_vip) return false;
  switch (Package(row.Package)) {
    case Package::GreenHand: return true;
    case Package::GrowUp: return std::cmp_greater_equal(rank, row.Lv);
    case Package::EveryDay: break;
    default: return false;
  }
  switch (Kind(row.BlueDiamondtypid)) {
    case Kind::Normal: return std::cmp_equal(state.blue_vip_level, row.BlueDiamondlv);
    case Kind::Year: return state.is_blue_year_vip;
    case Kind::Luxury: return state.is_super_blue_vip;
    default: return false;
  }
}
