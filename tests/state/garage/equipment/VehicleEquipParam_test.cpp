/*
 * Checks how weapons outside a vehicle are shown, and how EquipManager keeps one weapon per slot.
 * Both tests use small tables of their own and the shared EquipManager.
 */
#include "state/garage/equipment/VehicleEquipParam.h"

#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

using PROTO_VEHICLE::stEquip;

TEST(VehicleEquipParam, ShowsAWeaponThatNoVehicleCarries) {
  constexpr std::uint32_t kMortar = 9;
  // The mortar is for vehicles of type 7, but the only vehicle has type 1.
  const TestTables tables({{&StdEquip::kClass, "equip_id Type VehicleType1\n9 1 7\n"},
                           {&StdEquipSlot::kClass, "id vehicle_id equip_weapontype\n101 1 1\n"},
                           {&StdVehicle::kClass, "id type\n1 1\n"}});
  const UiRig ui;
  // Only the first has an EquipID, which marks a weapon of the player; the other is a shop's.
  const stEquip own{.EquipID = "own", .EquipStdID = kMortar, .Rank = 1, .Level = 1}, sold{.EquipStdID = kMortar};
  EquipManager::Ins().AddEquip(own);
  const VehicleEquipParam shown = VehicleEquipParam::OfSpare(own);
  ASSERT_TRUE(shown.Mounted());
  EXPECT_EQ(shown.Mounted()->EquipID, own.EquipID);
  EXPECT_FALSE(VehicleEquipParam::OfSpare(sold).vehicle) << "a shop doesn't claim that a vehicle carries it";
  EXPECT_TRUE(VehicleEquipParam::OfSpare(sold).Changes(sold, sold).empty());
}

// Servers delete a replaced weapon by adding the new one in its slot.
TEST(EquipManager, AWeaponThatIsAddedInASlotReplacesTheFormerOne) {
  const TestTables tables({{&StdEquip::kClass, "equip_id Type\n9 1\n"}});
  const UiRig ui;
  EquipManager& equips = EquipManager::Ins();
  // Spare weapons leave the slot at its default and must not replace each other.
  for (const char* id : {"spare", "other spare"}) equips.AddEquip({.EquipID = id, .EquipStdID = 9});
  for (const char* id : {"old", "new"}) equips.AddEquip({.EquipID = id, .EquipStdID = 9, .EquipSlotStdID = 101});
  EXPECT_FALSE(equips.GetEquip("old"));
  ASSERT_TRUE(equips.GetEquipDataByEquipSlotId(101));
  EXPECT_EQ(equips.GetEquipDataByEquipSlotId(101)->EquipID, "new");
  // Of four weapons, both spares and "new" are left.
  EXPECT_EQ(equips.mEquipList.size(), 3u);
}

}  // namespace
