/*
 * Drives buttons, toggles and sliders through touches and checks what they show and report. Each
 * test writes a small layout, where indentation makes children, and builds it with Make before it
 * looks up controls by name. Touches then go through the input module or the rig's helpers, and
 * time is stepped so that animations can finish before the results are read.
 */
#include "engine/input.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/controls/toggle.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct ControlsTest : testing::Test {
  WidgetRig rig;
  void Make(std::string_view text) {
    Module<Layouts>().Put("Test", text);
    rig.Make("Test");
    rig.Step(0.2);
  }
  template <class C> C& At(std::string_view name) { return *rig.Find(name)->Get<C>(); }
  void Feed(TouchPhase phase, std::string_view name) {
    // The touch lands on the named node but is always finger 0, so Began on one node and Moved on
    // another is a single finger sliding away.
    Module<Input>().FeedTouch(0, phase, ToScreen(*rig.Find(name)));
    rig.Step(0.4);
  }
};

// ---- buttons

TEST_F(ControlsTest, AButtonShowsItsStateOnAllItsTargets) {
  Make(R"(Test box fill
  Buy      button 200x60 look=up pressed=down
    Icon   sprite 40x40 look=coin pressed=coin2 disabled=lock
  Other    button 100x60 at=0,200
)");
  // Joins both sprites, since the button also has to switch the Icon below it.
  const auto looks = [&] { return At<Sprite>("Buy").sprite + " " + At<Sprite>("Icon").sprite; };
  Feed(TouchPhase::Began, "Buy");
  EXPECT_EQ(looks(), "down coin2");
  EXPECT_LT(At<Widget>("Buy").color.r, 0.9f);
  EXPECT_LT(rig.Find("Buy")->LocalScale().x, 1);
  // The finger is still down but has left the button, which must look released at once.
  Feed(TouchPhase::Moved, "Other");
  EXPECT_EQ(looks(), "up coin");
  EXPECT_EQ(At<Widget>("Buy").color, Color());
  EXPECT_EQ(rig.Find("Buy")->LocalScale(), kOne);
  Feed(TouchPhase::Ended, "Other");
  At<Button>("Buy").SetIsEnabled(false);
  // Buy names no disabled sprite and keeps its normal one, while Icon has a lock.
  EXPECT_EQ(looks(), "up lock");
  EXPECT_EQ(TouchAt(ToScreen(*rig.Find("Buy"))), nullptr);
  // Copied while disabled, so the copy must know its normal look and not take the lock or the
  // dimmed state for it.
  const Ref<Node> copy = Clone(*rig.Find("Buy"), rig.canvas);
  copy->Get<Button>()->SetIsEnabled(true);
  rig.Step(0.4);
  EXPECT_EQ(copy->Get<Sprite>()->sprite + FindBelow(*copy, "Icon")->Get<Sprite>()->sprite, "upcoin");
  EXPECT_EQ(copy->Get<Widget>()->color, Color());
}

TEST_F(ControlsTest, ADropDownClosesAfterATouchOutside) {
  Make(R"(Test box fill
  Open     button 200x60
    Arrow  sprite 20x20
      ~ scale 1..2 0.1 group=55
  Buy      button 200x60 at=0,-200
  List     box 200x100 at=0,200 touch dropdown hidden
    One    button 200x50
)");
  rig.Click("Open");
  const Ref<Node> list = FindInTree(*rig.canvas, "List");
  // Does the work of a click handler; the list doesn't open by itself.
  list->SetActive(true);
  rig.Click("One");
  EXPECT_TRUE(list->Active());
  rig.Step(0.3);
  EXPECT_EQ(rig.Find("Arrow")->LocalScale().x, 2);
  // Open was clicked before the list appeared, and a touch on it doesn't count as outside, unlike
  // the one on Buy. If the list closed here, a handler that toggles it would open it again.
  rig.Click("Open");
  EXPECT_TRUE(list->Active()) << "the button's handler decides whether it closes";
  rig.Click("Buy");
  EXPECT_FALSE(list->Active());
  rig.Step(0.3);
  EXPECT_EQ(rig.Find("Arrow")->LocalScale().x, 1);
}

TEST_F(ControlsTest, CodeCanChangeAButtonPermanently) {
  Make("Test box fill\n  Buy button 200x60 look=up pressed=down\n");
  const Color red{1, 0, 0, 1};
  // Set directly on the sprite, past the button, and still there after a press and release: the
  // button mustn't bring back the values from the layout.
  At<Sprite>("Buy").color = red;
  At<Sprite>("Buy").sprite = "sold";
  rig.Hold("Buy", 0.3);
  rig.Step(0.4);
  EXPECT_EQ(At<Sprite>("Buy").color, red);
  EXPECT_EQ(At<Sprite>("Buy").sprite, "sold");
  Feed(TouchPhase::Began, "Buy");
  // Changes what the button returns to; the pressed sprite stays in view until the press ends.
  At<Button>("Buy").SetNormalSprite("free");
  EXPECT_EQ(At<Sprite>("Buy").sprite, "down");
  rig.Find("Buy")->SetActive(false);  // while it is held
  rig.Step();
  // Include::All is needed to find the button while it is inactive. It gets no release for the
  // press, yet has to come back in its normal state.
  rig.canvas->GetBelow<Button>(Include::All)->Node().SetActive(true);
  EXPECT_EQ(At<Sprite>("Buy").sprite, "free");
  EXPECT_EQ(At<Sprite>("Buy").color, red);
}

// ---- toggles

TEST_F(ControlsTest, OneToggleOfAGroupIsOn) {
  Make(R"(Test box fill
  A    toggle at=-100,0 group=1 on
  B    toggle at=0,0 group=1
  C    toggle at=100,0 group=2 on
  Free toggle at=0,100 "=Again"
)");
  const auto on = [&] {
    std::string names;
    for (const char* name : {"A", "B", "C", "Free"})
      if (At<UIToggle>(name).Value()) names += name;
    return names;
  };
  std::string received;
  for (const char* name : {"A", "B"})
    At<UIToggle>(name).onChange = [&](Ref<UIToggle> t) { received += t->Node().name + (t->Value() ? "+" : "-"); };
  EXPECT_EQ(on(), "AC");
  rig.Click("B");
  rig.Click("B");  // one toggle of the group must stay on
  EXPECT_EQ(on(), "BC");
  // A goes off before B goes on, and the second click on B reports nothing.
  EXPECT_EQ(received, "A-B+");
  EXPECT_EQ(At<UIToggle>("A").activeSprite->color.a, 0);
  EXPECT_EQ(At<UIToggle>("B").activeSprite->color.a, 1);
  At<UIToggle>("B").optionCanBeNone = true;
  rig.Click("B");
  // A touch on the label counts for the toggle above it.
  rig.Click("Free/Label");
  EXPECT_EQ(on(), "CFree");
  // The second copy brings a C that is on in group 2; if groups reached across screens, it would
  // turn off the first C.
  const Ref<Node> other = rig.Make("Test");  // groups belong to one screen
  EXPECT_EQ(on(), "CFree");
  other->SetActive(false);
  At<UIToggle>("Free").SetText("Never");
  EXPECT_EQ(rig.Text("Free"), "Never");
}

TEST_F(ControlsTest, ATogglesChangeCanBeRefused) {
  Make("Test box fill\n  A toggle\n");
  bool allowed = false;
  int asked = 0;
  // Asked for a click and for SetValue alike, hence the count of two.
  At<UIToggle>("A").CanTriggerToggle = [&] { return ++asked, allowed; };
  rig.Click("A");
  At<UIToggle>("A").SetValue(true);
  EXPECT_FALSE(At<UIToggle>("A").Value());
  EXPECT_EQ(asked, 2);
  allowed = true;
  rig.Click("A");
  EXPECT_TRUE(At<UIToggle>("A").Value());
}

// ---- sliders

TEST_F(ControlsTest, ASliderFollowsTheFinger) {
  Make(R"(Test box fill
  Sound slider 336x36
  Steps slider 336x36 at=0,100 steps=5
  Power slider 36x336 at=300,0 from=bottom
  Exp   bar 300x10 at=0,200 value=0.3
)");
  int finished = 0;
  float received = -1;
  At<Slider>("Sound").onChange = [&](float value) { received = value; };
  At<Slider>("Sound").onDragFinished = [&] { ++finished; };
  rig.Click("Sound");
  EXPECT_NEAR(At<Slider>("Sound").Value(), 0.5f, 0.01f);
  // The handle travels 336 - 36 = 300, so 75 from the middle gives 0.5 + 75 / 300 = 0.75.
  rig.Drag("Sound", {75, 0});
  EXPECT_NEAR(received, 0.75f, 0.01f);
  rig.Drag("Sound", {900, 0});
  EXPECT_EQ(received, 1);
  // The plain click counts as a finished drag too, besides the two real ones.
  EXPECT_EQ(finished, 3);
  // Moving across the track leaves the value alone.
  rig.Drag("Sound", {0, 90});
  EXPECT_EQ(received, 1);
  // 0.5 + 60 / 300 = 0.7, and the nearest of the five steps 0, 0.25, 0.5, 0.75 and 1 is 0.75.
  rig.Drag("Steps", {60, 0});
  EXPECT_EQ(At<Slider>("Steps").Value(), 0.75f);
  rig.Drag("Power", {0, -75});
  EXPECT_NEAR(At<Slider>("Power").Value(), 0.25f, 0.01f);
  // A bar only shows a value and lets touches through.
  EXPECT_EQ(TouchAt(ToScreen(*rig.Find("Exp"))), nullptr);
  EXPECT_EQ(rig.Problems(), "");
}

}  // namespace
