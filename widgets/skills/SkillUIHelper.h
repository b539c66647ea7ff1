#pragma once

#include "engine/math/types.h"
#include "state/garage/properties/PropShowProperty.h"

#include <optional>
#include <string>
#include <vector>

struct StdScience;

// What a skill does, in words and numbers. Skills are rows of StdScience: those of vehicles, crews, equipment,
// commanders, …
namespace SkillUIHelper {

// Its description at a level: each "⊙" becomes one of its values, in this colour.
std::string GetSkillDes(const StdScience* skill, int level, std::optional<engine::Color> ink = {});
// "takes (15-25)% off": with the values at both levels.
std::string GetSkillDes(const StdScience* skill, int level, int maxLevel);
// For explanations without a list of its values: also names those that the description leaves out.
std::string ExplainSkill(const StdScience* skill, int level, std::optional<engine::Color> ink = {});
// "Speed +0.44% → 0.46%": what changes at the other level is in this colour.
std::string GetSkillGrowth(const StdScience* skill, int level, int toLevel, engine::Color ink);

std::string GetSkillStage(const StdScience& skill);  // "(Active)" or "(Passive)"

// The attributes that a skill changes, of those that do nothing else. VehiclePropertyManager::MergeProperty adds them
// up.
std::vector<PropShowProperty> PropertiesOf(const StdScience& skill, int level);

// A line of its values. `gain` is what it has more at `toLevel`; empty without a higher level.
struct SkillPropertyData {
  std::string Name, Value;
  std::string gain{};
  bool better = true;
};
std::vector<SkillPropertyData> GetSkillProperty(const StdScience& skill, int level, int toLevel = 0);

}  // namespace SkillUIHelper
