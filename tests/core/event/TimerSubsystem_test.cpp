/*
 * Timers are registered with a callback and a delay, with or without an id, and fire while the
 * game steps. The fixture's Step advances the time and returns what the callbacks wrote, so each
 * expectation covers a single step.
 */
#include "core/event/TimerSubsystem.h"

#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct TimerTest : testing::Test {
  TestGame game{{Subsystem<TimerSubsystem>("TimerSubsystem")}};
  TimerSubsystem& timers = *GameManager::GetSubsystem<TimerSubsystem>();
  std::string log;
  VoidFunctionCallback Write(std::string text) {
    return [this, text] { log += text; };
  }
  std::string Step(double seconds) {
    log.clear();
    game.Step(seconds);
    return log;
  }
};

TEST_F(TimerTest, FireOnceInOrderOfRegistration) {
  // So short a delay runs the callback within the call, before any step.
  timers.RegisteTime(0.005, Write("now "));
  EXPECT_EQ(log, "now ");
  timers.RegisteTime(2, Write("a"));
  timers.RegisteTime(1, Write("b"));
  timers.RegisteTime(7, 0, Write("c"));
  timers.RegisteFrame(Write("d"));
  EXPECT_EQ(Step(0.5), "cd");
  // Both are due after 2 seconds in all. The order of registration decides, not the shorter delay.
  EXPECT_EQ(Step(1.5), "ab");
  EXPECT_EQ(Step(9), "");
}

TEST_F(TimerTest, AnIdIsTakenUntilItsTimerIsGone) {
  timers.RegisteTime(5, 10, Write("first"));
  // Id 5 is taken, so this is dropped and the first timer keeps its 10 - 3 = 7 seconds.
  timers.RegisteTime(5, 1, Write("ignored"));
  EXPECT_EQ(Step(3), "");
  EXPECT_DOUBLE_EQ(timers.GetRemainTime(5), 7);
  timers.UnregisteTime(5);
  EXPECT_EQ(timers.GetRemainTime(5), 0);
  timers.RegisteTime(5, 1, Write("second"));
  EXPECT_EQ(Step(1), "second");
}

TEST_F(TimerTest, ACallbackMayRestartItsOwnTimer) {
  timers.RegisteTime(5, 1, [this] {
    log += "once ";
    // The id still belongs to the running timer here. It is free after UnregisteTime.
    timers.RegisteTime(5, 2, Write("ignored"));
    timers.UnregisteTime(5);
    timers.RegisteTime(5, 2, Write("again"));
  });
  EXPECT_EQ(Step(1), "once ");
  EXPECT_EQ(Step(1.5), "");
  EXPECT_EQ(Step(0.5), "again");
}

TEST_F(TimerTest, CallbacksMayThrowCancelAndRegisterForTheNextFrame) {
  timers.RegisteFrame([] { throw std::runtime_error("broken"); });
  timers.RegisteFrame([this] {
    // Timer 1 is due in this same step but must not fire any more.
    timers.UnregisteTime(1);
    timers.RegisteFrame(Write("next"));
  });
  timers.RegisteTime(1, 0, Write("cancelled"));
  EXPECT_EQ(Step(0.02), "");
  EXPECT_EQ(Step(0.02), "next");
}

TEST_F(TimerTest, ClearingEndsTheStep) {
  timers.RegisteFrame([this] {
    timers.Clear();
    timers.RegisteFrame(Write("new"));
  });
  // Due in the same step, but dropped by the Clear() of the callback before it.
  timers.RegisteFrame(Write("old"));
  EXPECT_EQ(Step(0.02), "");
  EXPECT_EQ(Step(0.02), "new");
}

}  // namespace
