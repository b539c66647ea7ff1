/*
 * Feeds scripted key events through the engine and records in one string which registered handlers
 * InputSubsystem calls, and in what order. The handlers made by Receive append to calls_, which
 * After empties before it steps one frame, so each expectation covers that frame alone. The tests
 * go through duplicate registration, failing handlers, changes to the table while it is being
 * worked through, and times when typing or an exclusive key withholds the others.
 */
#include "io/input/InputSubsystem.h"

#include "engine/input_script.h"
#include "io/input/GamePad.h"
#include "io/input/JoystickSubsystem.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

class Keys : public testing::Test {
protected:
  // The key events since the last call: "a+" down, "a*" held, "a-" up.
  std::string After(const char* event) {
    calls_.clear();
    engine::PlayInput(event);
    game.Step(0.03);  // one frame
    return calls_;
  }
  GameObjectFunctionCallback Receive(std::string what) {
    return [this, what](Ref<engine::Node>) { calls_ += what; };
  }
  void Listen(int key, std::string name) {
    InputSubsystem::RegisteKeycodeFunc(key, Receive(name + "+"), Receive(name + "-"), Receive(name + "*"));
  }

  UiRig game{{Subsystem<JoystickSubsystem>("JoystickSubsystem"), Subsystem<InputSubsystem>("InputSubsystem")}};

private:
  std::string calls_;
};

TEST_F(Keys, AreSentToTheFirstHandler) {
  Listen('a', "a");
  // The second registration for a key is ignored: "other" never shows up below.
  Listen('a', "other");
  EXPECT_EQ(After("key a down"), "a+a*");
  // Nobody listens to b, but a is still down and gets its held call.
  EXPECT_EQ(After("key b down"), "a*");
  EXPECT_EQ(After("key a up"), "a-");
  EXPECT_EQ(After("key a tap"), "a+a-");  // within one frame
  EXPECT_EQ(After("key a down"), "a+a*");
  EXPECT_EQ(After("focus off"), "a-");
}

TEST_F(Keys, OfTheGamePadCannotBeBound) {
  Listen(GetJoystickLT.KeyCode, "trigger");
  EXPECT_EQ(After("key #354 down"), "");
  EXPECT_TRUE(GetJoystickLT());
}

TEST_F(Keys, GoOnAfterAHandlerThatFails) {
  InputSubsystem::RegisteKeycodeFunc('a', [](Ref<engine::Node>) { throw std::runtime_error("of the test"); });
  Listen('b', "b");
  // PlayInput alone doesn't step, so both keys are handled in the frame of the next After.
  engine::PlayInput("key b down");
  EXPECT_EQ(After("key a down"), "b+b*");
}

TEST_F(Keys, MayBeRegisteredAndForgottenByHandlers) {
  InputSubsystem::RegisteKeycodeFunc('a', [this](Ref<engine::Node>) { Listen('b', "b"); });
  engine::PlayInput("key b down");
  EXPECT_EQ(After("key a down"), "b+b*");
  InputSubsystem::RegisteKeycodeFunc(
      'c', [](Ref<engine::Node>) { InputSubsystem::ClearKeycodeFunctions(); }, {}, Receive("c*"));
  Listen('d', "d");
  engine::PlayInput("key d down");
  // b is still down from before. The down handler of c clears the table, yet c's own held call
  // follows; d, pressed for the same frame, gets nothing.
  EXPECT_EQ(After("key c down"), "b*c*");
  EXPECT_EQ(After("key d up"), "");
}

TEST_F(Keys, DoNothingElseWhileThePlayerTypes) {
  Listen('a', "a");
  auto& typing = engine::Module<engine::Input>().typing;
  EXPECT_EQ(After("key a down"), "a+a*");
  typing = engine::Rect{};
  // A key that went down before the typing still reports its release, or its handler would take it
  // as held for good.
  EXPECT_EQ(After("key a up"), "a-");
  EXPECT_EQ(After("key a tap"), "");
  typing.reset();
  EXPECT_EQ(After("key a tap"), "a+a-");
}

// The last letter of a message, which is still down, doesn't drive. The key that ends a conversation fires nothing.
TEST_F(Keys, HoldNothingRightAfterTheyMeantSomethingElse) {
  auto& input = engine::Module<engine::Input>();
  const auto holds = [](int key) { return InputSubsystem::PressOf(key) > 0; };
  for (const bool types : {true, false}) {
    if (types)
      input.typing = engine::Rect{};
    else
      InputSubsystem::RegisteDisableAllKeycodeFunc(engine::key::Return);
    engine::PlayInput("key left-button down");
    After("key a down");
    input.typing.reset();
    InputSubsystem::UnRegisteDisableAllKeycodeFunc();
    After("key b down");
    // a went down while keys were withheld and counts as up at first, unlike the mouse button
    // pressed in the same frame; 0.6 seconds later it counts as held.
    EXPECT_FALSE(holds('a')) << types;
    EXPECT_TRUE(holds('b'));
    EXPECT_TRUE(holds(engine::key::Mouse0));
    game.Step(0.6);
    EXPECT_TRUE(holds('a'));
    // Releases the keys for the second round.
    After("focus off");
  }
}

TEST_F(Keys, AreIgnoredWhileOnlyOtherKeysAreAllowed) {
  Listen('a', "a");
  Listen('b', "b");
  InputSubsystem::RegisteDisableAllKeycodeFunc('b');
  EXPECT_EQ(After("key a tap"), "");
  EXPECT_EQ(After("key b tap"), "b+b-");
  InputSubsystem::ExecuteKeyEvent('a', true, true);
  EXPECT_EQ(After("key c tap"), "");
  InputSubsystem::UnRegisteDisableAllKeycodeFunc();
  EXPECT_EQ(After("key a tap"), "a+a-");
}

}  // namespace
