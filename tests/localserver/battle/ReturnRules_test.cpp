/*
 * Checks when and how a destroyed player comes back: at once on request, after a wait, for gold in
 * the tower, or not at all. Destroy has seat 2 kill seat 1, Asks requests the return, and the
 * tests read the remaining offers from the TSM_DIE message.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

struct Returns : TestBattle {
  explicit Returns(BattlePlan plan = {})
      : TestBattle(1, 2, [&] {
          // Runs before the base class builds its battle; in the constructor's body it would be
          // too late.
          UseTables();
          return std::move(plan);
        }()) {
    Begin();
  }
  bool Asks() {
    Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_RELIVE));
    Live(1);
    return !Seat(1).dead;
  }
  void Destroy() { battle->Kill(Seat(1), Seat(2)); }
};

}  // namespace

TEST(ReturnRules, OneImmediateRespawnPerBattle) {
  Returns fight;
  fight.Destroy();
  EXPECT_EQ(fight[1].Last<TSM_DIE>().remainImmReliveCount, 1u);
  EXPECT_TRUE(fight.Asks());
  fight.Live(2);
  fight.Destroy();
  EXPECT_FALSE(fight.Asks());
  EXPECT_EQ(fight[1].Last<TSM_DIE>().remainImmReliveCount, 0u);
  // With the second in Asks, six seconds have passed since the destruction; three more bring the
  // vehicle back, so a second loss costs a longer wait.
  fight.Live(5);  // the usual waiting time would be over
  EXPECT_TRUE(fight.Seat(1).dead);
  fight.Live(3);
  EXPECT_FALSE(fight.Seat(1).dead);
}

TEST(ReturnRules, WhoReconnectsWhileDestroyedLearnsOfTheirRespawns) {
  Returns fight;
  fight.battle->Leave(fight.Seat(1), fight[1]);
  fight.Destroy();
  fight.Live(3);
  fight.Forget();
  fight.Load(1);
  const auto death = fight[1].Last<TSM_DIE>();
  EXPECT_EQ(death.RemoteID, fight.Seat(1).id);
  EXPECT_EQ(death.remainImmReliveCount, 1u);
  EXPECT_NEAR(death.reliveCountDown, 4, 1);
  EXPECT_TRUE(fight.Asks());
  fight.battle->Leave(fight.Seat(1), fight[1]);
  fight.Forget();
  fight.Load(1);
  // Alive again, so a reconnecting client mustn't be told of a death.
  EXPECT_EQ(fight[1].Count(CMD_TYPE_ARENA_LOGIC, SM_DIE), 0);
}

TEST(ReturnRules, InTheTowerItCostsGold) {
  int gold = 100;
  BattlePlan plan{.mode = EBattleMode::EBattleModeClimbingTower, .floor = 1};
  // Takes the price and tells whether there was enough: 100 gold pay for exactly one return.
  plan.buyReturn = [&](const std::string&) { return (gold -= 100) >= 0; };
  Returns fight(plan);
  fight.Destroy();
  EXPECT_TRUE(fight.Asks());
  EXPECT_EQ(gold, 0);
  fight.Destroy();
  fight.Live(1);
  EXPECT_FALSE(fight.battle->Running()) << "there is no second offer";
}
