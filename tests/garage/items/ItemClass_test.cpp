/*
 * Checks that the vehicle class of an item is the class of the vehicle or weapon it turns into,
 * first for the items whose vehicle is in the tables, then for three weapons by number.
 */
#include "rules/economy/ItemClass.h"

#include "rules/economy/ItemKind.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

// Players see on each item for which vehicles it is, however they may get it.
TEST(ItemClass, IsThatOfTheVehicleOrWeaponInIt) {
  UseTables();
  int vehicles = 0;
  for (const StdItem& item : GetMetaDataMap<StdItem>()) {
    if (!TurnsInto(&item, PROTO_ITEMPACK::ItemType_Vehicle)) continue;
    const auto* vehicle = GetMetaData<StdVehicle>(item.item_to_param2);
    if (vehicle) {
      EXPECT_EQ(VehicleClassOf(item), int(vehicle->type)) << item.id;
    }
    vehicles += vehicle != nullptr;
  }
  // Without this count the loop could pass having compared nothing.
  EXPECT_GT(vehicles, 40);
  const auto of = [](int item) { return VehicleClassOf(*GetMetaData<StdItem>(item)); };
  EXPECT_EQ(of(5304), 1) << "autocannons fit tanks";
  EXPECT_EQ(of(5309), 2) << "rocket pods fit helicopters";
  EXPECT_EQ(of(5303), 0) << "machine guns fit all";
  EXPECT_EQ(WeaponKindOf(*GetMetaData<StdItem>(5303)), 3);
}
