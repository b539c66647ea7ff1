#pragma once

#include "rules/garage/EquipSkills.h"
#include "rules/growth/RolledAttributes.h"
#include "ui/LooseCell.h"

// A skill slot of a weapon: an `EquipSkillItem` in the layout. While it is held, it explains its skill.
class EquipSkillItem : public LooseCell<EquipSkills::Place> {
public:
  using LooseCell<EquipSkills::Place>::LooseCell;
  TFunctionCallback<const EquipSkills::Place&> OnSelect;

  void LoadUI() override;
  void Init(const EquipSkills::Place& place, const PROTO_VEHICLE::stEquip& equip);

private:
  Attribute mSkill;
};

namespace EquipSkillText {

std::string Name(const EquipSkills::Skill& skill);  // "Spoils, level 3"
std::string Icon(std::uint32_t skill);              // the icon's path
void ShowHelp();                                    // how weapons get skills

}  // namespace EquipSkillText
