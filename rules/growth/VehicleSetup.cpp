/*
 * Turns a set-up into the numbers that a vehicle or one of its weapons fights with. The growth
 * functions write to one FightShares, which keeps own values, additions and ten-thousandths apart
 * until Settled joins them in a single list of amounts per slot. FightProps then only has to add
 * up one slot of that list. Factory set-ups, scores and the reading of property rows stand beside
 * this path.
 */
#include "rules/growth/VehicleSetup.h"

#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/FollowingProps.h"
#include "rules/growth/PropertyFactor.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

using PROTO_ARENA_LOGIC::TProp;

namespace {

constexpr int kParts = 4;

template <class Row> float ScoreOf(std::int64_t id, int rank) {
  const auto* row = GetMetaData<Row>(id);
  if (!row || rank > 5) return 0;
  // Ranks of 0 or less read the first column; those above 5 have already left with 0.
  return std::array{row->score_rank1, row->score_rank2, row->score_rank3, row->score_rank4,
                    row->score_rank5}[std::size_t(std::max(rank, 1) - 1)];
}

std::int32_t Rounded(const FightShare& share) { return std::int32_t(std::lround(share.value)); }

// Rounds each share before adding, as FightProps does, so that percentages are taken from the same
// whole numbers that battles use.
std::int64_t Sum(std::span<const FightShare> shares, std::uint32_t id, int slot) {
  std::int64_t sum = 0;
  for (const FightShare& share : shares)
    if (share.id == id && share.slot == slot) sum += Rounded(share);
  return sum;
}

}  // namespace

VehicleSetup FactorySetup(std::uint32_t vehicle, int rank) {
  VehicleSetup setup{};
  setup.vehicle = vehicle;
  setup.rank = rank;
  for (int part = 1; part <= kParts; ++part)
    if (const auto* row = GetMetaData<StdFightparts>(VehiclePart(vehicle, part)))
      setup.All<PROTO_VEHICLE::stBasePart>().push_back(
          {.PartStdID = std::uint32_t(row->id), .Rank = std::uint32_t(rank)});
  for (const StdEquipSlot* slot : SlotsOf(vehicle)) {
    // A slot also stays empty if its first weapon has no row in StdEquip.
    if (slot->unlock_rank > rank || !GetMetaData<StdEquip>(slot->init_weapon_id)) continue;
    PROTO_VEHICLE::stEquip& first = setup.All<PROTO_VEHICLE::stEquip>().emplace_back();
    first.EquipStdID = std::uint32_t(slot->init_weapon_id);
    first.Rank = std::uint32_t(slot->init_weapon_rank);
    first.Level = std::uint32_t(slot->init_weapon_level);
    first.EquipSlotStdID = std::uint32_t(slot->id);
  }
  return setup;
}

float VehicleScore(const VehicleSetup& setup) {
  float score = ScoreOf<StdVehiclePropScore>(setup.vehicle, setup.rank);
  for (const PROTO_VEHICLE::stBasePart& part : setup.All<PROTO_VEHICLE::stBasePart>())
    score += ScoreOf<StdPartsPropScore>(part.PartStdID, int(part.Rank));
  return float(std::nearbyint(double(score) * 10) / 10);
}

std::vector<TProp> FightRow(std::int64_t props, std::int64_t convert) {
  std::vector<TProp> all;
  for (const FightShare& one : ExactRow(props, convert)) all.push_back({.prop_id = one.id, .prop_value = Rounded(one)});
  return all;
}
std::vector<FightShare> ExactRow(std::int64_t props, std::int64_t convert) {
  const auto* row = GetMetaData<StdFightProp>(props);
  return row ? ExactRow(row->propList, convert) : std::vector<FightShare>();
}
std::vector<FightShare> ExactRow(std::span<const std::int32_t> props, std::int64_t convert) {
  std::vector<FightShare> all;
  const auto* factors = GetMetaData<StdFightConvert>(convert);
  if (!factors) return all;
  for (std::span<const std::int32_t> rest = props; rest.size() >= 4; rest = rest.subspan(4)) {
    // A group that came to 0 isn't in the list, so a later group of the same property can still
    // count.
    if (!rest[0] || std::ranges::count(all, std::uint32_t(rest[0]), &FightShare::id)) continue;  // the first counts
    // Basic counts once, and once more for each unit of percent, then added comes on top. With a
    // factor of 1, basic 100, percent 2 and added 50 give 50 + 100 * 3 = 350.
    const double value =
        double(PropertyFactor(rest[0], *factors)) * double(rest[3] + std::int64_t(rest[1]) * (rest[2] + 1));
    // Without an entry for 0, Owns stays false for this property, and VehicleGrowth can put its
    // fallback there.
    if (value != 0) all.push_back({.id = std::uint32_t(rest[0]), .value = value});
  }
  return all;
}

void FightShares::Add(PropertySource from, std::uint32_t id, double value, int slot) {
  if (value != 0) all_.push_back({from, slot, id, value});
}
void FightShares::AddShare(PropertySource from, std::uint32_t id, std::int32_t tenThousandths, int slot) {
  if (tenThousandths != 0) relative_.push_back({from, slot, id, double(tenThousandths)});
}

void FightShares::AddWord(PropertySource from, std::uint32_t word, double tenThousandths) {
  if (tenThousandths != 0) words_.push_back({from, 0, word, tenThousandths});
}

void FightShares::Grant(std::uint32_t science, std::uint32_t level) {
  if (science == 0 || level == 0) return;
  if (const auto same = std::ranges::find(skills_, science, &GrantedSkill::science); same != skills_.end())
    same->level = std::max(same->level, level);
  else
    skills_.push_back({science, level});
}

void FightShares::OwnRow(std::int64_t props, std::int64_t convert, int slot) {
  for (const FightShare& one : ExactRow(props, convert)) Own(one.id, one.value, slot);
}
void FightShares::Own(std::uint32_t id, double value, int slot) {
  if (value != 0) own_.push_back({PropertySource::S_Vehicle, slot, id, value});
}
bool FightShares::Owns(std::uint32_t id, int slot) const {
  return std::ranges::any_of(own_, [&](const FightShare& own) { return own.id == id && own.slot == slot; });
}

// To be called once, when all growths have written. The result's list already contains the own
// values, so settling it again would count them twice.
FightShares FightShares::Settled() const {
  FightShares settled;
  settled.skills_ = skills_;
  settled.words_ = words_;
  settled.own_ = settled.all_ = own_;
  // Calls `put` once for each slot that has this property.
  const auto places = [this](const FightShare& share, const auto& put) {
    std::vector<int> done;
    for (const FightShare& own : own_) {
      // A share with slot 0 goes to each slot that owns the property, one with another slot only
      // there. A slot can own a property through several entries, such as the vehicle's and a
      // part's, and `done` keeps it from getting the share twice.
      if (own.id != share.id || (share.slot && own.slot != share.slot) || std::ranges::count(done, own.slot)) continue;
      done.push_back(own.slot);
      put(own.slot);
    }
  };
  for (const FightShare& share : all_)
    places(share, [&](int slot) { settled.Add(share.from, share.id, share.value, slot); });
  // They are added up exactly, and only the sum is rounded: many small ones would come to nothing.
  struct Together {
    std::int64_t tenThousandths = 0, value = 0;
  };
  std::map<std::pair<std::uint32_t, int>, Together> sums;  // by property and slot
  // A copy, because the loop below appends to settled.all_. Percentages are thus taken from own
  // values and additions only, and never from each other.
  const std::vector<FightShare> whole = settled.all_;
  for (const FightShare& share : relative_)
    places(share, [&](int slot) {
      Together& sum = sums[{share.id, slot}];
      sum.tenThousandths += Rounded(share);
      // Each share gets what the rounded running total grows by. Three shares of 100 on a sum of
      // 40 make 0.4, 0.8 and 1.2, rounded 0, 1 and 1, so they add 0, 1 and 0: together 1, where
      // each rounded alone would give 0.
      const std::int64_t value = std::llround(double(Sum(whole, share.id, slot) * sum.tenThousandths) / 10000);
      settled.Add(share.from, share.id, double(value - std::exchange(sum.value, value)), slot);
    });
  return settled;
}

FightShares SharesOf(const VehicleSetup& setup) {
  FightShares shares;
  for (Growth* growth : AllGrowths()) growth(setup, shares);
  // Percentages need the complete sums, so they wait until the last growth has run.
  return shares.Settled();
}

// Expects settled shares: before that, All() lacks the own values and the percentages.
std::vector<TProp> FightProps(const FightShares& shares, int slot) {
  std::vector<TProp> props;
  for (const FightShare& share : shares.All()) {
    if (share.slot != slot) continue;
    if (const auto same = std::ranges::find(props, share.id, &TProp::prop_id); same != props.end())
      same->prop_value += Rounded(share);
    else
      props.push_back({.prop_id = share.id, .prop_value = Rounded(share)});
  }
  // Comes after the loop to get finished sums, and only for the vehicle itself, not for a weapon.
  if (slot == 0) AddFollowingProps(props);
  return props;
}
