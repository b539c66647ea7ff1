/*
 * Checks the two sources of a weapon's values: the tables, through TableWeaponValues, and the
 * server's list of properties, through UpdateServerProps. The first test sends table values
 * through such a list and expects them back, the other two check single conversions with fixed
 * numbers.
 */
#include "rules/battle/WeaponValues.h"

#include "rules/garage/EquipRules.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

using enum EVehicleEquipmentType;

// The client gets the same values from the server's list as the server from the tables.
TEST(WeaponValues, TheServersListHasAllValuesOfAWeapon) {
  UseTables();
  for (const StdEquipSlot& slot : GetMetaDataMap<StdEquipSlot>()) {
    const auto* equip = GetMetaData<StdEquip>(slot.init_weapon_id);
    if (!equip) continue;
    const auto type = EVehicleEquipmentType(slot.equip_weapontype);
    // Armour and equipment that serves all weapons have no values for firing, so there is nothing
    // to compare.
    const bool fires = !ServesAllWeapons(*equip) && (type < Equipment_ArmorFront || type > Equipment_ArmorBack);
    if (!fires || type == Equipment_Mine) continue;  // mines aren't aimed
    const WeaponValues gun = TableWeaponValues(*equip, slot, GetMetaData<StdVehicle>(slot.vehicle_id));
    WeaponValues received;
    received.UpdateServerProps(type, WeaponServerProps(type, gun));
    // Pointers to members let one loop compare all the fractional values. The tolerance is there
    // because the list holds whole numbers, such as 80500 for 80.5. The bullet count is a whole
    // number and must match exactly.
    for (const auto value :
         {&WeaponValues::BulletSpeed, &WeaponValues::FireDistanceMax, &WeaponValues::WeaponFireRotateSpeed,
          &WeaponValues::FireYawAngleMin, &WeaponValues::FireYawAngleMax, &WeaponValues::CollimationScaleMin,
          &WeaponValues::CollimationFireScaleMax, &WeaponValues::CachedTotolReloadCD})
      EXPECT_NEAR(received.*value, gun.*value, 0.001f) << slot.id;
    EXPECT_EQ(received.BulletCount, gun.BulletCount);
  }
}

TEST(WeaponValues, TablesMayGiveThemInTheirOwnColumns) {
  StdEquip gun;
  gun.equip_speed = 80;
  gun.attack_max_radius = 300;
  StdEquipSlot slot;
  slot.bullet_count = 6;
  // Times in the tables are in milliseconds: 500 becomes 0.5 s and 9000 becomes 9 s. No vehicle is
  // needed for these values.
  slot.cd = 500;
  slot.clip_reload_time = 9000;
  const WeaponValues values = TableWeaponValues(gun, slot, nullptr);
  EXPECT_EQ(values.BulletSpeed, 80);
  EXPECT_EQ(values.FireDistanceMax, 300);
  EXPECT_EQ(values.BulletCount, 6);
  EXPECT_EQ(values.CachedPreFireCD, 0.5f);
  EXPECT_EQ(values.CachedTotolReloadCD, 9);
}

// Properties come in thousandths, and upgrades are subtracted from times: 2000 - 500 gives a lock
// time of 1.5 s, and 14000 - 3000 a reload time of 11 s. The angle of 60000 becomes the lower
// limit -60.
TEST(WeaponValues, MissilesGetFasterByTheirUpgrades) {
  WeaponValues missile{.BulletMaxSpeed = 60};
  std::vector<PROTO_ARENA_LOGIC::TProp> props;
  for (const auto& [id, value] : {std::pair(802u, 80500),
                                  {807u, 2000},
                                  {871u, 500},
                                  {806u, 14000},
                                  {870u, 3000},
                                  {830u, 60000},
                                  {502u, 1},
                                  {804u, 0}})
    props.push_back({.prop_id = id, .prop_value = value});
  missile.BulletCount = 3;
  missile.UpdateServerProps(Equipment_Missile, props);
  EXPECT_FLOAT_EQ(missile.BulletSpeed, 80.5f);
  // The maximum of 60 rises with the speed, so it never ends up below it.
  EXPECT_FLOAT_EQ(missile.BulletMaxSpeed, 80.5f);
  EXPECT_FLOAT_EQ(missile.TargetLockTime, 1.5f);
  EXPECT_FLOAT_EQ(missile.CachedTotolReloadCD, 11);
  EXPECT_FLOAT_EQ(missile.FireAngleMin, -60);
  EXPECT_EQ(missile.BulletCount, 3);  // 0 means the default
}
