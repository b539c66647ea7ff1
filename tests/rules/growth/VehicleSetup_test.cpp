#include "rules/growth/VehicleSetup.h"

#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/Improvements.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kHp = 1, kSpeed = 6, kGunDamage = 501, kGunReload = 506, kRocketDamage = 901;
using enum PropertySource;

int PropOf(const FightShares& shares, std::uint32_t id, int slot = 0) {
  int value = 0;
  for (const auto& prop : FightProps(shares, slot))
    if (prop.prop_id == id) value += prop.prop_value;
  return value;
}

}  // namespace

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
  EXPECT_EQ(PropOf(settled, kHp), 10500) << "percentages are applied last, to everything else";
  EXPECT_EQ(PropOf(settled, kGunReload, 1), 3800);
  EXPECT_EQ(PropOf(settled, kGunReload, 2), 6300);
  EXPECT_EQ(PropOf(settled, kGunReload), 0) << "the vehicle itself has no reload time";
  EXPECT_EQ(PropOf(settled, kGunDamage, 1), 923);
  for (const FightShare& share : settled.All()) EXPECT_NE(share.id, kRocketDamage);
}

// Its shot takes 19 points: 1 % of them would be nothing.
TEST(VehicleSetup, MachineGunsReloadFasterInsteadOfHittingHarder) {
  FightShares shares;
  shares.Own(WeaponProp::Damage[2], 19, 3);
  shares.Own(WeaponProp::ReloadTime[2], 6000, 3);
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
  VehicleSetup next = now;
  next.All<PROTO_VEHICLE::stBasePart>()[0].Rank = 5;
  next.All<PROTO_VEHICLE::stBasePart>()[1].Rank = 2;
  PROTO_VEHICLE::stEquip& gun = next.All<PROTO_VEHICLE::stEquip>()[0];
  gun.Rank = 3;
  gun.Level = 5;
  const FightShares grown = SharesOf(next);
  EXPECT_EQ(PropOf(grown, kHp), 9000 + 4 * 270);
  EXPECT_EQ(PropOf(grown, kSpeed), 15225);
  EXPECT_EQ(PropOf(grown, kGunDamage, 1), 1977) << "the first of three versions";
  EXPECT_EQ(PropOf(bare, kHp), 9000) << "the other weapon is unchanged";
  gun.EquipStdID = 25001;
  EXPECT_NEAR(PropOf(SharesOf(next), kGunDamage, 1), 1820 * 1.36, 5);
  EXPECT_GT(VehicleScore(next), VehicleScore(now));
}
