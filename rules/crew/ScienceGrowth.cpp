/*
 * Turns learned skills and research into shares of a vehicle's strength. Both lists pass through
 * the same lambda, which drops entries that don't suit the vehicle and then either grants a skill
 * or improves attributes, marked with their source.
 */
#include "protocol/PROTO_SCIENCE.h"
#include "rules/growth/Improvements.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

namespace {

// Some artillery skills are only for launchers, others only for howitzers.
bool ServesIn(std::int64_t skill, const StdVehicle& vehicle) {
  constexpr int kLauncher = 8, kHowitzer = 9;  // StdVehicle::Vehicletype
  constexpr std::int64_t kForLaunchers[] = {42001, 42003, 42005, 44001, 44005};
  constexpr std::int64_t kForHowitzers[] = {42002, 42004, 42006, 44002, 44006};
  // Each of the two kinds is refused only the other's list; a skill in neither list serves both,
  // and other vehicles pass with any skill.
  if (vehicle.Vehicletype == kLauncher) return std::ranges::find(kForHowitzers, skill) == std::end(kForHowitzers);
  return vehicle.Vehicletype != kHowitzer || std::ranges::find(kForLaunchers, skill) == std::end(kForLaunchers);
}

}  // namespace

// Adds the skills on the active page, and the research behind them.
void ScienceGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
  const auto add = [&](PropertySource from, std::uint32_t id, std::uint32_t level) {
    const auto* row = GetMetaData<StdScience>(id);
    // Without a row for the vehicle nothing can be checked, so nothing is added.
    if (!vehicle || !row || !ServesIn(row->id, *vehicle)) return;
    // Only passive properties become attributes here; the rest are granted as skills with their
    // level.
    if (ScienceValues::SkillType(row->skill_type) != ScienceValues::SkillType::PassiveProperty)
      return shares.Grant(id, level);
    ImproveBySkill(shares, from, *row, int(level));
  };
  for (const PROTO_SCIENCE::TSCIENCE& one : setup.All<PROTO_SCIENCE::TSCIENCE>())
    add(PropertySource::S_Skill, one.science_id, one.science_level);
  for (const PROTO_SCIENCE::TRESEARCH& one : setup.All<PROTO_SCIENCE::TRESEARCH>())
    add(PropertySource::S_ScienceTresearch, one.id, one.research_level);
}
