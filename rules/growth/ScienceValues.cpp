/*
 * Values a skill along a straight line: its base at level 1, plus one growth for each further
 * level.
 */
#include "rules/growth/ScienceValues.h"

#include "tables/rows_science.h"

#include <cmath>
#include <string>

namespace {

float TwoDecimals(float value) { return float(std::nearbyint(double(value) * 100) / 100); }

}  // namespace

float ScienceValues::GetPropertyValue(const StdScience& skill, int level) {
  return level < 1 ? 0 : TwoDecimals(skill.propid1_par1 + float(level - 1) * skill.propid1_par2);
}

float ScienceValues::GetTriggerValue(const StdScience& skill, int level, int index) {
  if (level < 1) return 0;
  // The columns of the first value have no number: index 2 reads basevalue2 and growthvalue2,
  // index 1 or lower plain basevalue and growthvalue.
  const std::string number = index < 2 ? "" : std::to_string(index);
  return skill.GetFloatProperty("basevalue" + number) +
         float(level - 1) * skill.GetFloatProperty("growthvalue" + number);
}

float ScienceValues::GetTriggerValueRound(const StdScience& skill, int level, int index) {
  return TwoDecimals(GetTriggerValue(skill, level, index));
}
