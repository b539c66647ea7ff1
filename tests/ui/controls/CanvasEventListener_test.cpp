/*
 * Checks which fingers CanvasEventListener regards as pressed and what its handlers receive. The
 * fixture lays out one Fire box, feeds touches to the Input module and steps the rig after each
 * one, while handlers made by Write append their word and the finger number to a string. The
 * finger lookup and the event switch are static, so they are not tied to one listener.
 */
#include "ui/controls/CanvasEventListener.h"

#include "engine/input.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct CanvasListenerTest : testing::Test {
  WidgetRig rig;
  std::string received;
  Ref<Node> fire;
  CanvasListenerTest() {
    Module<Layouts>().Put("Test", "Test box fill\n  Fire box 100x100\n");
    rig.Make("Test");
    fire = rig.Find("Fire");
  }
  auto Write(std::string text) {
    return [this, text](Ref<Node>, int finger, Vec2) { received += text + std::to_string(finger) + " "; };
  }
  void Feed(int finger, TouchPhase phase, Vec2 by = {}) {
    Module<Input>().FeedTouch(finger, phase, ToScreen(*fire) + by);
    rig.Step(0.01);
  }
};

TEST_F(CanvasListenerTest, ALiftedFingerIsForgotten) {
  using L = CanvasEventListener;
  const Ref<L> full = L::Get(fire);
  Feed(1, TouchPhase::Began);
  EXPECT_FALSE(L::IsFingerIDTouch(1));  // there is no handler for presses
  Feed(1, TouchPhase::Ended);
  full->onDown = Write("down");
  // The destroyed case has to stay last, because it removes the box that the other cases press.
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"lifted", [&] { Feed(1, TouchPhase::Ended); }},
      {"switch",
       [&] {
         L::SetCanTriggerEvent(false);
         Feed(1, TouchPhase::Ended);
         L::SetCanTriggerEvent(true);
       }},
      {"focus",
       [&] {
         Module<Input>().LoseFocus();
         rig.Step(0.01);
       }},
      {"hidden",
       [&] {
         fire->SetActive(false);
         rig.Step(0.01);
         fire->SetActive(true);
       }},
      {"destroyed", [&] { DestroyNow(fire); }},
  };
  for (const auto& [name, end] : ends) {
    // Lifts the finger left down by the previous case; losing focus and hiding the box feed no end
    // of the touch.
    Feed(1, TouchPhase::Ended);
    Feed(1, TouchPhase::Began);
    EXPECT_TRUE(L::IsFingerIDTouch(1)) << name;
    end();
    EXPECT_FALSE(L::IsFingerIDTouch(1)) << name;
  }
}

TEST_F(CanvasListenerTest, HandlersLearnTheFinger) {
  const Ref<CanvasEventListener> full = CanvasEventListener::Get(fire);
  full->onDown = Write("down");
  full->onUp = Write("up");
  full->onClick = Write("click");
  // An exception from one handler must not stop later events: drag3 still arrives.
  full->onBeginDrag = [](Ref<Node>, int, Vec2) { throw std::runtime_error("as bugs do"); };
  full->onDrag = Write("drag");
  full->onEndDrag = Write("end");
  // A simple listener on the same node gets the click too, after the full one.
  CanvasSimpleEventListener::Get(fire)->onClick += Write("second");
  Feed(2, TouchPhase::Began);
  Feed(2, TouchPhase::Ended);
  EXPECT_EQ(std::exchange(received, {}), "down2 up2 click2 second2 ");
  Feed(3, TouchPhase::Began);
  Feed(3, TouchPhase::Moved, {60, 0});
  CanvasEventListener::SetCanTriggerEvent(false);
  // With the switch off, this move, the end of the drag and a click go unreported. Only the
  // release still comes.
  Feed(3, TouchPhase::Moved, {90, 0});
  Feed(3, TouchPhase::Ended, {90, 0});
  EXPECT_EQ(received, "down3 drag3 up3 ");  // the press was reported
}

}  // namespace
