/*
 * Tests logics that advance with the game frames, the manager that runs them, and the description
 * of their state used for comparisons. Runner is a minimal logic whose speed and place are easy to
 * calculate by hand. A late order takes another player's Runner back to the record of the order's
 * frame, sets the speed there and runs the frames since then again. The player's own vehicle has
 * no records and catches up from where it is.
 */
#include "battle/lockstep/FrameLogic.h"

#include "tests/battle/TestBattle.h"

#include <gtest/gtest.h>

namespace {

// Moves by its speed in each game frame, and shows the movement in fixed steps. An order sets the speed.
class Runner : public FrameLogic {
public:
  int speed = 0, place = 0, shown = 0, collisionTests = 0;
  bool finishAtStart = false;

  ControlEvent GetLogicType() const override { return ControlEvent::MoveAndRot; }
  // The flag `again` is set when a frame is repeated after going back. Work that must happen once
  // per frame, such as the count here, has to skip those runs.
  void OnSyncTick(int, int deltaTime, bool again) override {
    if (finishAtStart) return FinishLogic();
    place += speed * deltaTime;
    if (!again) ++collisionTests;
  }
  // OnTickStep turns the frame's time into a number of whole steps, so `shown` counts steps, not
  // milliseconds.
  void OnTick(int deltaTime) override { shown += OnTickStep(deltaTime); }
  bool IsLogicRecordEnable() const override { return true; }
  // Speed in the first four bytes, place in the next four. RecoverLogicStateTo reads them in the
  // same layout, so the two must change together.
  Bytes GetLogicRecord(int) override {
    Bytes record(8);
    std::memcpy(record.data(), &speed, 4);
    std::memcpy(record.data() + 4, &place, 4);
    return record;
  }
  void RecoverLogicStateTo(int turnID) override {
    const Bytes* record = GetRecord(turnID);
    // Without a record the state stays as it is.
    if (!record) return;
    std::memcpy(&speed, record->data(), 4);
    std::memcpy(&place, record->data() + 4, 4);
  }
  // An order equal to the current speed changes nothing, so going back for it would be wasted.
  bool JudgeNeedSyncUpdate(int order, int, int) override { return order != speed; }
  void OnApplyOrderSync(int order, int, int) override { speed = order; }
  void DescribeState(LogicState& state) const override {
    FrameLogic::DescribeState(state);
    state("speed", speed);
    state("place", place);
  }
};

// Runs a vehicle's logic until game frame 30. An order of frame 10 arrives in frame `arrives`.
std::pair<int, int> PlaceAt30(int arrives) {
  TestBattle battle;
  const Ref<VehicleBase> other = battle.Vehicle(2);
  battle.PlayOnline();
  // Confirmed in advance, as an online battle stops at a turn without confirmation. With four
  // frames a turn, nine turns reach beyond frame 30.
  for (int turn = 1; turn < 10; ++turn) battle.Confirm(turn);
  Runner& runner = FrameLogic::CreateFrameLogic<Runner>(*other, 0);
  runner.speed = 1;
  while (battle.Engine().GameTurn() < arrives) battle.Step(0.01);
  runner.ApplyOrder(5, 10, battle.Engine().GameTurn(), false);
  while (battle.Engine().GameTurn() < 30) battle.Step(0.01);
  return {runner.place, runner.speed};
}

}  // namespace

TEST(FrameLogic, AnOrderThatComesLateLeadsToTheSamePlace) {
  const auto expected = PlaceAt30(10);
  EXPECT_EQ(expected.second, 5);
  // These orders come 1, 3 and 15 frames late. The expected place is that of an order which
  // arrives in its own frame.
  for (const int arrives : {11, 13, 25}) EXPECT_EQ(PlaceAt30(arrives), expected) << arrives;
}

TEST(FrameLogic, TheOwnVehicleIsNeverSetBack) {
  TestBattle battle;
  battle.PlayOffline();
  Runner& runner = FrameLogic::CreateFrameLogic<Runner>(*battle.arena->GetLocalVehicle(), 0);
  while (battle.Engine().GameTurn() < 20) battle.Step(0.01);
  EXPECT_EQ(runner.GetRecord(20), nullptr);
  // A place that no frame has produced: going back would lose it.
  runner.place = 1000;
  runner.ApplyOrder(5, 18, 20, false);
  // The order is two frames late, from 18 to 20. At speed 5 and 50 ms a frame, the missed 500 are
  // added to the current place.
  EXPECT_EQ(runner.place, 1000 + 5 * 2 * 50);
}

TEST(FrameLogic, KeepsTheRecordsOfTenTurns) {
  TestBattle battle;
  const Ref<VehicleBase> other = battle.Vehicle(2);
  battle.PlayOffline();
  Runner& runner = FrameLogic::CreateFrameLogic<Runner>(*other, 0);
  while (battle.Engine().GameTurn() < 60) battle.Step(0.01);
  // Ten turns of four frames are 40 records: at frame 60 these are 21 to 60.
  EXPECT_TRUE(runner.GetRecord(60) && runner.GetRecord(21));
  EXPECT_FALSE(runner.GetRecord(20));
  runner.ApplyOrder(5, 15, 60, false);
  EXPECT_EQ(runner.speed, 0) << "too late: nothing to go back to";
}

// ---- FrameLogicManager

TEST(FrameLogicManager, EachGameFrameGivesItsWholeLengthAtAnyFrameRate) {
  // At 10 a second, one step holds two game frames; at 4000 it is shorter than a millisecond, so
  // rounding each step would lose time.
  for (const double fps : {10., 30., 60., 144., 4000.}) {
    TestBattle battle;
    battle.PlayOffline();
    Runner& runner = FrameLogic::CreateFrameLogic<Runner>(*battle.arena->GetLocalVehicle(), 0);
    int shown = -1;
    // Reads the value at the moment frame 21 begins. After the loop it could already contain steps
    // of the new frame. If the callback never came, -1 would remain.
    LockStepSettings::Ins().onGameFrame = [&] {
      if (battle.Engine().GameTurn() == 21) shown = runner.shown;
    };
    while (battle.Engine().GameTurn() < 21) battle.Step(1 / fps);
    // Twenty game frames of 50 ms, shown in steps of 5 ms, make 200.
    EXPECT_EQ(shown, 20 * 50 / 5) << fps;
  }
}

TEST(FrameLogicManager, LogicsRunInTheOrderOfTheirOwnersIds) {
  TestBattle battle;
  battle.PlayOffline();
  std::vector<int> owners;
  // Created out of order on purpose. All clients must run logics in the same order, whatever order
  // they were created in.
  for (const int id : {9, 3, 7}) FrameLogic::CreateFrameLogic<Runner>(*battle.Vehicle(id), 0);
  battle.Step(0.06);
  LogicState state;
  // Needed here because the names and values themselves are read below, not just the hash.
  state.keepValues = true;
  FrameLogicManager::Instance().DescribeState(state);
  std::vector<std::int64_t> ids;
  for (const auto& value : state.values)
    if (value.name.ends_with("guid")) ids.push_back(std::int64_t(value.bits));
  EXPECT_EQ(ids, (std::vector<std::int64_t>{3, 7, 9}));
}

TEST(FrameLogicManager, LogicsEndWithTheirOwner) {
  TestBattle battle;
  FrameLogic::CreateFrameLogic<Runner>(*battle.Vehicle(5), 0);
  battle.PlayOffline();
  FrameLogic::CreateFrameLogic<Runner>(*battle.Vehicle(6), 0);
  battle.Step(0.06);
  ASSERT_EQ(FrameLogicManager::Instance().FrameLogicCount(), 1u) << "a new run forgets earlier ones";
  battle.arena->RemoveVehicle(6);
  battle.arena->UpdateVehicleManager();
  // Two game frames, because a logic that has ended is still counted until the following tick, as
  // the next test shows.
  battle.Step(0.06);
  battle.Step(0.06);
  EXPECT_EQ(FrameLogicManager::Instance().FrameLogicCount(), 0u);
}

TEST(FrameLogicManager, AFinishedLogicIsNoLongerTheOwners) {
  TestBattle battle;
  battle.PlayOffline();
  const Ref<VehicleBase> own = battle.arena->GetLocalVehicle();
  Runner& runner = FrameLogic::CreateFrameLogic<Runner>(*own, 0);
  EXPECT_EQ(FrameLogicManager::Instance().GetOwnerFrameLogicByType<Runner>(*own), &runner);
  runner.finishAtStart = true;
  // Just over 50 ms, enough for one game frame, in which the Runner finishes itself.
  battle.Step(0.051);
  EXPECT_EQ(FrameLogicManager::Instance().GetOwnerFrameLogicByType<Runner>(*own), nullptr);
  EXPECT_TRUE(FrameLogicManager::Instance().IsHaveLogic()) << "until the next tick";
  battle.Step(0.01);
  EXPECT_FALSE(FrameLogicManager::Instance().IsHaveLogic());
}

// ---- LogicState

TEST(LogicState, NamesTheFirstFieldThatDiffers) {
  const auto of = [](float x, int order) {
    LogicState state;
    state.keepValues = true;
    state.Begin("vehicle", 3);
    state("place", engine::Vec3{x, 0, 1});
    state("order", order);
    return state;
  };
  // The two places are neighbouring floats, so the text needs enough digits to tell them apart.
  // The orders differ too, but only the first difference is named.
  const LogicState a = of(1.5f, 2), b = of(std::nextafter(1.5f, 2.f), 3);
  EXPECT_EQ(FirstDifference(a.values, a.values), "");
  EXPECT_EQ(FirstDifference(a.values, b.values), "vehicle 3 place.x: 1.5 and 1.5000001");
  EXPECT_NE(a.Hash(), b.Hash());
  EXPECT_EQ(of(0.f, 2).Hash(), of(0.f, 2).Hash());
  // 0 and -0 are equal when compared as numbers but differ in the sign bit, so the hash must be
  // made from the bits.
  EXPECT_NE(of(0.f, 2).Hash(), of(-0.f, 2).Hash()) << "all bits count";
}
