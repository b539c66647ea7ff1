/*
 * Turns a vehicle's study record into battle shares: nodes improve properties by their level, and
 * enough points grant passive skills.
 */
#include "rules/garage/VehicleStudy.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_science.h"
#include "tables/store.h"

// Adds the results of the vehicle's study. They count as the vehicle's own attributes.
void StudyGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const VehicleStudy::Record& study : setup.All<VehicleStudy::Record>()) {
    // Records of other vehicles must not count here.
    if (study.vehicle_std_id != setup.vehicle) continue;
    for (const StdVehicleStudyNode* node : VehicleStudy::NodesOf(setup.vehicle))
      if (const auto* skill = GetMetaData<StdScience>(node->Skill))
        ImproveBySkill(shares, PropertySource::S_Vehicle, *skill, VehicleStudy::LevelOfNode(study, node->ID));
    // SkillsOf gets no limit here, so only numbers up to kShownSkills can be granted, not those up
    // to kMostSkills.
    for (const StdVehicleStudySkill* skill : VehicleStudy::SkillsOf(setup.vehicle))
      if (int(study.cur_process) >= skill->UnlockThePoints) shares.Grant(std::uint32_t(skill->Skill));
  }
}
