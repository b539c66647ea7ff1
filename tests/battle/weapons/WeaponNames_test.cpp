#include "tables/enums.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <string>

// Skills and tasks count the hits of autocannons, machine guns or rockets. Players only know which of these they have
// from the weapon's name, and from what they see flying.
TEST(WeaponNames, SayWhatTheWeaponFires) {
  const UiRig ui;
  int guns = 0;
  for (const StdEquipSlot& slot : GetMetaDataMap<StdEquipSlot>()) {
    const auto* weapon = GetMetaData<StdEquip>(slot.init_weapon_id);
    const auto* skill = GetMetaData<StdSkill>(slot.fire_skill1);
    const auto* shell = skill ? GetMetaData<StdBullet>(skill->bullet_id) : nullptr;
    if (!weapon || !shell) continue;
    std::string name = L(weapon->name);
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    const auto says = [&name](const char* word) { return name.find(word) != name.npos; };
    const auto type = EVehicleEquipmentType(weapon->Type);
    SCOPED_TRACE(Format("{0} in slot {1}", name, slot.id));
    EXPECT_EQ(says("autocannon"), type == EVehicleEquipmentType::Equipment_CassetteCannon);
    EXPECT_EQ(says("machine gun"), type == EVehicleEquipmentType::Equipment_CassetteGun);
    EXPECT_EQ(says("rocket"), std::string(shell->bullet_res).ends_with("/rocket"));
    ++guns;
  }
  EXPECT_GT(guns, 50);
}
