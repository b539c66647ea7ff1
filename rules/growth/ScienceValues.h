#pragma once

struct StdScience;

// What a skill is worth at a level. Its description, its effect on the server and the vehicle's own numbers all read it
// here. Below level 1 it is worth nothing.
namespace ScienceValues {

enum class SkillType { Initiative = 1, PassiveTrigger = 2, PassiveProperty = 3 };  // StdScience::skill_type

// What a PassiveProperty adds to each property that it names: two decimals, in the units of StdScience.
float GetPropertyValue(const StdScience& skill, int level);

// The numbers of all others, counted from 1: the value for the first, second … "⊙" of the description.
float GetTriggerValue(const StdScience& skill, int level, int index = 1);
float GetTriggerValueRound(const StdScience& skill, int level, int index = 1);  // two decimals

}  // namespace ScienceValues
