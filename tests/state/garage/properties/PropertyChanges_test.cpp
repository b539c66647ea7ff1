/*
 * Compares two setups of a vehicle and looks at the entries that result, each with a value for now
 * and one for next. The first test improves parts and weapons of a factory setup. The other two
 * bring tiny tables of their own, so that the expected numbers can be worked out by hand; they
 * pass the same setup twice to read its current values.
 */
#include "state/garage/properties/PropertyChanges.h"

#include "protocol/PROTO_SCIENCE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr int kHp = 1, kGunDamage = 501, kMachineGunDamage = 701, kReload = 506;

// Expects exactly one entry for the property, so a duplicate fails the test as well. The result
// refers into the list; a temporary list lasts just until the end of the full expression that uses
// it.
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
  // Of would fail on purpose here, as it insists on one entry, so the entries are counted instead.
  const auto apart = PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL);
  EXPECT_EQ(std::ranges::count(apart, 705, [](const PropertyChange& one) { return one.row->Id; }), 2);
}

// Other publishers' vehicles have a fourth armour, and their charts show values of weapons.
TEST(PropertyChanges, ArmourAndChartsFollowTheTables) {
  const TestTables tables({
      {&StdVehicle::kClass, "id type rank_max fight_prop_id fight_convert_id\n7 1 5 70 3\n"},
      {&StdFightparts::kClass,
       "id vehicle_id type std_fight_prop_id std_fight_convert_id\n71 7 1 70 4\n72 7 2 70 5\n73 7 3 70 19\n"},
      {&StdEquipSlot::kClass, "id vehicle_id equip_weapontype unlock_rank init_weapon_id\n701 7 1 1 30\n"},
      {&StdEquip::kClass, "equip_id Type fightpropid fightconvertid\n30 1 80 501\n"},
      {&StdFightProp::kClass,
       "stdfightpropid props\n709901 3:1000\n700101 4:2000\n700201 5:3000\n700301 19:4000\n800000 501:1000\n"},
      {&StdFightConvert::kClass, "id props\n3 3:1\n4 4:1\n5 5:1\n19 19:1\n501 501:1\n"},
      {&StdPropShow::kClass,
       "Id ShowType Conversion Decimal\n3 2 0.01 1\n4 2 0.01 1\n5 2 0.01 1\n19 2 0.01 1\n209 1 0.01 1\n501 4 1 0\n"},
      {&StdPropRadar::kClass, "id radartype param_razi\n501 4 0.0005\n"},
  });
  const VehicleSetup setup = FactorySetup(7);
  // The average of all four armours: (1000 + 2000 + 3000 + 4000) / 4 = 2500, times the conversion
  // of 0.01.
  EXPECT_EQ(Of(PropertyChanges(setup, setup, PropertyShowInUI::SHOW_MAIN), 209).now, 25);
  // Radar type 4 is at index 3, and the gun's 1000 times 0.0005 makes 0.5.
  EXPECT_FLOAT_EQ(VehiclePropertyManager::GetRadarParam(setup)[3], 0.5f);
}

TEST(PropertyChanges, FactorsAndSkillsMayAddFractions) {
  const TestTables tables({
      {&StdVehicle::kClass, "id type rank_max fight_prop_id fight_convert_id\n7 1 5 70 6\n"},
      {&StdFightProp::kClass, "stdfightpropid props\n709901 6:455\n"},
      {&StdFightConvert::kClass, "id props\n6 6:0.1\n"},
      {&StdScience::kClass, "id skill_type propid1 propid1_par1\n11 3 6 0.3\n"},
      {&StdPropShow::kClass, "Id ShowType Conversion Decimal\n6 2 1 1\n"},
  });
  VehicleSetup setup = FactorySetup(7);
  setup.All<PROTO_SCIENCE::TSCIENCE>().push_back({.science_id = 11, .science_level = 1});
  // The factor turns 455 into 45.5 and the skill adds 0.3. Rounding to whole numbers on the way
  // would lose both fractions.
  EXPECT_FLOAT_EQ(Of(PropertyChanges(setup, setup, PropertyShowInUI::SHOW_VEHICLEDETAIL), 6).now, 45.8f);
  // By source, the skill's 0.3 stands alone, without the vehicle's 45.5.
  EXPECT_FLOAT_EQ(Of(BySource(setup), 6).next, 0.3f);
}
