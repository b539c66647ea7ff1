#include "widgets/vehicles/VehicleSigns.h"

#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

TEST(VehicleSigns, ColourTheClassByHowPlayersGetTheVehicle) {
  UiRig ui;
  const TestTables tables({{&StdVehicle::kClass, "id type have_type\n1 1 2\n2 1 3\n3 8 6\n4 3 0\n"}});
  const VehicleSigns signs(ui.Make("VehicleSigns"));
  const auto sign = [&](std::uint32_t vehicle) {
    signs.Show(vehicle);
    return ui.Find("ClassSign")->Get<engine::Sprite>()->sprite;
  };
  EXPECT_EQ(sign(1), "tp_zaiju_tanke") << "researched";
  EXPECT_EQ(sign(2), "tp_zaiju_tanke2") << "for gold";
  EXPECT_EQ(sign(3), "tp_zaiju_daodanche5") << "lent";
  EXPECT_EQ(sign(4), "tp_zaiju_zhaungjia") << "the computer's";
}
