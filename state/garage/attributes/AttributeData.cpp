/*
 * Turns attributes into the texts and icon paths that screens show. The type of an attribute leads
 * to a row of either StdScience or StdPropShow, and if there is none, names, icons and values are
 * empty. Skills that only improve a property are special: Improvement calculates what they add at
 * their level, and Value and Range show this instead of the level.
 */
#include "state/garage/attributes/AttributeData.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"

namespace {

constexpr int kShare = 1;  // EPropAddType

const StdScience* SkillOf(const Attribute& attribute) {
  return attribute.type == AttributeType::Skill ? GetMetaData<StdScience>(attribute.what) : nullptr;
}
const StdPropShow* PropertyOf(const Attribute& attribute) {
  return attribute.type == AttributeType::Property ? GetMetaData<StdPropShow>(attribute.what) : nullptr;
}
// Percentages are small here, so they keep both decimals.
std::string Number(const StdPropShow& row, const Attribute& attribute) {
  // Shares are in hundredths of a percent: 45 becomes 0.45. Other values are scaled by the row's
  // Conversion instead.
  if (attribute.way == kShare) return GameUtil::Localized(float(attribute.value) / 100);
  return PropShowProperty(row, float(attribute.value) * row.Conversion).AttrValueUI();
}
std::string Unit(const StdPropShow& row, int way) {
  // A format of 1 gives a percent sign to values that aren't shares, too. Number still scales
  // those by Conversion.
  return way == kShare || row.AttrFormat == 1 ? "%" : LParsed(row.Display);
}

}  // namespace

std::string AttributeText::Name(const Attribute& attribute) {
  if (const auto* skill = SkillOf(attribute)) return L(skill->name);
  const auto* property = PropertyOf(attribute);
  return property ? LParsed(property->MiniName) : std::string();
}

std::string AttributeText::Icon(const Attribute& attribute) {
  if (const auto* skill = SkillOf(attribute))
    return UICommonUtil::GetScienceIcon(skill->apply_warshiptype,
                                        skill->icon.empty() ? skill->icon_button : skill->icon);
  const auto* property = PropertyOf(attribute);
  return property ? std::string(GamePathHelper::GetBufferIcon(property->AttrIcon)) : std::string();
}

std::optional<PropShowProperty> AttributeText::Improvement(const Attribute& attribute) {
  const auto* skill = SkillOf(attribute);
  // For other skills, and if the property has no row, the result is empty and callers fall back to
  // the level.
  const bool improves = skill && skill->skill_type == int(ScienceValues::SkillType::PassiveProperty);
  const auto* row = improves ? GetMetaData<StdPropShow>(skill->propid1) : nullptr;
  if (!row) return std::nullopt;
  // The attribute's value is the skill's level here, from which the property's value is
  // calculated.
  return PropShowProperty(*row, ScienceValues::GetPropertyValue(*skill, int(attribute.value)) * row->Conversion);
}

std::string AttributeText::Value(const Attribute& attribute) {
  // Has to come before the check for skills, which would also match these and show their level.
  if (const auto added = Improvement(attribute)) return added->ValueUI() + added->ShowUnit();
  if (SkillOf(attribute)) return Format(L("ID_X_Level"), int(attribute.value));
  const auto* property = PropertyOf(attribute);
  if (!property) return {};
  // Negative values bring their own minus, and 0 gets no sign.
  return (attribute.value > 0 ? "+" : "") + Number(*property, attribute) + Unit(*property, attribute.way);
}

std::string AttributeText::Levels(const AttributeKind& skill) {
  if (!skill.highest) return {};  // unknown
  // A single possible level is written once: 3 and 3 give "3", not "3–3".
  return Format(L("ID_X_Level"), skill.lowest == skill.highest ? Format("{0}", skill.lowest)
                                                               : Format("{0}–{1}", skill.lowest, skill.highest));
}

std::string AttributeText::Range(const AttributeKind& kind) {
  if (!kind.lowest && !kind.highest) return {};  // unknown
  // Both ends are calculated as if they were rolled levels. The unit follows only once, after the
  // higher value.
  const auto lowest = Improvement(kind.Of(kind.lowest)), highest = Improvement(kind.Of(kind.highest));
  if (lowest && highest)
    return Format("{0}–{1}{2}", lowest->AttrValueUI(), highest->AttrValueUI(), highest->ShowUnit());
  if (kind.type == AttributeType::Skill) return Levels(kind);
  // Any value would do here, since only the type and `what` select the row.
  const auto* property = PropertyOf(kind.Of(0));
  if (!property) return {};
  return Format("{0}–{1}{2}", Number(*property, kind.Of(kind.lowest)), Number(*property, kind.Of(kind.highest)),
                Unit(*property, kind.way));
}
