/*
 * Feeds raw keys and touches and checks what each frame shows of them. What is fed reaches the key
 * and touch state in the next Engine::Step(), which holds back events that would hide earlier
 * ones.
 */
#include "engine/input.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Inputs : testing::Test {
  Engine engine;
  Input& input = Module<Input>();
  // Steps the engine and returns one character per frame: '-' without the finger, else the letter
  // at the phase's number, so "BMSEC" must keep the order of TouchPhase.
  std::string Phases(int finger, int frames) {
    std::string out;
    for (int i = 0; i < frames; ++i) {
      engine.Step(0.03);
      out += '-';
      for (const Touch& t : input.Touches())
        if (t.finger == finger) out.back() = "BMSEC"[int(t.phase)];
    }
    return out;
  }
};

TEST_F(Inputs, KeysPressHoldAndRelease) {
  input.FeedKey('w', true);
  EXPECT_FALSE(input.Held('w'));
  engine.Step(0.03);
  EXPECT_TRUE(input.Pressed('w') && input.Held('w'));
  engine.Step(0.03);
  EXPECT_TRUE(!input.Pressed('w') && input.Held('w'));
  input.FeedKey('w', false);
  input.FeedKey('w', true);
  engine.Step(0.03);
  EXPECT_TRUE(input.Released('w') && input.Pressed('w') && input.Held('w'));
  input.FeedKey(100000, true);
  EXPECT_FALSE(input.Held(100000));
  EXPECT_EQ(key::FromName("f2"), key::F1 + 1);
}

// However long the frame is.
TEST_F(Inputs, NoTapIsLost) {
  for (int i = 0; i < 3; ++i) {
    input.FeedKey(key::Backspace, true);
    input.FeedKey(key::Backspace, false);
  }
  int taps = 0;
  // All three taps are fed before the first step, so each needs a frame of its own, and two of the
  // five frames show none.
  for (int i = 0; i < 5; ++i) {
    engine.Step(0.3);
    taps += input.Pressed(key::Backspace) && input.Released(key::Backspace);
  }
  EXPECT_EQ(taps, 3);
}

TEST_F(Inputs, AQuickTapShowsItsBeginningAndItsEnd) {
  input.FeedTouch(0, TouchPhase::Began, {1, 1});
  input.FeedTouch(0, TouchPhase::Ended, {1, 1});
  input.FeedTouch(0, TouchPhase::Began, {5, 5});
  // The first touch begins in frame 1 and ends in frame 2; the second one has to wait for frame 3,
  // then rests.
  EXPECT_EQ(Phases(0, 5), "BEBSS");
  input.FeedTouch(0, TouchPhase::Moved, {7, 5});
  input.FeedTouch(0, TouchPhase::Moved, {9, 6});
  engine.Step(0.03);
  // Two moves in one frame add up, from (5, 5) to (9, 6).
  EXPECT_EQ(input.Touches()[0].delta, (Vec2{4, 1}));
}

TEST_F(Inputs, LostFocusLiftsKeysAndCancelsTouches) {
  input.FeedKey('w', true);
  input.FeedTouch(3, TouchPhase::Began, {1, 1});
  engine.Step(0.03);
  input.LoseFocus();
  EXPECT_EQ(Phases(3, 2), "C-");
  EXPECT_FALSE(input.Held('w'));
}

TEST_F(Inputs, GamePadsLeaveTheTouchControls) {
  input.FeedTouch(1, TouchPhase::Began, {1, 1});
  input.FeedKey(key::Pad + 1, true);
  EXPECT_TRUE(input.LastByFinger());
  input.FeedKey('w', true);
  EXPECT_FALSE(input.LastByFinger());
}

}  // namespace
}  // namespace engine
