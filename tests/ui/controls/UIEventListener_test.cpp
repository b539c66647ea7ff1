/*
 * Checks when UIEventListener passes on clicks, presses, hovers, drags and selections, above all
 * while its static switch is off. The fixture puts boxes A and B side by side. Handlers made by
 * Write and Switch append the node's name and a word to one string, which Received hands over and
 * empties, so each expectation covers what came since the last one. Where timing or a
 * half-finished gesture matters, input goes straight to the Input module instead of through the
 * rig's gestures.
 */
#include "ui/controls/UIEventListener.h"

#include "engine/input.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct ListenerTest : testing::Test {
  WidgetRig rig;
  std::string received;
  Ref<UIEventListener> a, b;
  ListenerTest() {
    Module<Layouts>().Put("Test", "Test box fill\n  A box 100x100 at=-100,0\n  B box 100x100 at=100,0\n");
    rig.Make("Test");
    a = UIEventListener::Get(rig.Find("A"));
    b = UIEventListener::Get(rig.Find("B"));
    // The switch is static and a test may leave it off, so it is turned on for each test.
    UIEventListener::SetCanTriggerEvent(true);
  }
  UIEventListener::VoidDelegate Write(std::string text) {
    return [this, text](Ref<Node> node) { received += node->name + text + " "; };
  }
  UIEventListener::BoolDelegate Switch(std::string on, std::string off) {
    return [=, this](Ref<Node> node, bool is) { received += node->name + (is ? on : off) + " "; };
  }
  void Tap(std::string_view name, double wait) {  // UiRig::Click would wait until the next click is allowed
    Module<Input>().FeedTouch(0, TouchPhase::Began, ToScreen(*rig.Find(name)));
    rig.Step(0.01);
    Module<Input>().FeedTouch(0, TouchPhase::Ended, ToScreen(*rig.Find(name)));
    rig.Step(0.01);
    rig.Step(wait);
  }
  std::string Received() { return std::exchange(received, {}); }
};

TEST_F(ListenerTest, ClicksKeepTheirDistance) {
  a->onClick = Write("");
  b->onClick = Write("");
  // A tap adds two steps of 0.01 to its wait, so these clicks come 0.12 and then 0.32 seconds
  // apart. One of the three is dropped.
  Tap("A", 0.1);
  Tap("B", 0.3);
  Tap("B", 0.4);
  EXPECT_EQ(Received(), "A B ");
  UIEventListener::SetCanTriggerEvent(false);
  Tap("A", 0.1);
  UIEventListener::SetCanTriggerEvent(true);
  Tap("A", 0.4);  // an ignored click counts too
  EXPECT_EQ(Received(), "");
  a->ResetClickSpaceTime(9);
  Tap("A", 1.8);
  Tap("A", 0.3);
  EXPECT_EQ(Received(), "A ");
  // Even with 0 as the distance, one of these three taps is dropped; they come 0.22 and 0.12
  // seconds apart.
  a->ResetClickSpaceTime(0);
  Tap("A", 0.2);
  Tap("A", 0.1);
  Tap("A", 0.1);
  EXPECT_EQ(Received(), "A A ");
}

TEST_F(ListenerTest, AReportedPressAlwaysGetsItsEnd) {
  auto& input = Module<Input>();
  a->onPress = Switch("-down", "-up");
  const Vec2 place = ToScreen(a->Node());
  // Each case disturbs A between the press and the lift. The release must be reported exactly
  // once, even if the disturbance already ended the press before the finger lifts. In the locked
  // case, the handler set during the press must not be called for it.
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"switch", [] { UIEventListener::SetCanTriggerEvent(false); }},
      {"area", [&] { a->Node().Get<TouchArea>()->SetEnabled(false); }},
      {"hidden", [&] { a->Node().SetActive(false); }},
      {"locked", [&] { a->ReplaceClickHandler = Write("-locked"); }},
      {"focus", [&] { input.LoseFocus(); }},
  };
  for (const auto& [name, happens] : cases) {
    input.FeedTouch(0, TouchPhase::Began, place);
    rig.Step(0.01);
    happens();
    input.FeedTouch(0, TouchPhase::Ended, place);
    rig.Step(0.1);
    EXPECT_EQ(Received(), "A-down A-up ") << name;
    // Undoes all the disturbances, whichever case ran, so that the next press is reported.
    UIEventListener::SetCanTriggerEvent(true);
    a->Node().Get<TouchArea>()->SetEnabled(true);
    a->Node().SetActive(true);
    a->ReplaceClickHandler = {};
  }
}

// An explanation would stay on the screen for ever if a click opens another one while the mouse moves away.
TEST_F(ListenerTest, AHoverEndsWhileTheSwitchIsOff) {
  a->onHover = Switch("-over", "-left");
  b->onHover = Switch("-over", "-left");
  Module<Input>().FeedMouse(ToScreen(a->Node()));
  rig.Step(0.2);
  UIEventListener::SetCanTriggerEvent(false);
  Module<Input>().FeedMouse(ToScreen(b->Node()));
  rig.Step(0.2);
  // A's hover ends in spite of the switch, but B's does not begin.
  EXPECT_EQ(Received(), "A-over A-left ");
}

TEST_F(ListenerTest, ALockedFeatureAnswersForItsWidgets) {
  for (const auto& one : {a, b}) {
    one->onPress = Switch("-down", "-up");
    // While this handler is set, it gets one call for a gesture, and neither the presses nor A's
    // click are reported.
    one->ReplaceClickHandler = Write("-locked");
  }
  a->onClick = Write("");
  rig.Click("A");
  EXPECT_EQ(Received(), "A-locked ");
  rig.Hold("B", 0.5);  // which only handles presses: at once
  EXPECT_EQ(Received(), "B-locked ");
}

TEST_F(ListenerTest, DragsPassTheSwitchButNothingElse) {
  Vec2 way;
  a->onDrag = [&](Ref<Node>, Vec2 delta) { way = way + delta; };
  a->onDragEnd = Write("-end");
  a->onSelect = Switch("-on", "-off");
  b->onSelect = Switch("-on", "-off");
  UIEventListener::SetCanTriggerEvent(false);
  rig.Drag("A", {100, 40});
  EXPECT_NEAR(way.x, 100, 12);
  EXPECT_NEAR(way.y, 40, 5);
  // The drag and its end arrive although the switch is off, but the selection of A is not
  // reported.
  EXPECT_EQ(Received(), "A-end ");
  UIEventListener::SetCanTriggerEvent(true);
  rig.Click("B");
  // A was selected by the drag even though its "-on" was held back, so selecting B first reports
  // that A lost the selection.
  EXPECT_EQ(Received(), "A-off B-on ");
}

TEST_F(ListenerTest, GuideStepsAreBoundOnceAndAllEndTogether) {
  a->SetGuideStepId(3);
  a->SetGuideStepId(3);
  b->SetGuideStepId(4);
  b->SetGuideStepId(-1);
  const Ref<UIEventListener> gone = UIEventListener::Get(Node::New("C", rig.canvas));
  gone->SetGuideStepId(5);
  // The node goes away with step 5 still bound, so the clearing below must cope with a listener
  // whose node is destroyed.
  DestroyNow(Ref<Node>(&gone->Node()));
  UIEventListener::ClearAllListenerBindingGuideId();
  // The value -1 means that no step is bound.
  EXPECT_EQ(a->GuideStepId(), -1);
  EXPECT_EQ(UIEventListener::GetHierarchyAllPath(rig.Find("A")), "Camera/Test/A");
}

}  // namespace
