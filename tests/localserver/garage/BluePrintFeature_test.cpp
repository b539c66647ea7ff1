/*
 * Drives a client through blueprint upgrades over a connection that is cut again and again, and
 * checks after each login that the blueprint list agrees with the database and with the points
 * spent. The second test needs no client: it adds finished blueprints to a factory-made Kestrel
 * and compares its battle values with those of the bare one. The first test carries level, skill
 * and points from one round to the next, so its rounds can't be reordered or run alone.
 */
#include "localserver/garage/Garage.h"
#include "protocol/access.h"
#include "rules/garage/BluePrints.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/store.h"
#include "tests/rig/BattleGain.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <algorithm>

namespace blueprint_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_BLUEPRINT;

constexpr std::uint32_t kPoints = 2019, kFrame = 101, kTankSkill = 1;

// Whatever a broken connection has lost, the next list is complete.
TEST(BluePrintFeature, TheListIsCompleteAfterAnyDisconnection) {
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto her = [&] { return world.lobby.Of(world.db.First<RoleId>("SELECT id FROM role").value_or(0)); };
  const auto refused = [&](auto request) {
    ann.Send(std::move(request));
    return ann.Await<TSM_SEND_ERROR>().error;
  };
  ann.Send(TCM_BLUEPRINT_ACTIVATE{.bluePrintID = kFrame});  // below the rank that unlocks the feature
  ann.Settle();
  world.lobby.Do("a rise", [&] {
    her().SetLevel(8);
    her().Give({kPoints, 10'000});
  });
  ann.Settle();
  // Drops whatever the early activation was answered with, so that the errors awaited below belong
  // to the requests they are compared with.
  ann.Forget();
  EXPECT_EQ(refused(TCM_BLUEPRINT_ACTIVATE{.bluePrintID = 999}), eRoom_NotForSale);
  EXPECT_EQ(refused(TCM_BLUEPRINT_SKILL_INC{.stdBluePrintSkillID = kTankSkill}), eScience_Closed);

  // Disconnects before each kind of request, directly after it, and after its response.
  std::uint32_t level = 0, skill = 0;
  std::int64_t points = her().Count(kPoints);
  // cut runs through 0, 1 and 2, so two rounds of three send a request: 12 activations and, from
  // step 18 on, 4 skill raises. The blueprint changes every five steps: step 7 gives 101 + 7 / 5 =
  // 102.
  for (int step = 0; step < 24; ++step) {
    const int cut = step % 3;
    const bool raisesSkill = step >= 18;
    const std::uint32_t print = kFrame + std::uint32_t(step / 5);
    if (cut > 0) {
      if (raisesSkill)
        ann.Send(TCM_BLUEPRINT_SKILL_INC{.stdBluePrintSkillID = kTankSkill});
      else
        ann.Send(TCM_BLUEPRINT_ACTIVATE{.bluePrintID = print});
    }
    if (cut == 2) {
      if (raisesSkill)
        ann.Await<TSM_BLUEPRINT_SKILL_UPDATE>();
      else
        ann.Await<TSM_BLUEPRINT_UPDATE>();
    }
    ann.Leave();
    clock.Advance(2);  // nobody may log in more often for long
    ann.Login();
    ann.Enter();
    const auto list = ann.Await<TSM_BLUEPRINT_RESULT>();
    std::uint32_t levels = 0, skills = 0;
    for (const TBluePrint& one : list.bluePrintList) levels += one.level;
    for (const TSkill& one : list.skillList) skills += one.skillLevel;
    // TOTAL gives 0 for a table without rows, where SUM would give NULL.
    EXPECT_EQ(levels, world.db.First<std::uint32_t>("SELECT TOTAL(level) FROM blueprint").value_or(0)) << step;
    EXPECT_EQ(skills, world.db.First<std::uint32_t>("SELECT TOTAL(level) FROM blueprint_skill").value_or(0)) << step;
    // Just an awaited answer proves that the upgrade took place. With cut 1 the request may be
    // lost together with the connection, so either outcome is accepted.
    if (cut == 2) {
      EXPECT_GT(levels + skills, level + skill) << step;
    }
    EXPECT_EQ(list.valueRazi, 10 * levels);
    // Holds in both directions: a rise without payment fails here as well as a payment without a
    // rise.
    EXPECT_EQ(points > her().Count(kPoints), levels + skills > level + skill)
        << "paid for what they have, and for nothing else";
    points = her().Count(kPoints);
    level = levels;
    skill = skills;
  }
  EXPECT_GE(level, 10u);
  EXPECT_GE(skill, 2u);
  const VehicleSetup setup = Garage::SetupOf(her(), Garage::Chosen(her(), kKestrel));
  EXPECT_TRUE(
      std::ranges::any_of(SharesOf(setup).Settled().Skills(),
                          [](const GrantedSkill& one) { return one.science == 3711; }) ||
      std::ranges::any_of(SharesOf(setup).Skills(), [](const GrantedSkill& one) { return one.science == 3711; }));
}

// Upgrade budget: 0.6 % for all blueprints of a vehicle type.
TEST(BluePrintBudget, FinishedOnesKeepToIt) {
  // The path is relative, so the working directory must be the one that contains build.
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  const VehicleSetup alone = FactorySetup(kKestrel);
  // The list mixes blueprints of four types, yet the gain has to stay at the 0.6 % of one.
  VehicleSetup all = alone;
  for (const int type : {1, 2, 3, 8})
    for (const StdBluePrint* row : BluePrints::BluePrintsOf(type))
      all.All<TBluePrint>().push_back({.stdID = std::uint32_t(row->ID),
                                       .vehicleType = std::uint32_t(type),
                                       .level = std::uint32_t(BluePrints::BluePrintMaxLevel(*row)),
                                       .propertyID = 0});
  const auto ratio = [&](std::uint32_t property, int slot) { return BattleGain(all, alone, property, slot); };
  for (const std::uint32_t property : {1, 6, 8, 10, 182}) EXPECT_NEAR(ratio(property, 0), 1.006, 0.001) << property;
  // A lower value of 506 counts as a gain here, hence the division: 1.003 / 0.997 is about 1.006.
  EXPECT_NEAR(ratio(501, 1) / ratio(506, 1), 1.006, 0.002);
}

}  // namespace blueprint_feature_test
