#include "state/garage/properties/PropertyChanges.h"

#include "protocol/PROTO_VEHICLE.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr int kHp = 1, kGunDamage = 501, kMachineGunDamage = 701, kReload = 506;

const PropertyChange& Of(const std::vector<PropertyChange>& changes, int property) {
  const auto found = std::ranges::find(changes, property, [](const PropertyChange& one) { return one.row->Id; });
  EXPECT_EQ(std::ranges::count(changes, property, [](const PropertyChange& one) { return one.row->Id; }), 1)
      << property;
  return *found;
}

}  // namespace

TEST(PropertyChanges, PairsCurrentAndNextValues) {
  UseTables();
  const VehicleSetup now = FactorySetup(kKestrel);
  VehicleSetup next = now;
  next.All<PROTO_VEHICLE::stBasePart>()[0].Rank = 2;  // rank 1 of a part adds nothing, and has no properties
  for (PROTO_VEHICLE::stEquip& equip : next.All<PROTO_VEHICLE::stEquip>())
    if (equip.EquipStdID == 20001) equip.Level = 5;
  const auto changes = PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL);
  EXPECT_EQ(Of(changes, kHp).now, 9000);
  EXPECT_EQ(Of(changes, kHp).Gain().ValueUI(), "+270");
  EXPECT_TRUE(Of(changes, kGunDamage).Better());
  EXPECT_EQ(Of(changes, kMachineGunDamage).now, 19) << "two equal machine guns are listed once";
  EXPECT_FALSE(Of(changes, kReload).Better());
  // One of the two guns gets better: now both are listed.
  next.All<PROTO_VEHICLE::stEquip>()[1].Rank = 3;
  const auto apart = PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL);
  EXPECT_EQ(std::ranges::count(apart, 705, [](const PropertyChange& one) { return one.row->Id; }), 2);
}
