/*
 * Moves vehicles onto and off flags, lets time pass and checks who captures, scores and wins in
 * the modes with one central flag and with several flags. A test sets a seat's place, calls Live
 * so that the battle can count who is near, and reads the last TSM_OCCUPY_POINT that seat 2 was
 * sent. Odd seats form one side and even seats the other. Since the capture goes on from one step
 * to the next, the numbers expected later in a test depend on the seconds before them.
 */
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

// What currentCamp holds while no capture is under way, as after a flag was taken.
constexpr std::uint32_t kNobody = 0xffffffff;
// kAway is 1400 from the nearer flag, so whoever is put there has no part in a capture.
const Place kFirst{.x = 500}, kSecond{.x = 700}, kAway{.x = -900};

struct Flags : TestBattle {
  explicit Flags(EBattleMode mode, int seconds, int players = 4)
      : TestBattle(players, 0, {.map = {.flags = {kFirst, kSecond}}, .mode = mode, .seconds = seconds}) {
    // The rules sent to seat 1 are kept before the battle begins, so that tests can look at its
    // circles later.
    Load(1);
    rule = (*this)[1].Last<TSM_BATTLE_RULE>();
    Begin();
    // Everybody starts away from the flags, so that only those whom a test moves there count.
    for (int id = 1; id <= players; ++id) Seat(id).place = kAway;
  }
  TSM_OCCUPY_POINT FlagState() { return (*this)[2].Last<TSM_OCCUPY_POINT>(); }
  // Checks the reason as well as returning the camp, because the right side could also win for a
  // wrong reason.
  std::uint32_t WonBy(EBattleWinReason reason) {
    const auto report = (*this)[1].Last<TSM_BATTLE_REPORT>();
    EXPECT_EQ(report.winReason, std::uint32_t(reason));
    return report.winnerCamp;
  }
  TSM_BATTLE_RULE rule;
};

}  // namespace

TEST(FlagRules, HoldingTheCentralFlagLongEnoughWins) {
  Flags fight(EBattleMode::EBattleModeCenterFlag, 200);
  // The plan has two flags, but this mode uses only the first.
  ASSERT_EQ(fight.rule.circles.size(), 1u);
  EXPECT_EQ(fight.rule.circles[0].pos->x, kFirst.x);
  fight.Seat(1).place = kFirst;
  fight.Live(10);
  EXPECT_EQ(fight.FlagState().currentCamp, fight.Seat(1).camp);
  EXPECT_NEAR(fight.FlagState().currentPoint, 20, 1) << "two a second";

  // One vehicle of each side: neither has more, so the capture stands still but isn't lost.
  fight.Seat(2).place = kFirst;
  fight.Live(2);
  const auto halted = fight.FlagState();
  EXPECT_TRUE(halted.paused);
  fight.Live(5);
  EXPECT_EQ(fight.FlagState().currentPoint, halted.currentPoint);

  fight.Seat(1).place = kAway;  // the enemy first has to undo the capture
  fight.Live(5);
  EXPECT_EQ(fight.FlagState().currentCamp, fight.Seat(1).camp);
  EXPECT_NEAR(fight.FlagState().currentPoint, halted.currentPoint - 10, 2);
  // About 10 points are left, which take 5 of these 7 seconds to undo. The rest already counts for
  // the other side.
  fight.Live(7);
  EXPECT_EQ(fight.FlagState().currentCamp, fight.Seat(2).camp);
  fight.Seat(4).place = kFirst;  // two vehicles are twice as fast
  // At four a second this adds 244 points, where a single vehicle would add 122. Only 90 of the
  // 200 seconds are over by then, so the time can't have decided it.
  fight.Live(61);
  EXPECT_EQ(fight.WonBy(EBattleWinReasonOccupyFlag), fight.Seat(2).camp);
}

// In battles of twenty there are nearly always vehicles of both sides at the flag.
TEST(FlagRules, TheSideWithMoreVehiclesTakesIt) {
  Flags fight(EBattleMode::EBattleModeCenterFlag, 200, 6);
  // Three against one leaves two more, and 10 seconds at four a second make 40.
  for (const int id : {1, 2, 3, 5}) fight.Seat(id).place = kFirst;
  fight.Live(10);
  EXPECT_EQ(fight.FlagState().currentCamp, fight.Seat(1).camp);
  EXPECT_NEAR(fight.FlagState().currentPoint, 40, 2) << "two more than the others";
}

TEST(FlagRules, HeldFlagsScoreUntilTheTimeIsOverWithoutRespawns) {
  Flags fight(EBattleMode::EBattleModeMultiFlag, 60);
  ASSERT_EQ(fight.rule.circles.size(), 2u);
  fight.Seat(1).place = kSecond;
  // A single vehicle needs about 20 seconds here. From then on the flag belongs to its side and
  // occupyCamp takes the place of currentCamp.
  fight.Live(21);
  EXPECT_EQ(fight.FlagState().circleIndex, 1u);
  EXPECT_EQ(fight.FlagState().occupyCamp, fight.Seat(1).camp);
  EXPECT_EQ(fight.FlagState().currentCamp, kNobody);
  fight.Seat(1).place = kAway;  // the flag remains captured
  fight.Live(10);
  // One point for each second since the capture: 31 seconds have passed, and about 20 of them went
  // into taking the flag.
  EXPECT_NEAR(fight.battle->ScoreOf(fight.Seat(1).camp), 11, 1);

  // Seat 3 is still there, so this loss doesn't end the battle, and the flag goes on scoring for
  // the dead player's side.
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  fight.Live(20);
  EXPECT_TRUE(fight.Seat(1).dead);
  fight.Live(12);
  EXPECT_EQ(fight.WonBy(EBattleWinReasonLadderScore), fight.Seat(1).camp);
}

TEST(FlagRules, ASideWithoutVehiclesHasLost) {
  Flags fight(EBattleMode::EBattleModeMultiFlag, 60);
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  EXPECT_FALSE(fight.battle->Over());
  fight.battle->Kill(fight.Seat(3), fight.Seat(2));
  EXPECT_EQ(fight.WonBy(EBattleWinReasonLadderKillAll), fight.Seat(2).camp);
}

TEST(FlagRules, InPlayersRoomsADuelGoesOn) {
  // Made without Flags, which sets no matchMode. EMatchModeCustom is what makes the difference:
  // the only vehicle of a side is lost, yet the battle goes on and the vehicle returns.
  TestBattle fight(2, 0,
                   {.map = {.flags = {kFirst, kSecond}},
                    .mode = EBattleMode::EBattleModeMultiFlag,
                    .matchMode = EMatchMode::EMatchModeCustom,
                    .seconds = 60});
  fight.Begin();
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  fight.Live(10);
  EXPECT_FALSE(fight.battle->Over());
  EXPECT_FALSE(fight.Seat(1).dead);
}

TEST(FlagRules, LeavingBeforeTheCaptureCountsAsAssist) {
  Flags fight(EBattleMode::EBattleModeMultiFlag, 200, 6);
  fight.Seat(1).place = fight.Seat(3).place = fight.Seat(5).place = kFirst;
  fight.Live(3);
  fight.Seat(3).place = kAway;
  // Seats 1 and 5 against seat 2 still leave one more, so the capture goes on, only more slowly.
  fight.Seat(2).place = kFirst;
  fight.Live(50);
  EXPECT_EQ(fight.Seat(1).stats[EBattleStatOccupyFlag], 1u);
  EXPECT_EQ(fight.Seat(1).stats[EBattleStatAssistFlag], 0u);
  EXPECT_EQ(fight.Seat(3).stats[EBattleStatAssistFlag], 1u);
  EXPECT_EQ(fight.Seat(2).stats[EBattleStatOccupyFlag], 0u) << "an enemy who was there, too";
}

TEST(FlagRules, EachOfSeveralFlagsMakesItsHoldersBetter) {
  UseTables();
  Flags fight(EBattleMode::EBattleModeMultiFlag, 200);
  // Doesn't check whether there is an entry with prop_id 6, so it may only be called after the
  // loop below has added one to each seat.
  const auto speed = [&](int id) {
    const auto& props = fight.Seat(id).vehicle.props;
    return std::ranges::find(props, 6u, &TProp::prop_id)->prop_value;
  };
  for (int id = 1; id <= 4; ++id) fight.Seat(id).vehicle.props.push_back({.prop_id = 6, .prop_value = 1000});
  EXPECT_EQ(fight.rule.circles[1].appendBuffID, 40022u);
  fight.Seat(1).place = kSecond;
  fight.Live(22);
  EXPECT_GT(speed(1), 1000);
  EXPECT_EQ(speed(3), speed(1)) << "the whole side has it";
  EXPECT_EQ(speed(2), 1000);
  fight.Seat(1).place = kAway;
  fight.Seat(2).place = kSecond;
  // Twice the time of a capture: the enemy has to undo the old one for about 20 seconds and then
  // needs as long for its own.
  fight.Live(42);
  EXPECT_EQ(speed(1), 1000) << "the others have taken it";
  EXPECT_GT(speed(4), 1000);
}
