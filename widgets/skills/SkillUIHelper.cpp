/*
 * Turns a skill's row and a level into text for the screens, in two ways. Filled puts values into
 * the gaps of the description, and GetSkillProperty lists them as lines with a name, a value and
 * perhaps a gain. ExplainSkill joins both when a description leaves its values out. No state is
 * kept between calls, and the functions that take a pointer return empty text for null.
 */
#include "widgets/skills/SkillUIHelper.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "engine/ui/markup.h"
#include "resources/looks/Ink.h"
#include "rules/garage/VehicleAbilities.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <functional>
#include <string_view>

using namespace ScienceValues;

using GameUtil::Localized;

namespace {

constexpr std::string_view kGap = "⊙";
// Limits how many skillpropname columns GetSkillProperty reads.
constexpr int kMostLines = 8;

// The skill's description, with value(index) in each gap; `index` counts from 1.
std::string Filled(const StdScience* skill, const std::function<std::string(int index)>& value) {
  if (!skill) return {};
  const std::string text = L(skill->skill_description);
  std::string filled;
  std::size_t from = 0;
  for (int index = 1;; ++index) {
    // "A⊙B⊙C" becomes A, value(1), B, value(2), C. After the last gap `find` returns npos, and
    // npos - from is still long enough for substr to take the whole rest.
    const std::size_t gap = text.find(kGap, from);
    filled += text.substr(from, gap - from);
    if (gap == text.npos) return filled;
    filled += value(index);
    from = gap + kGap.size();
  }
}

bool IsProperty(const StdScience& skill) { return SkillType(skill.skill_type) == SkillType::PassiveProperty; }

// Descriptions of skills that improve attributes may leave out by how much.
bool LacksValues(const StdScience& skill) {
  return IsProperty(skill) && L(skill.skill_description).find(kGap) == std::string::npos;
}

// Skills of these tiers change an attribute of the vehicle, so they are shown in that attribute's format.
bool ReadsAsProperty(int tier) { return tier < 3 || tier == 4 || tier == 99; }

std::string TextOf(const PropShowProperty& value) { return value.AttrValueUI() + value.ShowUnit(); }

// Empty if the tier isn't shown as an attribute or propid1 has no row; callers then fall back to
// the rounded plain value.
std::optional<PropShowProperty> TriggerProperty(const StdScience& skill, int level, int line) {
  const auto* row = ReadsAsProperty(skill.skill_tier) ? GetMetaData<StdPropShow>(skill.propid1) : nullptr;
  return row ? std::optional(PropShowProperty(*row, GetTriggerValue(skill, level, line))) : std::nullopt;
}

std::string TriggerText(const StdScience& skill, int level, int line) {
  if (const auto property = TriggerProperty(skill, level, line)) return TextOf(*property);
  // also skills that work by themselves and have no tier, such as those of strategy
  const float value = GetTriggerValueRound(skill, level, line);
  // The unit follows only values above 0.
  return Localized(value) + (value > 0 ? LParsed(skill.unit) : "");
}

std::string WithSign(float value, const std::string& unit) { return (value > 0 ? "+" : "") + Localized(value) + unit; }

// The values of an ability that the player activates: its power and its cooldown.
std::vector<SkillUIHelper::SkillPropertyData> LinesOfAbility(const StdScience& skill, int level, int toLevel) {
  using namespace VehicleAbilities;
  std::vector<SkillUIHelper::SkillPropertyData> lines;
  const auto add = [&](const char* name, const char* unit, float now, float then) {
    lines.push_back({L(name), Localized(now) + (*unit ? L(unit) : "")});
    // Rounded to tenths, so a rise from 10 to 10.04 counts as none. With toLevel equal to level
    // the difference is 0 as well, which is how GetSkillProperty asks for lines without gains.
    const float gain = std::round((then - now) * 10) / 10;
    if (gain != 0) lines.back().gain = WithSign(gain, (*unit ? L(unit) : ""));
  };
  // Other actions get no line for power, just the cooldown.
  if (skill.actionid1 == Strikes || skill.actionid1 == Loads)
    add(skill.actionid1 == Strikes ? "ID_Ability_Harm" : "ID_Ability_MoreHarm",
        skill.actionid1 == Strikes ? "" : "ID_Ability_Percent", float(Power(skill, level)),
        float(Power(skill, toLevel)));
  // Divided by 1000 for display in seconds: a wait that falls from 12500 to 12000 shows a gain of
  // -0.5.
  add("ID_Skill_CD", "ID_Ability_Seconds", float(Wait(skill, level)) / 1000, float(Wait(skill, toLevel)) / 1000);
  return lines;
}

}  // namespace

std::string SkillUIHelper::GetSkillDes(const StdScience* skill, int level, std::optional<engine::Color> ink) {
  // The lambda may dereference skill, because Filled returns before calling it if skill is null.
  return Filled(skill, [&](int index) {
    const std::string value = Localized(GetTriggerValueRound(*skill, level, index)) + LParsed(skill->unit);
    return ink ? engine::InColor(value, *ink) : value;
  });
}

std::string SkillUIHelper::GetSkillDes(const StdScience* skill, int level, int maxLevel) {
  const auto range = [](const std::string& low, const std::string& high, const std::string& unit) {
    return Format("({0}-{1}){2}", UICommonUtil::Inked(low, "text"), UICommonUtil::Inked(high, "accent"), unit);
  };
  // Each gap gets a range such as "(5-20)%", from the value at `level` to the one at `maxLevel`,
  // with the unit once behind it.
  const std::string text = Filled(skill, [&](int index) {
    const auto value = [&](int at) { return Localized(GetTriggerValueRound(*skill, at, index)); };
    return range(value(level), value(maxLevel), LParsed(skill->unit));
  });
  if (!skill || !LacksValues(*skill)) return text;
  // Both lists come from the same propid columns, whatever the level, so if low has a first entry,
  // high has one too. Only that first attribute is added to the text.
  const auto low = PropertiesOf(*skill, level), high = PropertiesOf(*skill, maxLevel);
  if (low.empty()) return text;
  return text + " " + range(low.front().AttrValueUI(), high.front().AttrValueUI(), low.front().ShowUnit());
}

std::string SkillUIHelper::ExplainSkill(const StdScience* skill, int level, std::optional<engine::Color> ink) {
  std::string text = GetSkillDes(skill, level, ink);
  if (!skill || !LacksValues(*skill)) return text;
  // Each value goes on a line of its own; an empty description gets no line break before the
  // first.
  for (const SkillPropertyData& line : GetSkillProperty(*skill, level))
    text += (text.empty() ? "" : "\n") +
            Format(L("ID_NameAndValue"), line.Name, ink ? engine::InColor(line.Value, *ink) : line.Value);
  return text;
}

std::string SkillUIHelper::GetSkillGrowth(const StdScience* skill, int level, int toLevel, engine::Color ink) {
  return Filled(skill, [&](int index) {
    const auto value = [&](int at) {
      return Localized(GetTriggerValueRound(*skill, at, index)) + LParsed(skill->unit);
    };
    const std::string now = value(level), then = value(toLevel);
    // Compares the finished texts, so values that look alike after rounding show no arrow.
    // Otherwise it reads like "5% → 7%", with the second part in `ink`.
    return now == then ? now : Format("{0} → {1}", now, engine::InColor(then, ink));
  });
}

std::string SkillUIHelper::GetSkillStage(const StdScience& skill) {
  const bool active = SkillType(skill.skill_type) == SkillType::Initiative;
  return L(active ? "ID_SKill_Initiative" : "ID_SKill_Passive");
}

std::vector<PropShowProperty> SkillUIHelper::PropertiesOf(const StdScience& skill, int level) {
  std::vector<PropShowProperty> all;
  // Reads propid1, propid2 and so on up to the first 0. An id without a StdPropShow row is skipped
  // but doesn't end the search: with 5, 9, 0, 7 the 7 isn't reached. All attributes share the
  // skill's one value, each scaled by its own Conversion.
  for (int i = 1; const int id = skill.GetIntProperty("propid" + std::to_string(i)); ++i)
    if (const auto* row = GetMetaData<StdPropShow>(id))
      all.emplace_back(*row, GetPropertyValue(skill, level) * row->Conversion);
  return all;
}

std::vector<SkillUIHelper::SkillPropertyData> SkillUIHelper::GetSkillProperty(const StdScience& skill, int level,
                                                                              int toLevel) {
  std::vector<SkillPropertyData> lines;
  // A toLevel that isn't above level, or lies beyond max_level, gives lines without gains.
  const bool grows = toLevel > level && toLevel <= skill.max_level;
  // Other publishers name the values of their abilities.
  if (skill.cd_par1 && SkillType(skill.skill_type) == SkillType::Initiative && skill.skillpropname.empty())
    return LinesOfAbility(skill, level, grows ? toLevel : level);
  if (IsProperty(skill)) {
    for (const PropShowProperty& now : PropertiesOf(skill, level)) {
      const StdPropShow& row = now.Row();
      // A value of 0 is worth a line only if the next level is shown with it.
      if (now.PropValue() == 0 && !grows) continue;
      // Refers into lines, so it must not be used after the next emplace_back, which may move the
      // elements.
      SkillPropertyData& data = lines.emplace_back(SkillPropertyData{now.PropName(), TextOf(now)});
      if (!grows) continue;
      // The difference is wrapped as a property of the same row to get that attribute's format.
      // Values of 3 and 5 with a Conversion of 100 give 200.
      const PropShowProperty gain(row,
                                  (GetPropertyValue(skill, toLevel) - GetPropertyValue(skill, level)) * row.Conversion);
      data.gain = gain.AttrFormatValueUI();
      // A rise is good for most rows, but VehicleContrast other than 0 turns this round: there a
      // gain of -2 is the better one.
      data.better = (gain.PropValue() > 0) != (row.VehicleContrast != 0);
    }
    return lines;
  }
  for (int line = 1; line <= kMostLines; ++line) {
    const std::string name(
        skill.GetStringProperty(line == 1 ? "skillpropname" : "skillpropname" + std::to_string(line)));
    // The first line may go without a name if the skill has a base or growth value, and is then
    // called ID_Skill_Effect. Any later empty name ends the list, so columns behind a gap aren't
    // read.
    if (name.empty() && (line > 1 || (skill.basevalue == 0 && skill.growthvalue == 0))) break;
    const float now = GetTriggerValueRound(skill, level, line);
    const auto property = TriggerProperty(skill, level, line);
    // Tests the attribute's value where there is one, since that is what TriggerText writes, and
    // the rounded value otherwise.
    if ((property ? property->PropValue() : now) == 0 && !grows) continue;  // it would read "0"
    SkillPropertyData& data = lines.emplace_back(
        SkillPropertyData{L(name.empty() ? "ID_Skill_Effect" : name), TriggerText(skill, level, line)});
    // Rounded to hundredths: 1.5 to 1.75 gives "+0.25" and the unit. Unlike for abilities, a gain
    // of 0 is written too.
    if (grows)
      data.gain =
          WithSign(std::round((GetTriggerValueRound(skill, toLevel, line) - now) * 100) / 100, LParsed(skill.unit));
  }
  // Reached only by skills that haven't returned above as abilities or attributes. A TriggerCD of
  // 1500 is shown as 1.5.
  if (skill.TriggerCD > 0)  // for so long, no hits count after it has worked
    lines.push_back({L("ID_Skill_CD"), Format(L("ID_Seconds"), Localized(float(skill.TriggerCD) / 1000))});
  return lines;
}
