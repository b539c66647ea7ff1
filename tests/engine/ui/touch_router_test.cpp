/*
 * Checks how touches, the mouse and keys become events on widgets. Each test feeds raw input into
 * Module<Input>() and steps the rig, which lets the router call the Ear on the widgets concerned.
 * All ears append to one shared text, and Received() hands it over and empties it, so an expected
 * string holds everything since the last call, in order, across all widgets. Selection and click
 * timing outlast a single touch, so many tests pause or clear the text between rounds.
 */
#include "engine/ui/touch_router.h"

#include "engine/input.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Records the events that it receives.
struct Heard {
  std::string text;
};
// A handler that logs what it is told. The flags choose its answers to the router's questions, and
// a test may change them between touches.
struct Ear : Component, TouchHandler {
  static constexpr std::string_view kName = "Ear";
  bool drags = false, stops = false, wheels = false, named = false;

  void OnPress(const Pointer&, bool down) override { Write(down ? "down" : "up"); }
  void OnClick(const Pointer&) override { Write("click"); }
  void OnDoubleClick(const Pointer&) override { Write("double"); }
  void OnHover(bool over) override { Write(over ? "hover" : "leave"); }
  // Logs only if it has a name to show. The answer decides whether a resting finger still clicks.
  bool OnTooltip(bool show) override {
    if (named) Write(show ? "tip" : "notip");
    return named;
  }
  // The comma expression logs the steps and yields true. Without wheels nothing is logged, and the
  // refusal lets the wheel go on to a widget around this one.
  bool OnWheel(float steps) override { return wheels && (Write("wheel" + std::to_string(int(steps))), true); }
  bool TakesDrag(Vec2) const override { return drags; }
  bool StopsAtTouch() const override { return stops; }
  void OnDragStart(const Pointer&) override { Write("drag"); }
  void OnDrag(const Pointer& pointer) override { way = way + pointer.delta; }
  // way sums up the deltas since it was last reset, so tests that compare several drags must clear
  // it. Adding 0.5 rounds a drag to the right to whole numbers.
  void OnDragEnd(const Pointer&) override { Write("dragged" + std::to_string(int(way.x + 0.5f))); }
  void OnDragOver(engine::Node& held) override { Write("over-" + held.name); }
  void OnDragOut(engine::Node& held) override { Write("out-" + held.name); }
  void OnDrop(engine::Node& held) override { Write("drop-" + held.name); }
  void OnSelect(bool selected) override { Write(selected ? "selected" : "left"); }
  void OnKey(int code) override { Write(std::string("key-") + char(code)); }
  void OnText(const std::string& text) override { Write("text-" + text); }

  void Write(const std::string& what) { Module<Heard>().text += Node().name + ":" + what + " "; }
  Vec2 way;
};

struct TouchRouterTest : testing::Test {
  WidgetRig rig;
  TouchRouterTest() {
    // A and B lie inside Around, 160 apart, and Free stands alone. Events that A doesn't want can
    // therefore pass to Around, but not to Free.
    Module<Layouts>().Put("Test", R"(Test box fill
  Around  box 300x300 at=-300,0 touch
    A     box 100x100 at=-80,0 touch
    B     box 100x100 at=80,0 touch
  Free    box 100x100 at=300,0 touch
)");
    rig.Make("Test");
    for (const char* name : {"Around", "A", "B", "Free"}) rig.Find(name)->Add<Ear>();
    rig.Step();
  }
  Ear& At(std::string_view name) { return *rig.Find(name)->Get<Ear>(); }
  Vec2 PixelOf(std::string_view name) { return ToScreen(*rig.Find(name)); }
  // Each event gets a step of its own, so the router sees them one by one, 0.01 s apart.
  void Feed(TouchPhase phase, Vec2 pixel, int finger = 0) {
    Module<Input>().FeedTouch(finger, phase, pixel);
    rig.Step(0.01);
  }
  std::string Received() { return std::exchange(Module<::Heard>().text, {}); }
};

TEST_F(TouchRouterTest, AFingerPressesClicksAndDrags) {
  const Vec2 a = PixelOf("A"), b = PixelOf("B"), free = PixelOf("Free");
  // The first point of way is the press, the last one the release, and those between are moves. A
  // drag loses its first 12 units before it starts: 45 gives 33, and the 160 from A to B give 148.
  // The rows build on each other: A is selected by the first tap and stays so until the last row
  // touches free ground.
  struct {
    const char* name;
    bool aDrags, aroundDrags;
    std::vector<Vec2> way;
    std::string received;
  } const cases[] = {
      {"tap", false, false, {a, a}, "A:selected A:down A:up A:click "},
      {"tap that trembles", false, true, {a, a + Vec2{5, 5}}, "A:down A:up A:click "},
      {"slips off by a little", false, false, {a + Vec2{48, 0}, a + Vec2{56, 0}}, "A:down A:up A:click "},
      {"slides off", false, false, {a, free, free}, "A:down A:out-A Free:over-A A:up Free:drop-A "},
      {"slides off and back",
       false,
       false,
       {a, free, a, a},
       "A:down A:out-A Free:over-A Free:out-A A:over-A A:up A:click "},
      {"own drag", true, true, {a, a + Vec2{40, 0}, a + Vec2{45, 0}}, "A:down A:drag A:dragged33 A:up "},
      {"what lies around takes it", false, true, {a, b, b}, "A:down A:up Around:drag Around:dragged148 "},
      {"flick within one frame", false, true, {a, b}, "A:down A:up Around:drag Around:dragged148 "},
      {"free ground", false, false, {{660, 700}, {660, 700}}, "A:left "},
  };
  for (const auto& one : cases) {
    At("A").drags = one.aDrags;
    At("Around").drags = one.aroundDrags;
    for (const char* name : {"A", "Around"}) At(name).way = {};
    Feed(TouchPhase::Began, one.way.front());
    for (std::size_t i = 1; i + 1 < one.way.size(); ++i) Feed(TouchPhase::Moved, one.way[i]);
    Feed(TouchPhase::Ended, one.way.back());
    EXPECT_EQ(Received(), one.received) << one.name;
    // A pause, so that the next tap doesn't count as the second half of a double click.
    rig.Step(0.5);
  }
}

TEST_F(TouchRouterTest, EveryPressGetsItsRelease) {
  // received is what the mishap itself causes while the finger is down. Where it is empty, the
  // release has to bring the missing "up".
  struct {
    const char* name;
    std::function<void()> happens;
    std::string received;
  } const cases[] = {
      {"hidden", [&] { rig.Find("Around")->SetActive(false); }, "A:up A:left "},
      {"scaled away", [&] { rig.Find("Around")->SetLocalScale({}); }, "A:up "},
      {"switched off", [&] { rig.Find("A")->Get<TouchArea>()->SetEnabled(false); }, "A:up "},
      {"deaf", [&] { At("A").SetEnabled(false); }, ""},
      {"focus lost", [&] { Module<Input>().LoseFocus(); }, "A:up "},
      {"covered", [&] { rig.Find("B")->SetLocalPosition({-80, 0, 0}); }, ""},
  };
  const Ref<Node> around = rig.Find("Around"), a = rig.Find("A"), b = rig.Find("B");
  for (const auto& one : cases) {
    Feed(TouchPhase::Began, PixelOf("A"));
    // Drops the selection and the press, which are the same in each round.
    Received();
    one.happens();
    rig.Step();
    EXPECT_EQ(Received(), one.received) << one.name;
    // Everything is back under the finger before it lifts, which would expose a second "up" or a
    // late click.
    around->SetActive(true);
    around->SetLocalScale(kOne);
    a->Get<TouchArea>()->SetEnabled(true);
    rig.Step();
    Feed(TouchPhase::Ended, PixelOf("A"));
    EXPECT_EQ(Received(), one.received.empty() ? "A:up " : "") << one.name;  // only once, and no click
    // These two are undone only after the release, since the deaf and the covered widget must get
    // their "up" in that state.
    a->Get<Ear>()->SetEnabled(true);
    b->SetLocalPosition({80, 0, 0});
    // Hiding takes the selection away and the other mishaps don't, so it is cleared for an equal
    // start.
    Module<TouchRouter>().Select({});
    Received();
  }
}

TEST_F(TouchRouterTest, FingersDontDisturbEachOther) {
  At("Around").drags = true;
  Feed(TouchPhase::Began, PixelOf("A"), 1);
  Feed(TouchPhase::Began, PixelOf("Free"), 2);
  EXPECT_TRUE(Module<TouchRouter>().IsOver(2));
  // The finger is on A, but a widget around the touched one counts as held too.
  EXPECT_TRUE(Module<TouchRouter>().IsHeld(*rig.Find("Around")));
  Feed(TouchPhase::Moved, PixelOf("B"), 1);
  Received();
  DestroyNow(rig.Find("A"));  // the drag continues without the cell on which it began
  Feed(TouchPhase::Moved, PixelOf("B") + Vec2{10, 0}, 1);
  Feed(TouchPhase::Ended, PixelOf("Free"), 2);
  Feed(TouchPhase::Ended, PixelOf("B"), 1);
  // The 10 to the right were taken back before the release, which leaves 160 - 12.
  EXPECT_EQ(Received(), "Free:up Free:click Around:dragged148 ");
  EXPECT_FALSE(Module<TouchRouter>().IsHeld(*rig.Find("Around")));
}

TEST_F(TouchRouterTest, ATouchThatStopsAScrollIsNoClick) {
  At("Around").stops = true;
  rig.Click("A");
  At("Around").stops = false;
  EXPECT_EQ(Received(), "A:selected A:down A:up ");
  Feed(TouchPhase::Began, PixelOf("A"));
  Feed(TouchPhase::Ended, PixelOf("A"));
  Feed(TouchPhase::Began, PixelOf("A"));
  Feed(TouchPhase::Ended, PixelOf("A"));
  EXPECT_EQ(Received(), "A:down A:up A:click A:down A:up A:click A:double ");
  // A press from code brings the events of a tap but leaves the selection alone.
  Module<TouchRouter>().Press(*rig.Find("B"));
  EXPECT_EQ(Received(), "B:down B:up B:click ");
}

// The names of signs, which a mouse shows without a press.
TEST_F(TouchRouterTest, AFingerThatRestsReadsTheTooltipAndDoesntClick) {
  At("Around").drags = true;
  struct {
    const char* name;
    bool named;
    double rests;
    Vec2 way;
    std::string received;
  } const cases[] = {
      {"tap", true, 0.5, {}, "A:down A:up A:click "},
      {"rests", true, 1.1, {3, 0}, "A:down A:tip A:notip A:up "},
      {"nothing to read", false, 1.1, {}, "A:down A:up A:click "},
      {"scrolls on", true, 1.1, {40, 0}, "A:down A:tip A:notip A:up Around:drag Around:dragged28 "},
  };
  // Selects A in advance, so that no row has to expect "A:selected".
  Feed(TouchPhase::Began, PixelOf("A"), 1);
  Feed(TouchPhase::Ended, PixelOf("A"), 1);
  for (const auto& one : cases) {
    // Keeps the taps of two rows from making a double click.
    rig.Step(0.5);
    Received();
    At("A").named = one.named;
    At("Around").way = {};
    Feed(TouchPhase::Began, PixelOf("A"), 1);
    rig.Step(one.rests);
    rig.Step();
    // The finger moves only after its rest. 3 is too short for a drag, while 40 hands the touch to
    // Around, which gets 40 - 12 = 28.
    Feed(TouchPhase::Moved, PixelOf("A") + one.way, 1);
    Feed(TouchPhase::Ended, PixelOf("A") + one.way, 1);
    EXPECT_EQ(Received(), one.received) << one.name;
  }
}

TEST_F(TouchRouterTest, TheMouseHoversAndTurnsItsWheel) {
  auto& input = Module<Input>();
  At("A").named = true;
  input.FeedMouse(PixelOf("A"));
  rig.Step(1.1);
  input.FeedWheel(1);
  rig.Step();
  // The wheel step is missing because neither A nor Around takes wheels yet.
  EXPECT_EQ(Received(), "A:hover A:tip ");
  At("Around").wheels = true;
  input.FeedWheel(-2);
  rig.Step();
  // The cursor is still over A, which declines, so the wheel reaches Around.
  EXPECT_EQ(Received(), "Around:wheel-2 ");
  rig.Find("A")->SetActive(false);  // without a movement of the mouse
  rig.Step(0.2);
  EXPECT_EQ(Received(), "A:notip A:leave Around:hover ");
  input.captured = true;  // there is no cursor
  rig.Step(0.2);
  input.FeedWheel(1);
  rig.Step();
  // The wheel step fed while the cursor was captured reaches nobody, although Around takes wheels.
  EXPECT_EQ(Received(), "Around:leave ");
  EXPECT_FALSE(Module<TouchRouter>().IsOver(0));
  input.captured = false;
  rig.Step(0.2);
  EXPECT_EQ(Received(), "Around:hover ");
  input.LoseFocus();
  rig.Step(0.2);
  EXPECT_EQ(Received(), "Around:leave ");
}

TEST_F(TouchRouterTest, KeysGoToTheLastTouchedWidget) {
  auto& input = Module<Input>();
  rig.Click("A");
  rig.Click("B");
  Received();
  input.FeedKey('x', true);
  input.FeedText("好");
  rig.Step();
  EXPECT_EQ(Received(), "B:key-x B:text-好 ");
  rig.Find("Around")->SetActive(false);
  rig.Step();
  input.FeedText("y");
  rig.Step();
  // Hiding a parent ends the selection, and the text that follows has no receiver.
  EXPECT_EQ(Received(), "B:left ");
}

TEST_F(TouchRouterTest, AHoleLetsFingersThrough) {
  const Ref<TouchArea> mask = rig.Find("Around")->Get<TouchArea>();
  // Moves Around in front of Free, which would otherwise get the finger first.
  mask->Node().SetSiblingIndex(9);
  mask->SetSize({2000, 2000});
  EXPECT_EQ(TouchAt(PixelOf("Free")), mask);
  // The hole is relative to Around at -300, so Free at 300 has its centre at 600, in the middle of
  // 550 to 650. The point 60 further on lies outside.
  mask->hole = {550, -50, 100, 100};
  EXPECT_EQ(TouchAt(PixelOf("Free")), rig.Find("Free")->Get<TouchArea>());
  EXPECT_EQ(TouchAt(PixelOf("Free") + Vec2{60, 0}), mask);
}

}  // namespace
