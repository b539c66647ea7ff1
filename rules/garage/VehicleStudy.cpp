/*
 * Looks up the nodes and skills of a vehicle's study by numbered keys. The tables say what can be
 * studied, the record how far the player has come; LevelOfNode joins the two, both for opening
 * nodes and for refunds.
 */
#include "rules/garage/VehicleStudy.h"

#include "rules/economy/ItemSums.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

std::vector<const StdVehicleStudyNode*> VehicleStudy::NodesOf(std::int64_t vehicle) {
  constexpr int kMostNodes = 7;
  std::vector<const StdVehicleStudyNode*> nodes;
  // A missing number is skipped and doesn't end the list.
  for (int i = 1; i <= kMostNodes; ++i)
    if (const auto* row = GetMetaData<StdVehicleStudyNode>(StudyNodeKey(vehicle, i))) nodes.push_back(row);
  return nodes;
}

std::vector<const StdVehicleStudySkill*> VehicleStudy::SkillsOf(std::int64_t vehicle, int most) {
  std::vector<const StdVehicleStudySkill*> skills;
  for (int i = 1; i <= most; ++i)
    if (const auto* row = GetMetaData<StdVehicleStudySkill>(StudySkillKey(vehicle, i));
        row && GetMetaData<StdScience>(row->Skill))
      skills.push_back(row);
  // Stable, so that skills which take the same points keep the order of their numbers.
  std::ranges::stable_sort(skills, {}, [](const StdVehicleStudySkill* row) { return row->UnlockThePoints; });
  return skills;
}

int VehicleStudy::LevelOfNode(const Record& study, std::int64_t node) {
  for (const PROTO_VEHICLE_STUDY::TNodeInfo& one : study.node_list)
    if (std::int64_t(one.std_id) == node) return int(one.level);
  // A node that the record doesn't mention hasn't been raised yet.
  return 0;
}

int VehicleStudy::MaxLevelOf(const StdVehicleStudyNode& node) {
  const auto* skill = GetMetaData<StdScience>(node.Skill);
  return skill ? int(skill->max_level) : 0;
}

bool VehicleStudy::IsOpen(const Record& study, const StdVehicleStudyNode& node) {
  // SkillType is the id of the node before, 0 for a first one. A node that has a level stays open;
  // otherwise the one before needs at least level 1, even if precondition is 0.
  return !node.SkillType || LevelOfNode(study, node.ID) > 0 ||
         LevelOfNode(study, node.SkillType) >= std::max(1, int(node.precondition));
}

bool VehicleStudy::HasBegun(const Record& study) {
  return std::ranges::any_of(study.node_list, [](const auto& node) { return node.level > 0; });
}

Items VehicleStudy::ReturnsOfStudy(const Record& study) {
  Items returns;
  // One recipe covers all that a node returns at its level; those of lower levels aren't added.
  for (const StdVehicleStudyNode* node : NodesOf(study.vehicle_std_id))
    if (const int level = LevelOfNode(study, node->ID))
      AddTo(returns, ReturnsOf(GetMetaData<StdBreak>(StudyNodeBreak(*node, level)), 1));
  return returns;
}
