/*
 * Tests the clock and the queue of actions that keep all clients in step. By default a game frame
 * lasts 50 ms and four of them form a turn; turn 1 begins with frame 1, turn 2 with frame 5.
 * Online, a new turn waits until the one before is confirmed. Actions added locally run some turns
 * later, while stamped ones run in their frame or as soon as possible after it. TestOrder writes
 * down each run as order, owner, game frame, turn and lateness in milliseconds, and the tests
 * compare these lists.
 */
#include "battle/lockstep/LockStepManager.h"

#include "battle/actions/ControlActions.h"
#include "net/codec/SerializeUtil.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/BattleProps.h"
#include "tests/battle/TestBattle.h"

#include <gtest/gtest.h>

#include <set>

using Runs = std::vector<TestOrder::Done>;

// ---- time

TEST(LockStepManager, LongFramesRunAsManyGameFramesAsFitIntoThem) {
  TestBattle battle;
  battle.PlayOffline();
  // Four frames use up 200 ms, and 10 ms are carried over. With the next 45 ms that makes 55,
  // enough for the fifth frame and with it turn 2.
  battle.Step(0.21);
  EXPECT_EQ(battle.Engine().GameTurn(), 4);
  EXPECT_EQ(battle.Engine().LockStepTurnID(), 1);
  battle.Step(0.045);  // with the remaining 0.01 s
  EXPECT_EQ(battle.Engine().GameTurn(), 5);
  EXPECT_EQ(battle.Engine().LockStepTurnID(), 2);
}

TEST(LockStepManager, AComputerThatHasSleptDoesNotRunAllThatTimeAtOnce) {
  TestBattle battle;
  battle.PlayOffline();
  battle.Step(3600);
  // An hour would be 72000 frames of 50 ms. Even at 5 ms a frame, 3000 of them cover just 15
  // seconds.
  EXPECT_LT(battle.Engine().GameTurn(), 3000);  // frames have 5 ms or more
}

TEST(LockStepManager, ATurnWaitsForItsConfirmationAndTheTimeIsLost) {
  TestBattle battle;
  battle.PlayOnline();
  battle.Step(0.21);
  EXPECT_EQ(battle.Engine().GameTurn(), 4) << "turn 0 needs none";
  // The fifth frame would begin turn 2, which needs the confirmation of turn 1.
  battle.Step(0.2);
  EXPECT_EQ(battle.Engine().GameTurn(), 4);
  battle.Confirm(1);
  // The time spent waiting isn't made up: 60 ms give a single frame, although 200 ms passed
  // before.
  battle.Step(0.06);
  EXPECT_EQ(battle.Engine().GameTurn(), 5);
  EXPECT_EQ(battle.Engine().LockStepTurnID(), 2);
}

TEST(LockStepManager, CatchesUpSomeTurnsAFrameWhenTheServerIsAhead) {
  TestBattle battle;
  battle.PlayOnline();
  battle.Step(0.06);
  for (int turn = 1; turn <= 12; ++turn) battle.Confirm(turn);
  ASSERT_TRUE(battle.Engine().IsLockstepTurnStacked());
  // A millisecond is too short for a game frame, so all progress here comes from catching up, four
  // turns in each step: from 1 to 5, then 9, then 13. Turn 13 can begin because turn 12 is
  // confirmed.
  battle.Step(0.001);
  EXPECT_EQ(battle.Engine().LockStepTurnID(), 1 + 4);
  for (int frames = 0; frames < 4; ++frames) battle.Step(0.001);
  EXPECT_EQ(battle.Engine().LockStepTurnID(), 13);
  EXPECT_FALSE(battle.Engine().IsLockstepTurnStacked());
}

// A missing turn mustn't block the frame forever.
TEST(LockStepManager, CatchingUpEndsAtAnUnconfirmedTurn) {
  TestBattle battle;
  battle.PlayOnline();
  battle.Step(0.06);
  battle.Confirm(1);
  // Turns 2 to 4 are missing. Turn 2 may begin after turn 1 is confirmed, but nothing gets past
  // it, although turn 5 still makes the turns count as stacked.
  battle.Confirm(5);
  battle.Step(0.001);
  battle.Step(0.001);
  EXPECT_EQ(battle.Engine().LockStepTurnID(), 2);
  EXPECT_TRUE(battle.Engine().IsLockstepTurnStacked());
}

TEST(LockStepManager, OfflineFramesFollowTheirRunTime) {
  struct {
    int runtime, length;
  } const cases[] = {{12, 15}, {47, 50}, {50, 55}, {500, 85}};
  for (const auto& [runtime, length] : cases) {
    TestBattle battle;
    // Reports the same run time for every query, limited to 80. The frame then gets the next
    // multiple of five above it: 12 gives 15, 50 gives 55, and 500 becomes 80 and gives 85.
    LockStepSettings::Ins().runtime = [runtime = runtime](int, int) { return std::min(runtime, 80); };
    battle.PlayOffline(10);
    while (battle.Engine().LockStepTurnID() < 10) battle.Step(0.01);
    EXPECT_EQ(battle.Engine().FrameLength(), length) << runtime;
    EXPECT_EQ(battle.Engine().FramePerTurn(), 4) << "the default, since no server has set a count";
  }
}

TEST(LockStepManager, KnowsHowLongEarlierFramesWere) {
  TestBattle battle;
  battle.PlayOnline();
  battle.Step(0.21);
  // Applies from the next turn on: frame 4 keeps its 50 ms, and frame 5, the first of turn 2, has
  // 60.
  battle.Engine().NewFrameLength = 60;
  battle.Confirm(1);
  battle.Step(0.13);
  ASSERT_EQ(battle.Engine().GameTurn(), 6);
  EXPECT_EQ(battle.Engine().GetGameTurnFrameLength(4), 50);
  EXPECT_EQ(battle.Engine().GetGameTurnFrameLength(5), 60);
  // The first frame counts and the last doesn't: 50 + 50 + 60 for frames 3, 4 and 5. A reversed
  // range gives 0.
  EXPECT_EQ(battle.Engine().GetGameTurnFrameLengthDuring(3, 6), 160);
  EXPECT_EQ(battle.Engine().GetGameTurnFrameLengthDuring(6, 3), 0);
}

// ---- actions

TEST(LockStepManager, AnActionOfTurn2RunsAsTurn5Begins) {
  TestBattle battle;
  battle.PlayOffline();
  while (battle.Engine().LockStepTurnID() < 2) battle.Step();
  EXPECT_TRUE(battle.Engine().AddAction(TestOrder::Of(1, 7)));
  // The same order of the same owner is refused while the first one waits. Order 8 differs and is
  // accepted.
  EXPECT_FALSE(battle.Engine().AddAction(TestOrder::Of(1, 7))) << "one is in flight";
  EXPECT_TRUE(battle.Engine().AddAction(TestOrder::Of(1, 8)));
  while (battle.Engine().LockStepTurnID() < 6) battle.Step();
  // Both run when turn 5 has begun but frame 17 isn't counted yet, hence frame 16. The -1 stands
  // for an action without a stamp, which can't be late.
  EXPECT_EQ(TestOrder::runs, (Runs{{7, 1, 16, 5, -1}, {8, 1, 16, 5, -1}}));
  EXPECT_TRUE(battle.Engine().AddAction(TestOrder::Of(1, 7)));
}

TEST(LockStepManager, StampedActionsRunInTheirFrameOrReportHowLateTheyAre) {
  TestBattle battle;
  battle.Vehicle(2);
  battle.PlayOffline();
  while (battle.Engine().GameTurn() < 10) battle.Step();
  // Frame 13 is still to come, so the first order waits for it. Frame 8 has passed: the second
  // runs in frame 11 and reports three frames, or 150 ms.
  battle.Engine().ApplyAction(std::make_shared<TestOrder>(TestOrder::Of(2, 1, 13)), 2, 3);
  battle.Engine().ApplyAction(std::make_shared<TestOrder>(TestOrder::Of(2, 2, 8)), 2, 3);
  while (battle.Engine().GameTurn() < 14) battle.Step();
  EXPECT_EQ(TestOrder::runs, (Runs{{2, 2, 11, 3, 150}, {1, 2, 13, 4, 0}}));
}

// The server needs this command to confirm turns, even if the player's vehicle is created after the start.
TEST(LockStepManager, TurnsAreConfirmedAlsoIfTheVehicleIsCreatedLate) {
  TestBattle battle;
  battle.arena->RemoveVehicle(1);
  battle.PlayOffline();
  std::set<std::uint32_t> commands;
  NetTap::Ins().sent = [&](SocketType, const MessageObject& message) { commands.insert(message.Cmd); };
  // A game frame without an own vehicle sends nothing at all.
  battle.Step(0.06);
  EXPECT_TRUE(commands.empty());
  battle.Vehicle(1, true);
  battle.Engine().ComfirmTurnSelf(battle.Engine().LockStepTurnID());
  EXPECT_EQ(commands, (std::set<std::uint32_t>{PROTO_FRAME_SyncAction::CM_NO_ACTION}));
}

// Messages can overtake each other, but all clients must run them in the same order.
TEST(LockStepManager, TheOrderOfActionsDoesNotDependOnTheirArrival) {
  // Starts sorted, because next_permutation reports the end when it returns to the sorted order.
  // The loop thus tries all 120 arrivals, each with a new battle.
  std::vector<int> arrival{0, 1, 2, 3, 4};
  do {
    TestBattle battle;
    battle.Vehicle(2);
    battle.PlayOffline();
    auto sync = TestOrder::Of(2, 3, 5);
    sync.priority = ActionProcessPriority::SyncLocation;
    const TestOrder actions[] = {TestOrder::Of(2, 4, 4), sync, TestOrder::Of(1, 5, 5), TestOrder::Of(2, 6, 5),
                                 TestOrder::Of(1, 7, 6)};
    while (battle.Engine().GameTurn() < 7) battle.Step();
    for (const int i : arrival)
      battle.Engine().ApplyAction(std::make_shared<TestOrder>(actions[i]), actions[i].m_iGuid, 2);
    battle.Step(0.06);
    std::vector<int> ran;
    for (const auto& run : TestOrder::runs) ran.push_back(run.order);
    // The earlier frame comes first. Within frame 5 the priority puts order 3 in front, then the
    // lower owner id puts 5 before 6.
    ASSERT_EQ(ran, (std::vector<int>{4, 3, 5, 6, 7})) << testing::PrintToString(arrival);
  } while (std::ranges::next_permutation(arrival).found);
}

TEST(LockStepManager, NothingStampedRunsBeforeAllHaveLoaded) {
  TestBattle battle;
  battle.Vehicle(2);
  // Two players are expected, but just one has joined, so loading isn't complete.
  LockStepManager::SetMaxPlayerCount(2);
  battle.Engine().NewPlayerJoin();
  battle.Engine().PrepareGame(0, 0, 50, 0);
  battle.Engine().ApplyAction(std::make_shared<TestOrder>(TestOrder::Of(2, 1, 1)), 2, 0);
  battle.Step(0);
  battle.Step(0.11);
  EXPECT_TRUE(TestOrder::runs.empty());
  battle.Engine().NewPlayerLoadOver();
  battle.Engine().DoPlayerLoadOver();
  battle.Step(0.051);
  // The frames went on while the action waited. It runs in frame 3 instead of 1 and reports 100
  // ms.
  EXPECT_EQ(TestOrder::runs, (Runs{{1, 2, 3, 1, 100}}));
}

// While the program is in the background, its orders are dropped. The same order must be possible again afterwards.
TEST(LockStepManager, DroppedOrdersDoNotBlockNewOnes) {
  TestBattle battle;
  battle.PlayOffline();
  battle.Step();
  // Stamped far ahead, so it is certainly still waiting when the program loses the focus.
  ASSERT_TRUE(battle.Engine().AddAction(TestOrder::Of(1, 7, 100)));
  battle.Engine().OnAppFocusChange(false);
  EXPECT_TRUE(battle.Engine().AddAction(TestOrder::Of(1, 7, 3)));
  while (battle.Engine().GameTurn() < 5) battle.Step();
  EXPECT_EQ(TestOrder::runs.size(), 1u);
}

TEST(LockStepManager, WhileATurnIsHeldNothingButConfirmationsGoesOut) {
  TestBattle battle;
  battle.PlayOffline();
  battle.Step();
  // Holds the turns up to two after the current one. Orders are refused meanwhile, and by turn 4
  // the same order is accepted.
  battle.Engine().SetPredictLockStepTurnID(battle.Engine().LockStepTurnID() + 2, false);
  EXPECT_FALSE(battle.Engine().AddAction(TestOrder::Of(1, 7)));
  while (battle.Engine().LockStepTurnID() < 4) battle.Step();
  EXPECT_TRUE(battle.Engine().AddAction(TestOrder::Of(1, 7)));
}

TEST(LockStepManager, RemovingAVehicleRemovesItsActionsAndLocks) {
  TestBattle battle;
  const Ref<VehicleBase> other = battle.Vehicle(2);
  battle.PlayOffline();
  battle.Step();
  other->GetActorProperty()->SetActorProperty(ActPropDef::CurMoveSpeed, 5000);
  ASSERT_TRUE(battle.Engine().AddAction(TestOrder::Of(2, 7)));
  battle.Engine().RemoveOwnerRelative(2);
  // The vehicle must stop as well, or it would go on at its last speed with nobody to steer it.
  EXPECT_EQ(other->GetActorProperty()->GetActorPropertyI(ActPropDef::CurMoveSpeed), 0);
  while (battle.Engine().LockStepTurnID() < 5) battle.Step();
  EXPECT_TRUE(TestOrder::runs.empty());
  // Accepted again, so the removal has also released the lock of the order that never ran.
  EXPECT_TRUE(battle.Engine().AddAction(TestOrder::Of(2, 7)));
}

// A vehicle that is destroyed or loses its connection must not miss what the server sends only once.
TEST(LockStepManager, RemovingAVehicleAppliesItsWaitingValues) {
  using namespace PROTO_ARENA_LOGIC;
  TestBattle battle;
  const Ref<VehicleBase> other = battle.Vehicle(2);
  other->VehicleResLoadFinished = true;
  battle.PlayOffline();
  battle.Step();
  const TSM_UPDATE_PROP change{
      .RemoteID = 2, .slotID = -1, .props = {{.prop_id = VehicleProp::HitPoints, .prop_value = 900}}};
  const auto package =
      SerializeUtil::Serialize(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, SM_UPDATE_PROP, change.kRecord, &change);
  // Serialize returns a whole package, but an action holds the body alone, so the head is cut off.
  // The body is a view into the package and is copied into the action below.
  const auto body = package.subspan(GameNetPackDefine::TPACK_HEAD_Length);
  const auto action = std::make_shared<ExtendAction>();
  action->m_iGuid = 2;
  // Four frames ahead, so the change is still waiting when the vehicle is removed. Unlike the
  // order in the test before, it must then be applied and not dropped.
  action->GameTurn = battle.Engine().GameTurn() + 4;
  action->m_iCmd = SM_UPDATE_PROP;
  action->m_abData = Bytes(body.begin(), body.end());
  battle.Engine().ApplyAction(action, 2, 0);
  EXPECT_NE(other->GetMaxHp(), 900);
  battle.Engine().RemoveOwnerRelative(2);
  EXPECT_EQ(other->GetMaxHp(), 900);
}

// ---- AI vehicles

TEST(LockStepManager, AIVehiclesAreRegisteredFromTheirGameFrameOn) {
  TestBattle battle;
  battle.PlayOffline();
  // Vehicles 5 and 6 are registered for game frame 2: not yet after the first step, but after the
  // second.
  battle.Engine().ReceiveRegistAICollideInfo(2, {5, 6});
  battle.Step(0.051);
  EXPECT_FALSE(battle.Engine().IsCollideRegist(6));
  battle.Step(0.051);
  EXPECT_TRUE(battle.Engine().IsCollideRegist(6));
  // Frame 1 has passed, so this list applies at once. It replaces the former one, and being empty
  // it removes vehicle 6.
  battle.Engine().ReceiveRegistAICollideInfo(1, {});
  EXPECT_FALSE(battle.Engine().IsCollideRegist(6));
}
