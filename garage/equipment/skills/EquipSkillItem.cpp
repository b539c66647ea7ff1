/*
 * Shows one skill slot of a weapon as a cell, and supplies the name, icon and help text of weapon
 * skills to other screens. Init stores the place and the skill, and the click and press callbacks
 * read them later, so they act on what the cell shows at that moment.
 */
#include "garage/equipment/skills/EquipSkillItem.h"

#include "base/Format.h"
#include "state/garage/attributes/AttributeData.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/attributes/AttributeItem.h"

void EquipSkillItem::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSelect(mTData); }});
  AddWidgetPressCallback(
      RootObj, {*this, [this](const Ref<engine::Node>&, bool held) { ExplainSkillOf(mSkill, RootObj, held); }});
}

void EquipSkillItem::Init(const EquipSkills::Place& place, const PROTO_VEHICLE::stEquip& equip) {
  mTData = place;
  const EquipSkills::Skill* skill = EquipSkills::SkillIn(equip, place.number);
  UpdateActive("icon", skill != nullptr);
  UpdateActive("LevLabel", skill != nullptr);
  // An empty slot shows a lock while it is closed and a plus sign once it is open. A slot with a
  // skill shows neither.
  UpdateActive("LockSprite", !skill && !place.IsOpen(equip));
  UpdateActive("AddSprite", !skill && place.IsOpen(equip));
  // Cleared before the early return. Otherwise a cell that is filled again with an empty slot
  // would explain its former skill.
  mSkill = {};
  if (!skill) return;
  mSkill = {.type = AttributeType::Skill, .what = skill->EquipSkillStdID, .value = double(skill->EquipSkillLevel)};
  UpdateTexture("icon", EquipSkillText::Icon(skill->EquipSkillStdID));
  UpdateLabel("LevLabel", Format(L("ID_Lv"), skill->EquipSkillLevel));
}

std::string EquipSkillText::Name(const EquipSkills::Skill& skill) {
  const auto* row = GetMetaData<StdScience>(skill.EquipSkillStdID);
  return row ? Format(L("ID_EquipSkillNameLevel"), L(row->name), skill.EquipSkillLevel) : std::string();
}

std::string EquipSkillText::Icon(std::uint32_t skill) {
  return AttributeText::Icon({.type = AttributeType::Skill, .what = skill});
}

void EquipSkillText::ShowHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_EquipSkill"), .Rule = L("ID_StdEquipSkillhelp")});
}
