/*
 * Checks when the steps of a routine run and what ends it early. Steps are queued up front and
 * carried out by engine.Step, each adding a word to the log, so the log shows how far a routine
 * has come.
 */
#include "engine/routine.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Routines : testing::Test {
  Engine engine;
  std::string log;
  std::function<void()> Say(std::string word) {
    return [this, word] { log += word + " "; };
  }
};

TEST_F(Routines, WaitForFramesTimeAndConditions) {
  bool ready = false;
  Routine routine(engine);
  routine.Do(Say("a")).Do(Say("b")).NextFrame().Do(Say("c")).FrameEnd().Do(Say("d"));
  routine.Wait(0.25).Do(Say("e")).Until([&] { return ready; }).Do(Say("f"));
  // The wait of 0.25 s starts in the third step, after "d". Three steps of 0.1 s are needed to
  // pass it, so "e" appears in the sixth.
  const char* expected[] = {"a b ", "a b c ", "a b c d ", "a b c d ", "a b c d ", "a b c d e ", "a b c d e "};
  for (const char* words : expected) {
    engine.Step(0.1);
    EXPECT_EQ(log, words);
  }
  ready = true;
  // Setting the flag does nothing by itself, as the condition is looked at during a step.
  EXPECT_FALSE(routine.Done());
  engine.Step(0.1);
  EXPECT_EQ(log, "a b c d e f ");
  EXPECT_TRUE(routine.Done());
}

TEST_F(Routines, EndWithTheirOwnerAStopOrAnError) {
  const Ref<Node> owner = Node::New();
  // The handle is dropped at once, yet the routine runs on until its owner is destroyed by one of
  // its own steps.
  Routine(*owner).Do(Say("a")).Do([&] { DestroyNow(owner); }).Do(Say("never"));
  Routine stopped(engine);
  stopped.Do([&] { stopped.Stop(); }).Do(Say("never"));
  // The exception ends this routine but must not leave engine.Step.
  Routine(engine).Do([] { throw std::runtime_error("expected by a test"); }).Do(Say("never"));
  engine.Step(0.1);
  engine.Step(0.1);
  EXPECT_EQ(log, "a ");
}

}  // namespace
}  // namespace engine
