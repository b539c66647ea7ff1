/*
 * Plays timed scripts and recorded events into Input and checks what arrives. InputScript::Play()
 * hands on the events that are due, input shows after Engine::Step(), and other commands go to the
 * callback as text.
 */
#include "engine/input_script.h"

#include "engine/engine.h"
#include "engine/input.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(InputScript, PlaysEventsInTheirTime) {
  Engine engine;
  Input& input = Module<Input>();
  // The lines are out of time order. The shot has a space inside its name and more before the
  // comment, and must arrive last, at time 2, as "shot a b.png".
  InputScript script("# drive\n 2 shot a b.png   # a picture\n0.5 key w tap\n1 touch 2 down 10 20.5\n\n");
  std::string commands;
  const Callback<void(const std::string&)> command = [&](const std::string& text) { commands += text; };
  script.Play(0.5, command);
  engine.Step(0.1);
  EXPECT_TRUE(input.Pressed('w') && input.Released('w'));
  script.Play(1.9, command);
  engine.Step(0.1);
  EXPECT_EQ(input.Touches()[0].position, (Vec2{10, 20.5f}));
  EXPECT_FALSE(script.Done());
  script.Play(2, command);
  EXPECT_EQ(commands, "shot a b.png");
  EXPECT_TRUE(script.Done());
  EXPECT_THROW(InputScript("now key w tap"), std::runtime_error);
  EXPECT_THROW(InputScript("1 key nothing tap").Play(1, command), std::runtime_error);
}

// A recorded session can be played back in another engine.
TEST(InputScript, ReplaysRecordedInput) {
  std::vector<std::string> message;
  {
    Engine engine;
    Input& input = Module<Input>();
    // Events are reported as they are fed, so this engine needs no Step().
    input.onEvent = [&](const std::string& event) { message.push_back(event); };
    input.FeedKey(key::Mouse2, true);
    input.FeedKey(key::Left, true);
    // In a script # starts a comment, but here it is a key that must survive as text, like the two
    // spaces in "a  b" below.
    input.FeedKey('#', true);
    input.FeedTouch(1, TouchPhase::Began, {0.1f, 700});
    input.FeedMouse({12, 1e-3f});
    input.FeedWheel(-1.5f);
    input.FeedAxis("LeftX", 0.7f);
    input.FeedText("a  b");
    input.LoseFocus();
    input.GainFocus();
  }
  EXPECT_EQ(message[1], "key left down");
  Engine engine;
  std::vector<std::string> again;
  Module<Input>().onEvent = [&](const std::string& event) { again.push_back(event); };
  for (const std::string& event : message) EXPECT_TRUE(PlayInput(event)) << event;
  EXPECT_EQ(again, message);
  EXPECT_FALSE(PlayInput("shot a.png"));
}

}  // namespace
}  // namespace engine
