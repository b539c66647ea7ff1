/*
 * Checks a vehicle's score against small tables, where the parts' scores count too and an unknown
 * rank or vehicle gives 0.
 */
#include "state/garage/vehicles/AVehicleHelper.h"

#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

TEST(AVehicleHelper, ScoresAVehicleWithItsPartsToOneDecimal) {
  const TestTables tables{{{&StdVehiclePropScore::kClass, "vehicleid score_rank1 score_rank2\n7 12 12.5\n"},
                           {&StdFightparts::kClass, "id\n71\n75\n"},
                           {&StdPartsPropScore::kClass, "partsid score_rank1 score_rank2\n71 0.25 0.25\n75 9 9\n"}}};
  // 12 + 0.25 is 12.25 and becomes 12.2, while 12.75 becomes 12.8: halves go to the even digit.
  // Part 75 adds nothing.
  EXPECT_EQ(AVehicleHelper::GetVehicleScore(7, 1), 12.2f);
  EXPECT_EQ(AVehicleHelper::GetVehicleScore(7, 2), 12.8f);
  EXPECT_EQ(AVehicleHelper::GetVehicleScore(7, 6), 0);
  EXPECT_EQ(AVehicleHelper::GetVehicleScore(8, 1), 0);
}
