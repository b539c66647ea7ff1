#pragma once

#include "protocol/PROTO_VEHICLE_STUDY.h"
#include "rules/economy/Prices.h"
#include "tables/rows_vehicle.h"

#include <cstdint>
#include <vector>

// The study of a remoulded vehicle: a small tree of improvements. Their levels are its points, and points unlock
// passive abilities.
namespace VehicleStudy {

using Record = PROTO_VEHICLE_STUDY::TVehicleStudy;

std::vector<const StdVehicleStudyNode*> NodesOf(std::int64_t vehicle);  // none: it can't be studied

constexpr int kShownSkills = 7, kMostSkills = 10;  // the garage also lists those for which the study has no place
// By the points that they take.
std::vector<const StdVehicleStudySkill*> SkillsOf(std::int64_t vehicle, int most = kShownSkills);

int LevelOfNode(const Record& study, std::int64_t node);
int MaxLevelOf(const StdVehicleStudyNode& node);
bool IsOpen(const Record& study, const StdVehicleStudyNode& node);  // the one before has come far enough
bool HasBegun(const Record& study);                                 // otherwise there is nothing to reset
Items ReturnsOfStudy(const Record& study);                          // what a reset refunds

}  // namespace VehicleStudy
