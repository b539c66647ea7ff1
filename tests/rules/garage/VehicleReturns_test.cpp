/*
 * Adds up what a vehicle and its parts give back when broken up or recycled, reduced by the
 * vehicle's share.
 */
#include "rules/garage/VehicleReturns.h"

#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"

// Other publishers list what comes back, for vehicles and for their parts.
TEST(VehicleReturns, TablesMayListThem) {
  const TestTables tables(
      {{&StdVehicle::kClass,
        "id rank_max break_vehicle_recipe recycle_vehicle_recipe beback_stuff_ratio\n7 5 3 4 5000\n"},
       {&StdFightparts::kClass, "id type base_part_break_logic_id base_part_recycle_logic_id\n71 2 3 4\n"},
       {&StdItem::kClass, "id\n5\n6\n"},
       {&StdBreak::kClass, "id itemid1_1 num1_1\n39901 5 10\n30200 6 4\n"},
       {&StdRecycle::kClass, "id itemid1_1 num1_1\n49901 5 20\n40200 5 8\n"}});
  VehicleSetup vehicle;
  vehicle.vehicle = 7;
  vehicle.rank = 2;
  vehicle.All<PROTO_VEHICLE::stBasePart>() = {{.PartStdID = 71, .Rank = 1}};
  // Half of 10 and half of 4, from the vehicle's and the part's row.
  EXPECT_EQ(VehicleReturns(vehicle, true), (Items{{5, 5}, {6, 2}}));
  // Both rows give item 5, so they merge: half of 20 + 8 is 14.
  EXPECT_EQ(VehicleReturns(vehicle, false), (Items{{5, 14}}));
}
