#pragma once

#include "protocol/PROTO_BLUEPRINT.h"
#include "rules/economy/Prices.h"
#include "tables/rows_vehicle.h"

#include <cstdint>
#include <span>
#include <vector>

// Blueprints improve all vehicles of a kind (EVehicleType), each by a little. What they are worth together opens the
// kind's skill.
namespace BluePrints {

using Print = PROTO_BLUEPRINT::TBluePrint;
using ClassSkill = PROTO_BLUEPRINT::TSkill;

std::vector<const StdBluePrint*> BluePrintsOf(int vehicleType);
const StdBluePrintSkill* SkillOfClass(int vehicleType);  // null: it has none

int BluePrintMaxLevel(const StdBluePrint& print);
std::optional<Items> UpgradePrice(const StdBluePrint& print, int level);  // to the next one; 0: it isn't begun
std::uint32_t BluePrintValue(int vehicleType, std::span<const Print> prints);

int SkillMaxLevel(const StdBluePrintSkill& skill);
std::optional<Items> SkillPrice(const StdBluePrintSkill& skill, int level);

}  // namespace BluePrints
