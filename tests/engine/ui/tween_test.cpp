/*
 * Checks UI tweens, first as single components and then as the "~" lines of a layout that
 * UIPlayTween or a button plays. Each test stores a small layout under one name, builds it through
 * the rig and finds its nodes by name. It then plays or samples tweens and steps the rig's clock,
 * so the expected values follow from duration, delay and elapsed time. Callback counters show that
 * a run reports its end once.
 */
#include "engine/ui/tween_kinds.h"

#include "engine/particles/system.h"
#include "engine/render/build_list.h"
#include "engine/ui/arrange.h"
#include "engine/ui/layout.h"
#include "engine/ui/play_tween.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct TweenTest : testing::Test {
  WidgetRig rig;
  Ref<Node> root;
  // The text has to be stored before the rig builds the layout, which is found by its name. The
  // step afterwards runs one frame, so tests read positions only after it.
  void Make(std::string_view text) {
    Module<Layouts>().Put("Test", text);
    root = rig.Make("Test");
    rig.Step();
  }
  Ref<Node> At(std::string_view name) { return FindBelow(*root, name); }
  float X(std::string_view name) { return At(name)->LocalPosition().x; }
};

TEST_F(TweenTest, RunsFromItsStartToItsEndAndBack) {
  Make("Test box fill\n  A box 10x10\n");
  int finished = 0;
  const Ref<TweenPosition> tween = At("A")->Add<TweenPosition>();
  tween->to = {100, 0, 0};
  tween->duration = 0.5f;
  tween->delay = 0.1f;
  tween->onFinished = [&] { ++finished; };
  tween->Play();
  rig.Step(0.1);
  EXPECT_NEAR(X("A"), 0, 1e-4f);
  // The delay is used up, so 0.2 of 0.5 seconds give 40 of 100 units. The tolerance of 7 units
  // equals 0.035 seconds of movement.
  rig.Step(0.2);
  EXPECT_NEAR(X("A"), 40, 7);
  rig.Step(0.4);
  EXPECT_EQ(X("A"), 100);
  EXPECT_EQ(finished, 1);
  EXPECT_FALSE(tween->Enabled());
  // The delay doesn't apply again: 0.2 seconds back from 100 give 60, whereas another delay of 0.1
  // would leave it at 80.
  tween->Play(false);
  rig.Step(0.2);
  EXPECT_NEAR(X("A"), 60, 7);
  tween->Play(true);  // reverses from its current position
  rig.Step(0.1);
  EXPECT_NEAR(X("A"), 80, 7);
  // An inactive node's tween stands still and reports no end, however much time passes. Once
  // active again, it needs only 0.1 seconds for the rest from about 80 to 100.
  At("A")->SetActive(false);
  rig.Step(1);
  EXPECT_EQ(finished, 1);
  At("A")->SetActive(true);
  rig.Step(0.3);
  EXPECT_EQ(finished, 2);
  tween->Play(false);
  tween->ResetToBeginning();  // to the beginning of the reverse direction
  EXPECT_EQ(X("A"), 100);
  tween->style = Tween::Style::PingPong;
  tween->Play(true);
  rig.Step(0.3);  // on its way back
  // The value is falling here, yet the reset leads to 0, because the tween was played forwards.
  tween->ResetToBeginning();
  EXPECT_EQ(X("A"), 0);
}

TEST_F(TweenTest, BeginStartsFromTheCurrentValue) {
  Make("Test box fill\n  A sprite 10x10 look=dim\n");
  At("A")->Get<Widget>()->color.a = 0.5f;
  const Ref<TweenAlpha> tween = BeginTween<TweenAlpha>(At("A"), 0.2f, 0.0f);
  // Half of the way from 0.5 to 0 is 0.25. A tween that started from full alpha would be at 0.5,
  // outside the tolerance.
  rig.Step(0.1);
  EXPECT_NEAR(At("A")->Get<Widget>()->color.a, 0.25f, 0.09f);
  // A second call reuses the node's tween, and a duration of 0 sets the end value at once, without
  // a step.
  EXPECT_EQ(BeginTween<TweenAlpha>(At("A"), 0, 1.0f), tween);
  EXPECT_EQ(At("A")->Get<Widget>()->color.a, 1);
  EXPECT_FALSE(tween->Enabled());
  EXPECT_FALSE(BeginTween<TweenAlpha>(Ref<Node>(), 1, 1.0f));
}

TEST_F(TweenTest, EachKindChangesItsOwn) {
  Make(R"(Test box fill
  Bar        bar 100x10
    ~ fill 0..1 1
    ~ color #000000..#ff0000 1
  Lines      col 100x300 top
    Box      box 100x40
      ~ height 40..80 1
    Next     box 100x40
  Group      box 100x100
    A        box 10x10
    B        box 10x10
)");
  const float next = At("Next")->LocalPosition().y;
  const Ref<Node> inner = Node::New("Inner", At("A"));
  inner->Add<Panel>();
  inner->Add<Widget>();
  // Sampling sets the values directly, so no tween has to be played or timed.
  for (const Ref<Tween>& tween : TweensBelow(root)) tween->Sample(0.5f);
  rig.Step();
  EXPECT_EQ(At("Bar")->Get<Sprite>()->fillAmount, 0.5f);
  EXPECT_EQ(At("Bar")->Get<Widget>()->color, (Color{0.5f, 0, 0, 1}));
  // Half of 40 to 80 makes the box 60 high, 20 more than before, which pushes the next line down
  // by 20.
  EXPECT_EQ(At("Next")->LocalPosition().y, next - 20);

  const auto alphas = [&] {
    return Vec3{At("A")->Get<Widget>()->color.a, inner->Get<Widget>()->color.a, inner->Get<Panel>()->alpha};
  };
  TweenAlphaPanel::Begin(root, 0, 0.5f);  // all panels
  EXPECT_EQ(alphas(), (Vec3{1, 1, 0.5f}));
  EXPECT_EQ(root->Get<Panel>()->alpha, 0.5f);
  DestroyNow(At("Group")->Get<Widget>());
  At("Group")->Add<TweenCanvasAlpha>()->Grouped = true;
  TweenCanvasAlpha::Begin(At("Group"), 0, 0.25f);
  EXPECT_EQ(alphas(), (Vec3{0.25f, 1, 0.5f}));  // its children fade, too
  EXPECT_EQ(TweenAlphaEx::Begin(At("B"), 0, 0)->group, 9);

  const Ref<Node> holder = Node::New("Holder", root), panel = Node::New("Panel", holder);
  panel->Add<Panel>();
  const Ref<Widget> first = Node::New("First", panel)->Add<Widget>();
  // The holder has neither a panel nor a widget of its own, so the target must be found below it.
  TweenAlphaEx::Begin(holder, 0, 0.5f);
  EXPECT_EQ(panel->Get<Panel>()->alpha, 0.5f) << "everything in the panel fades, not only its first widget";
  EXPECT_EQ(first->color.a, 1);
}

TEST_F(TweenTest, StartsEffectsAfterTheirDelay) {
  Module<FrameBuilder>().waits = false;  // as if the frame were displayed
  Make("Test box fill\n  Fx box 10x10\n");
  const Ref<ParticleSystem> system = Node::New("Dots", At("Fx"))->Add<ParticleSystem>();
  system->rateOverTime = 100;
  const Ref<TweenPlayParticle> tween = At("Fx")->Add<TweenPlayParticle>();
  // Both times add up to 0.3 seconds: no particle may exist after 0.25, but some must after 0.45.
  tween->Start(0.2f, 0.1f);
  rig.Step(0.25);
  EXPECT_EQ(system->Count(), 0);
  rig.Step(0.2);
  EXPECT_GT(system->Count(), 0);
  tween->Play(false);  // the reverse direction only stops the effect
  rig.Step(0.4);
  // Removes the particles that are still alive. If the system still emitted, 0.4 seconds at a rate
  // of 100 would bring about 40 new ones.
  system->Clear();
  rig.Step(0.4);
  EXPECT_EQ(system->Count(), 0);
}

TEST_F(TweenTest, LayoutLinesMoveWithTheScreen) {
  Make(R"(Test box fill
  Left     box 100x100 dock=l off=20,0
    ~ position -140,0..0,0 0.2 show ease=QuadEaseOut
    ~ alpha 0..1 0.1 show delay=0.1
  Arrow    box 10x10
    ~ position 0,-5..0,5 0.3 pingpong
  Waits    box 10x10
    ~ scale 0..1 0.2 group=3
)");
  EXPECT_EQ(rig.Problems(), "");
  // The left edge of the screen, plus the offset, plus half of the box's width: -597. The tween's
  // positions are relative to this place.
  const float home = -667 + 20 + 50;
  EXPECT_EQ(X("Left"), home);
  EXPECT_EQ(At("Waits")->LocalScale(), kOne);  // until code starts the tween
  const float arrow = At("Arrow")->LocalPosition().y;
  rig.Step();
  EXPECT_NE(At("Arrow")->LocalPosition().y, arrow);

  int finished = 0;
  const Ref<UIPlayTween> play = root->Get<UIPlayTween>();
  play->onFinished = [&] { ++finished; };
  play->Play(true);
  EXPECT_EQ(X("Left"), home - 140);
  rig.Step(0.1);
  EXPECT_GT(X("Left"), home - 140);
  // The alpha tween has only just used up its delay, while the position is already moving.
  EXPECT_NEAR(At("Left")->Get<Widget>()->color.a, 0, 1e-4f);
  rig.Step(0.2);
  EXPECT_EQ(X("Left"), home);
  EXPECT_EQ(At("Left")->Get<Widget>()->color.a, 1);
  // Two tweens have run, but the end is reported once, after both.
  EXPECT_EQ(finished, 1);
  play->Play(false);
  rig.Step(0.3);
  EXPECT_EQ(finished, 2);
  Arrange(*root, root->Get<Widget>()->size);  // a new layout doesn't reset the position
  EXPECT_EQ(X("Left"), home - 140);
  play->Play(true);
  rig.Step(0.3);
  play->Play(false);
  root->SetActive(false);  // before the tween has ended
  rig.Step();
  // The third end is that of the full run forwards. The fourth belongs to the run that hiding the
  // screen cut short, so code waiting for the callback isn't left hanging.
  EXPECT_EQ(finished, 4);
}

TEST_F(TweenTest, AScreenOpensTheSameWayHoweverItWasHidden) {
  Make(R"(Test box fill
  Window  box 100x100
    ~ scale 0.5..1 0.2 show
  Later   box 100x100
    ~ scale 0.5..1 0.2 show
)");
  const auto size = [this](const char* name) { return At(name)->LocalScale().x; };
  const Ref<UIPlayTween> play = root->Get<UIPlayTween>();
  play->Play(true);
  rig.Step(0.3);
  root->SetActive(false);  // without its animation
  root->SetActive(true);
  play->Play(true);
  // Hiding left the scale at 1, so playing has to go back to the start of the range at once.
  EXPECT_EQ(size("Window"), 0.5f);
  rig.Step(0.3);
  EXPECT_EQ(size("Window"), 1);

  play->Play(false);
  rig.Step(0.3);
  EXPECT_EQ(size("Later"), 0.5f);
  root->SetActive(false);
  At("Later")->SetActive(false);
  root->SetActive(true);
  play->Play(true);
  rig.Step(0.3);
  At("Later")->SetActive(true);  // while the screen is open
  // This box was inactive while the others opened and had been left at 0.5. It must appear at its
  // full size without a further step.
  EXPECT_EQ(size("Later"), 1);
}

TEST_F(TweenTest, BadLayoutLinesAreReported) {
  Make(R"(Test box fill
  A        box 10x10
    ~ scale 0.8 0.2
    ~ size 0..1 0.2
    ~ position 8..0 0.2
    ~ alpha 0..1 0.2 ease=Sudden
)");
  EXPECT_EQ(rig.Problems(), R"(Test:2: "scale 0.8 0.2" is no tween: PROPERTY FROM..TO SECONDS (A)
Test:2: "size 0..1 0.2" is no tween: PROPERTY FROM..TO SECONDS (A)
Test:2: "position 8..0 0.2" is no tween: PROPERTY FROM..TO SECONDS (A)
Test:2: "ease=Sudden" has no meaning for a tween (A)
)");
}

TEST_F(TweenTest, AClickPlaysTheButtonsTweensToAndFro) {
  Make(R"(Test box fill
  Open     button 100x60 plays=2
    Arrow  box 10x10
      ~ rotate 0..180 0.1 group=2
      ~ scale 1..2 0.1 group=1
)");
  const auto turn = [&] { return std::lround(At("Arrow")->LocalEuler().z); };
  // Each click reverses the turn, and 0.3 seconds are enough for a tween of 0.1. The scale stays
  // as it is, since its group 1 isn't the one that the button plays.
  for (const int expected : {180, 0, 180}) {
    rig.Click("Open");
    rig.Step(0.3);
    EXPECT_EQ(turn(), expected);
  }
  EXPECT_EQ(At("Arrow")->LocalScale(), kOne);
  At("Open")->Get<UIButtonTween>()->invalidFlag = true;
  rig.Click("Open");
  rig.Step(0.3);
  EXPECT_EQ(turn(), 180);
}

}  // namespace
