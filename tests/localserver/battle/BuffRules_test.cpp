/*
 * Checks how buffs and upgrades change the properties of a vehicle, with the numbers that the
 * tables give. UseTables comes first, then a seat gets its vehicle, and then the battle begins.
 * GiveBuff alone isn't enough: the battle has to run a little before the tests read the
 * properties, and has to live on until a buff ends. FindProp may find nothing, which the tests
 * mostly read as 0.
 */
#include "localserver/battle/Buffs.h"
#include "localserver/battle/VehicleOf.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/Improvements.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

#include <map>
#include <set>

// For example, torn tracks slow a vehicle in reverse, too, and smoke hides it from helicopters.
TEST(BuffRules, ABuffChangesAllThatPlayersMeanByItsWord) {
  using V = VehicleProp;
  constexpr std::uint32_t kMidge = 110037;  // a helicopter
  constexpr std::uint32_t kTornTracks = 1001, kSeesFurther = 4004, kAimsFaster = 4005, kSmoke = 1004;
  constexpr struct {
    std::uint32_t buff, property;
    float factor;
  } kChanges[] = {{kTornTracks, V::Speed, 0.5f},
                  {kTornTracks, V::BackwardSpeed, 0.5f},
                  {kTornTracks, V::SidewaysSpeed, 0.5f},
                  {kTornTracks, V::SpeedInTurns, 0.5f},
                  {kSeesFurther, V::Sight, 1.25f},
                  {kSeesFurther, V::AirSight, 1.25f},
                  {kSeesFurther, V::Detection, 1.25f},
                  {kAimsFaster, V::TurretSpeed, 1.4f},
                  {kAimsFaster, WeaponProp::CannonTurretSpeed, 1.4f}};
  UseTables();
  TestBattle battle;
  localserver::Seat& midge = battle.Seat(1);
  midge.vehicle = localserver::VehicleOf(kMidge);
  // Looks at the vehicle first and then at its first weapon, where properties such as
  // CannonTurretSpeed may be. What neither has reads as 0.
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
  // Smoke adds a fixed amount instead of multiplying, so it isn't in the list above.
  EXPECT_EQ(value(V::AirCamouflage), hidden + 120000);
  for (std::size_t i = 0; i < std::size(kChanges); ++i) {
    SCOPED_TRACE(kChanges[i].property);
    // A missing property reads as 0, and 0 times a factor is still 0, so the next check alone
    // would pass without it.
    EXPECT_GT(before[i], 0);
    EXPECT_NEAR(value(kChanges[i].property), before[i] * kChanges[i].factor, 2);
  }
  // This outlasts all four buffs. Afterwards each value must be exactly the old one, with no rest
  // from rounding.
  battle.Live(15);
  EXPECT_EQ(value(V::AirCamouflage), hidden);
  for (std::size_t i = 0; i < std::size(kChanges); ++i) EXPECT_EQ(value(kChanges[i].property), before[i]);
}

// Players read "only visible up close". There they must see it, even if a commander hides it as well.
TEST(BuffRules, VehiclesInSmokeAreSeenUpCloseOnly) {
  constexpr std::uint32_t kSmoke = 1004, kVanished = 4016;
  constexpr int kNear = 30'000;  // thousandths of a metre
  UseTables();
  TestBattle battle;
  localserver::Seat& seat = battle.Seat(1);
  seat.vehicle = localserver::VehicleOf(110024);
  battle.Begin();
  // The second buff comes 0.2 s after the first and on top of it, so the second round checks both
  // together.
  for (const std::uint32_t buff : {kSmoke, kVanished}) {
    GiveBuff(seat, seat, buff);
    battle.Run(0.2);
    const int hidden = FindProp(seat.vehicle.props, VehicleProp::Camouflage).value_or(0);
    for (const StdVehicle& observer : GetMetaDataMap<StdVehicle>()) {
      if (!observer.have_type) continue;
      const int sight = *FindProp(localserver::VehicleOf(std::uint32_t(observer.id)).props, VehicleProp::Sight);
      // Sight less camouflage is how far away the vehicle is seen. For an observer with a sight of
      // 400,000, the camouflage must be at least 200,000 and at most 370,000.
      EXPECT_GE(sight - hidden, kNear) << observer.res_id;
      EXPECT_LE(sight - hidden, sight / 2) << observer.res_id;
    }
  }
}

// What makes a vehicle faster also counts in turns, and whoever sees further also sees helicopters further.
TEST(BuffRules, UpgradesReachThePropertiesThatFollow) {
  UseTables();
  const auto grown = localserver::VehicleOf(kKestrel, 5), bare = localserver::VehicleOf(kKestrel, 1);
  const auto value = [](const localserver::VehicleInfo& of, std::uint32_t property) {
    return FindProp(of.props, property).value_or(0);
  };
  // If the upgrade didn't raise the speed, the checks below would say nothing about upgrades.
  ASSERT_GT(value(grown, VehicleProp::Speed), value(bare, VehicleProp::Speed));
  // Whole numbers, multiplied before they are divided: a speed of 15,001 gives 9,000 in turns.
  EXPECT_EQ(value(grown, VehicleProp::SpeedInTurns), value(grown, VehicleProp::Speed) * 6 / 10);
  EXPECT_EQ(value(grown, VehicleProp::AirSight), value(grown, VehicleProp::Sight));
}

// Several skills give the same buff: "five hits: 40 % faster", "each enemy destroyed: 8 % faster". Whoever has learned
// both keeps the stronger one while it lasts, in whichever order they come.
TEST(BuffRules, NoSkillLowersWhatAnotherGives) {
  UseTables();
  constexpr int kGivesBuff = 1;                    // StdScience::actionid1
  // A set keeps equal strengths only once, so two skills that give the same don't make a pair.
  std::map<std::uint32_t, std::set<float>> given;  // strengths by buff
  for (const StdScience& skill : GetMetaDataMap<StdScience>())
    if (skill.actionid1 == kGivesBuff)
      for (const int level : {1, int(skill.max_level)})
        given[std::uint32_t(skill.actionid1_par1)].insert(ScienceValues::GetTriggerValue(skill, level));
  int pairs = 0;
  for (const auto& [buff, strengths] : given)
    for (const float first : strengths)
      for (const float second : strengths) {
        const auto* row = GetMetaData<StdScienceBuff>(buff);
        ASSERT_TRUE(row) << buff;
        // Takes each pair once, with the stronger as the first: of 8 and 40, only 40 and 8 goes
        // on.
        if (first <= second) continue;
        ++pairs;
        // What it brings within a second, of the property that it changes.
        const auto brings = [&](const std::vector<float>& order) {
          // Each order gets a battle of its own, so that no buff is left from the one before.
          TestBattle battle;
          localserver::Seat& seat = battle.Seat(1);
          seat.vehicle = localserver::VehicleOf(kKestrel);
          seat.maxHp = 100'000;
          // Far below the maximum, so that a buff that repairs shows its full strength instead of
          // stopping at full health.
          seat.hp = 1000;
          battle.Begin();
          for (const float strength : order) GiveBuff(seat, seat, buff, 0, strength);
          battle.Run(1.01);
          // One number in the table can stand for several properties, of which the first is enough
          // here. If it stands for none, it is itself the property.
          const auto changed = PropertiesOf(std::uint32_t(row->propid1));
          // Hit points change on the seat and not among the properties of the vehicle.
          return row->propid1 == VehicleProp::HitPoints
                     ? seat.hp
                     : FindProp(seat.vehicle.props, changed.empty() ? std::uint32_t(row->propid1) : changed.front())
                           .value_or(0);
        };
        EXPECT_EQ(brings({first, second}), brings({first})) << buff << ": " << first << " and then " << second;
        EXPECT_EQ(brings({second, first}), brings({first})) << buff << ": " << second << " and then " << first;
      }
  // Guards against passing because the tables gave nothing to compare.
  EXPECT_GT(pairs, 20);
}

// The buff of 40 % runs from 0 to 8 s and that of 8 % from 4 to 12 s. So at 6 s the stronger one
// counts, at 10 s the weaker one, and at 14 s neither. The weaker one must keep its own end
// although it had no effect at first.
TEST(BuffRules, AfterTheStrongerOneTheWeakerOneCountsUntilItsEnd) {
  UseTables();
  constexpr std::uint32_t kFaster = 3801;  // for 8 s
  TestBattle battle;
  localserver::Seat& seat = battle.Seat(1);
  seat.vehicle = localserver::VehicleOf(kKestrel);
  battle.Begin();
  const auto speed = [&seat] { return FindProp(seat.vehicle.props, VehicleProp::Speed).value_or(0); };
  const int bare = speed();
  GiveBuff(seat, seat, kFaster, 0, 40);
  battle.Live(4);
  GiveBuff(seat, seat, kFaster, 0, 8);
  battle.Live(2);
  EXPECT_EQ(speed(), bare * 140 / 100);
  battle.Live(4);
  EXPECT_EQ(speed(), bare * 108 / 100);
  battle.Live(4);
  EXPECT_EQ(speed(), bare);
}
