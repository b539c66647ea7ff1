/*
 * Finds the item that grants a vehicle permanently, or 0 if there are only limited ones.
 */
#include "rules/garage/VehicleItem.h"

#include "tests/rig/TestTables.h"

TEST(VehicleItem, GivesTheVehicleForGood) {
  const TestTables tables({{&StdItem::kClass,
                            "id item_type item_to_param1 item_to_param2 item_to_param3 item_to_param4\n"
                            "11 3 2 7 86400 0\n"
                            "12 3 2 7 1 5\n"
                            "13 3 2 7 0 0\n"
                            "21 3 2 8 1 5\n"
                            "22 3 2 8 1 0\n"
                            "31 3 2 9 3600 0\n"}});
  // Item 13 has zeros in both last columns; 22 shows that a 1 in the third is permanent too.
  EXPECT_EQ(VehicleItem(7), 13u);
  EXPECT_EQ(VehicleItem(8), 22u);
  EXPECT_EQ(VehicleItem(9), 0u);
}
