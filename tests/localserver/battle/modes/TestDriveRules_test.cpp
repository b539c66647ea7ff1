/*
 * Asks for a new target in a test drive, and checks which vehicle is moved before the player and
 * that a destroyed one stays destroyed while another stands.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/TestBattle.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

TEST(TestDrive, ANewTargetStandsBeforeThePlayer) {
  TestBattle test(1, 3, {.mode = EBattleMode::EBattleModeTestDrive, .endless = true});
  test.Begin();
  test.Run(2);
  Seat &player = test.Seat(1), &near = test.Seat(2), &far = test.Seat(4);
  // Heading 90 looks along x, so 40 metres ahead of the origin is x = 40.
  player.place = {.heading = 90};
  near.place = {.x = 100};
  far.place = {.x = 300};
  const auto call = [&] {
    test.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_TESTDRIVE_CHANGE_VEHICLE));
    test.Run(0.1);
  };
  call();
  EXPECT_NEAR(far.place.x, 40, 0.1f);
  test.battle->Kill(near, player);
  call();
  EXPECT_TRUE(near.dead) << "only one at a time";
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_LOGIC, SM_BATTLE_KILL), 0) << "nobody counts kills";
}
