#include "localserver/battle/Buffs.h"
#include "localserver/battle/VehicleOf.h"
#include "rules/battle/BattleProps.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

// For example, torn tracks slow a vehicle in reverse, too, and smoke hides it from helicopters.
TEST(BuffRules, ABuffChangesAllThatPlayersMeanByItsWord) {
  using V = VehicleProp;
  constexpr std::uint32_t kMidge = 110037;  // a helicopter
  constexpr std::uint32_t kTornTracks = 1001, kSeesFurther = 4004, kAimsFaster = 4005, kSmoke = 1004;
  constexpr struct {
    std::uint32_t buff, property;
    float factor;
  } kChanges[] = {{kTornTracks, V::Speed, 0.45f},
                  {kTornTracks, V::BackwardSpeed, 0.45f},
                  {kTornTracks, V::SidewaysSpeed, 0.45f},
                  {kTornTracks, V::SpeedInTurns, 0.45f},
                  {kSeesFurther, V::Sight, 1.25f},
                  {kSeesFurther, V::AirSight, 1.25f},
                  {kSeesFurther, V::Detection, 1.25f},
                  {kAimsFaster, V::TurretSpeed, 1.4f},
                  {kAimsFaster, WeaponProp::CannonTurretSpeed, 1.4f}};
  UseTables();
  TestBattle battle;
  localserver::Seat& midge = battle.Seat(1);
  midge.vehicle = localserver::VehicleOf(kMidge);
  const auto value = [&midge](std::uint32_t property) {
    const auto own = FindProp(midge.vehicle.props, property);
    return float(own ? *own : FindProp(midge.vehicle.weapons.front().props, property).value_or(0));
  };
  battle.Begin();
  const float hidden = value(V::AirCamouflage);
  std::vector<float> before;
  for (const auto& change : kChanges) before.push_back(value(change.property));
  for (const std::uint32_t buff : {kTornTracks, kSeesFurther, kAimsFaster, kSmoke}) GiveBuff(midge, midge, buff);
  battle.Run(0.2);
  EXPECT_EQ(value(V::AirCamouflage), hidden + 70000);
  for (std::size_t i = 0; i < std::size(kChanges); ++i) {
    SCOPED_TRACE(kChanges[i].property);
    EXPECT_GT(before[i], 0);
    EXPECT_NEAR(value(kChanges[i].property), before[i] * kChanges[i].factor, 2);
  }
  battle.Live(15);
  EXPECT_EQ(value(V::AirCamouflage), hidden);
  for (std::size_t i = 0; i < std::size(kChanges); ++i) EXPECT_EQ(value(kChanges[i].property), before[i]);
}

// What makes a vehicle faster also counts in turns, and whoever sees further also sees helicopters further.
TEST(BuffRules, UpgradesReachThePropertiesThatFollow) {
  UseTables();
  const auto grown = localserver::VehicleOf(kKestrel, 5), bare = localserver::VehicleOf(kKestrel, 1);
  const auto value = [](const localserver::VehicleInfo& of, std::uint32_t property) {
    return FindProp(of.props, property).value_or(0);
  };
  ASSERT_GT(value(grown, VehicleProp::Speed), value(bare, VehicleProp::Speed));
  EXPECT_EQ(value(grown, VehicleProp::SpeedInTurns), value(grown, VehicleProp::Speed) * 6 / 10);
  EXPECT_EQ(value(grown, VehicleProp::AirSight), value(grown, VehicleProp::Sight));
}
