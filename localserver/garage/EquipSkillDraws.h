#pragma once

#include "localserver/lobby/Player.h"
#include "rules/garage/EquipSkills.h"

namespace localserver::EquipSkillDraws {

// Draws a skill for this place that the weapon doesn't have yet. Refuses if there is none left.
void Draw(const Player& player, PROTO_VEHICLE::stEquip& equip, const EquipSkills::Place& place,
          std::uint32_t level = 1);

}  // namespace localserver::EquipSkillDraws
