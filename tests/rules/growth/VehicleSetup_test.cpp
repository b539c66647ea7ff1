/*
 * Builds a vehicle's fighting properties from its parts, weapons, crew, skills and paints.
 * SharesOf collects the contributions in a FightShares, Settled applies them to the properties
 * that the vehicle or a weapon really has, and FightProps lists the result for one slot. Slot 0 is
 * the vehicle itself, higher ones are its weapons. Some tests use the full tables, others small
 * ones in the form that other publishers use.
 */
#include "rules/growth/VehicleSetup.h"

#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_PAINTING.h"
#include "protocol/PROTO_SCIENCE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_crew.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kHp = 1, kSpeed = 6, kGunDamage = 501, kGunReload = 506, kRocketDamage = 901;
using enum PropertySource;

// Adds up all entries of a property in one slot. A property that is missing yields 0, just like
// one whose value is 0.
int PropOf(const FightShares& shares, std::uint32_t id, int slot = 0) {
  int value = 0;
  for (const auto& prop : FightProps(shares, slot))
    if (prop.prop_id == id) value += prop.prop_value;
  return value;
}

}  // namespace

// Own sets a base value, Add changes it by an amount and AddShare by ten-thousandths. They are
// deliberately mixed up here, since only Settled puts them in order.
TEST(VehicleSetup, SharesCountWhereTheVehicleOrItsWeaponsHaveSuchAProperty) {
  FightShares shares;
  shares.Add(S_Member, kGunReload, -200);  // applies to all guns, regardless of the order
  shares.AddShare(S_AdPart, kHp, 500);
  shares.Own(kHp, 9000);
  shares.Add(S_Vehicle, kHp, 1000);
  shares.Own(kGunReload, 4000, 1);
  shares.Own(kGunReload, 6500, 2);
  shares.Own(kGunDamage, 900, 1);
  shares.AddShare(S_Skill, kGunDamage, 250, 1);
  shares.AddShare(S_Skill, kGunDamage, 250, 2);  // this weapon has no damage of its own
  shares.Add(S_Commander, kRocketDamage, 30);    // the vehicle has no rockets
  const FightShares settled = shares.Settled();
  // (9000 + 1000) * 1.05 = 10500. Applied to the base alone, the 5 % would give 10450.
  EXPECT_EQ(PropOf(settled, kHp), 10500) << "percentages are applied last, to everything else";
  EXPECT_EQ(PropOf(settled, kGunReload, 1), 3800);
  EXPECT_EQ(PropOf(settled, kGunReload, 2), 6300);
  EXPECT_EQ(PropOf(settled, kGunReload), 0) << "the vehicle itself has no reload time";
  // 900 * 1.025 is 922.5, which is rounded up.
  EXPECT_EQ(PropOf(settled, kGunDamage, 1), 923);
  // Looks at the entries themselves, because PropOf couldn't tell a dropped one from a zero.
  for (const FightShare& share : settled.All()) EXPECT_NE(share.id, kRocketDamage);
}

// Its shot takes 19 points: 1 % of them would be nothing.
TEST(VehicleSetup, MachineGunsReloadFasterInsteadOfHittingHarder) {
  FightShares shares;
  shares.Own(WeaponProp::Damage[2], 19, 3);
  shares.Own(WeaponProp::ReloadTime[2], 6000, 3);
  // 100 ten-thousandths of damage become 1.5 % less reload time: 6000 - 90 = 5910. The damage
  // stays at 19.
  Improve(shares, S_Member, PropWord::Damage, 100);
  const FightShares settled = shares.Settled();
  EXPECT_EQ(PropOf(settled, WeaponProp::Damage[2], 3), 19);
  EXPECT_EQ(PropOf(settled, WeaponProp::ReloadTime[2], 3), 5910);
}

TEST(VehicleSetup, PartsAndWeaponsGrow) {
  UseTables();
  const VehicleSetup now = FactorySetup(kKestrel);
  const FightShares bare = SharesOf(now);
  EXPECT_EQ(PropOf(bare, kHp), 9000);
  EXPECT_EQ(PropOf(bare, kGunDamage, 1), 1820);
  // A copy, so that the setup before the changes remains for comparing scores.
  VehicleSetup next = now;
  next.All<PROTO_VEHICLE::stBasePart>()[0].Rank = 5;
  next.All<PROTO_VEHICLE::stBasePart>()[1].Rank = 2;
  // Refers into the list within next and is used again below, so that list must not grow in
  // between.
  PROTO_VEHICLE::stEquip& gun = next.All<PROTO_VEHICLE::stEquip>()[0];
  gun.Rank = 3;
  gun.Level = 5;
  const FightShares grown = SharesOf(next);
  // Rank 5 is four steps above the first, each worth 270.
  EXPECT_EQ(PropOf(grown, kHp), 9000 + 4 * 270);
  EXPECT_EQ(PropOf(grown, kSpeed), 15225);
  EXPECT_EQ(PropOf(grown, kGunDamage, 1), 1977) << "the first of three versions";
  EXPECT_EQ(PropOf(bare, kHp), 9000) << "the other weapon is unchanged";
  // Changes the version but keeps rank 3 and level 5, so the gun gains both from its growth and
  // from the better version.
  gun.EquipStdID = 25001;
  EXPECT_NEAR(PropOf(SharesOf(next), kGunDamage, 1), 1820 * 1.36, 5);
  EXPECT_GT(VehicleScore(next), VehicleScore(now));
}

// The game's own sheets have shares for words such as "Damage". Those of other publishers name properties, whose values
// are in their units, and skills with several of them.
TEST(VehicleSetup, ValuesOfPropertiesArentShares) {
  const TestTables tables({
      {&StdVehicle::kClass, "id type fight_prop_id fight_convert_id fire_rotate_speed\n7 1 70 1 48\n"},
      {&StdFightProp::kClass, "stdfightpropid props\n709901 1:9000\n500005 1:200\n"},
      {&StdFightConvert::kClass, "id props\n1 1:1\n"},
      {&StdMember::kClass, "memberid ship_type member_fightpropid member_fightconvertid\n3 1 50 1\n"},
      {&StdScience::kClass, "id skill_type propid1 propid2 propid1_par1 propid1_par2\n11 3 1 182 100 50\n"},
  });
  VehicleSetup setup;
  setup.vehicle = 7;
  setup.All<PROTO_MEMBER::TMember>().push_back({.MemberStdID = 3, .Level = 5});
  setup.All<PROTO_SCIENCE::TSCIENCE>().push_back({.science_id = 11, .science_level = 2});
  const FightShares shares = SharesOf(setup);
  // 9000 from the vehicle, 200 from the crew member's row for level 5, and 150 from the skill at
  // level 2, all in the property's own unit.
  EXPECT_EQ(PropOf(shares, kHp), 9000 + 200 + 150);
  // The vehicle's 48 counts as 48000. The skill names this property second and adds the same 150
  // to it.
  EXPECT_EQ(PropOf(shares, VehicleProp::TurretSpeed), 48000 + 150);
  // Groups of four numbers with the property first and the value last. The first group is empty.
  const std::int32_t withGap[] = {0, 0, 0, 0, int(kHp), 0, 0, 200};
  EXPECT_EQ(ExactRow(withGap, 1).size(), 1u) << "an empty group doesn't end the row";
}

TEST(VehicleSetup, PartsAndSlotsAddWhatTheirRowsSay) {
  const TestTables tables({
      {&StdVehicle::kClass, "id type fight_prop_id fight_convert_id\n7 1 70 1\n"},
      {&StdFightparts::kClass,
       "id vehicle_id type rank_max std_fight_prop_id std_fight_convert_id\n71 7 1 5 70 1\n72 7 2 5 70 1\n"},
      {&StdEquipSlot::kClass,
       "id vehicle_id equip_weapontype unlock_rank init_weapon_id init_weapon_rank init_weapon_level fightpropid "
       "fightconvertid\n701 7 1 1 30 1 1 90 2\n707 7 7 3 0 1 1 91 1\n"},
      {&StdEquip::kClass, "equip_id Type fightpropid fightconvertid\n30 1 80 2\n"},
      {&StdFightProp::kClass,
       "stdfightpropid props\n709901 1:9000\n700101 1:100\n700201 1:300\n800101 501:1000\n90 501:50\n91 1:500\n"},
      {&StdFightConvert::kClass, "id props\n1 1:1\n2 501:1\n"},
  });
  // The second part would add 300 to the same property. Only the first part's 100 counts, besides
  // the 500 of slot 707, which opens at rank 3.
  const FightShares shares = SharesOf(FactorySetup(7));
  EXPECT_EQ(PropOf(shares, kHp), 9000 + 100 + 500)
      << "of two parts with the same property, the first counts; and so does a slot for armour that isn't open yet";
  // 1000 from the weapon's row and 50 from the row of its slot.
  EXPECT_EQ(PropOf(shares, kGunDamage, 1), 1050) << "the gun's and its slot's";
  const std::int32_t twice[] = {int(kHp), 0, 0, 200, int(kHp), 0, 0, 300};
  ASSERT_EQ(ExactRow(twice, 1).size(), 1u);
  // A property that is named twice in one row counts once, with its first value: 200, not 500.
  EXPECT_EQ(ExactRow(twice, 1).front().value, 200);
}

TEST(VehicleSetup, SomePaintSuitsBringASkill) {
  const TestTables tables({
      {&StdVehicle::kClass, "id type\n7 1\n"},
      {&StdPaint::kClass, "id suit_id1\n1 9\n2 9\n"},
      {&StdPaintingSuit::kClass, "id skin1 skin2 skin3 TriggerCounting TriggerType TriggerSkill\n9 1 2 3 2 2 44001\n"},
  });
  VehicleSetup setup = FactorySetup(7);
  auto& worn = setup.All<PROTO_PAINTING::TUsingPaintingInfo>();
  worn = {{.vehicle_id = 7, .painting_id = {1}}};
  // The suit has three skins, but TriggerCounting asks for two. One isn't enough, the second
  // brings the skill, and the third isn't needed.
  EXPECT_TRUE(SharesOf(setup).Skills().empty());
  worn[0].painting_id.push_back(2);
  const FightShares shares = SharesOf(setup);
  ASSERT_EQ(shares.Skills().size(), 1u);
  EXPECT_EQ(shares.Skills()[0].science, 44001u);
}
