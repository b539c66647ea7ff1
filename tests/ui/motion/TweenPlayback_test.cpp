/*
 * Tests the helpers that play the tweens of a layout by group, forwards or backwards, and the
 * screens that wait for them. Small layouts give the tweens known lengths, and the tests read
 * alpha or position at chosen moments. A shared counter shows whether and when a finish callback
 * ran, which differs between the helpers. The last tests cover two screens that follow one
 * another, and the helpers for rounding and sorting.
 */
#include "ui/motion/TweenPlayback.h"

#include "engine/ui/layout.h"
#include "tests/rig/UiRig.h"
#include "ui/ObjectUtil.h"
#include "ui/ScreenTable.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct PlaybackTest : testing::Test {
  UiRig rig;
  Ref<Node> root;
  int finished = 0;
  VoidFunctionCallback finish = [this] { ++finished; };
  void Make(std::string_view text) {
    Module<Layouts>().Put("Test", text);
    root = rig.Make("Test");
    rig.Step();
  }
  float Alpha(std::string_view name) { return FindBelow(*root, name)->Get<Widget>()->color.a; }
};

// Group 1 lasts 0.4 s: A plays from 0 to 0.2 and B, because of its delay, from 0.2 to 0.4. Group 2
// has only C.
constexpr std::string_view kGroups = R"(Test box fill
  A      box 10x10
    ~ alpha 0..1 0.2 group=1
  B      box 10x10
    ~ alpha 0..1 0.2 delay=0.2 group=1
  C      box 10x10
    ~ alpha 0..1 0.2 group=2
)";

TEST_F(PlaybackTest, PlaysOneGroupAndCallsBackWhenTheLongestIsOver) {
  Make(kGroups);
  UICommonUtil::PlayTweenByTarget(root, 1, {.OnFinish = finish});
  // Alphas aren't negative, so a sum of 0 means that both are 0. C belongs to the other group and
  // stays as it is.
  EXPECT_EQ(Alpha("A") + Alpha("B"), 0);
  EXPECT_EQ(Alpha("C"), 1);
  rig.Step(1);
  EXPECT_EQ(Alpha("A") + Alpha("B"), 2);
  EXPECT_EQ(finished, 0);  // playing forwards calls it only if that is forced
  UICommonUtil::PlayTweenByTarget(root, UICommonUtil::kAllGroups, {.Forward = false, .OnFinish = finish});
  rig.Step(0.3);
  // 0.3 s have passed, but the longest tween needs 0.4 s with its delay.
  EXPECT_EQ(finished, 0);
  rig.Step(0.2);
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(Alpha("A") + Alpha("B") + Alpha("C"), 0);
  UICommonUtil::PlayTweenByTarget(root, 3, {.Forward = false, .OnFinish = finish});
  EXPECT_EQ(finished, 2);  // there is no tween to wait for
  UICommonUtil::PlayTweenByTarget({}, 1, {.Forward = false, .OnFinish = finish});
  // Without a root nothing happens at all, whereas a group without tweens calls back at once.
  EXPECT_EQ(finished, 2);
}

TEST_F(PlaybackTest, EachPlayFromTheBeginningIsSeen) {
  Make(kGroups);
  // The two forward plays at the end matter most: the second starts at 0 again although the tween
  // already stands at 1.
  for (const bool forward : {true, false, true, true}) {
    const float start = forward ? 0 : 1;
    UICommonUtil::PlayAnimation(root, forward, finish);
    EXPECT_EQ(Alpha("A"), start);
    rig.Step(0.1);
    EXPECT_NEAR(Alpha("A"), 0.5f, 0.01f);
    rig.Step(0.5);
    EXPECT_EQ(Alpha("A"), 1 - start);
  }
  EXPECT_EQ(finished, 4);
}

TEST_F(PlaybackTest, AGroupsFinishBelongsToItsLastTween) {
  Make(kGroups);
  // Returns how long the group takes, the delay of B and its length: 0.2 + 0.2.
  EXPECT_FLOAT_EQ(UIHelper::PlayTweenWithGroup(root, 1, finish), 0.4f);
  rig.Step(0.3);
  EXPECT_EQ(finished, 0);
  rig.Step(0.2);
  EXPECT_EQ(finished, 1);
  UIHelper::PlayTweenWithGroup(root, 1);
  rig.Step(1);
  // The callback belonged to the first play only; one without a callback doesn't call it again.
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(rig.Problems(), "");
  EXPECT_EQ(UIHelper::PlayTweenWithGroup(root, 7, finish), 0);  // without a tween the caller doesn't wait
  EXPECT_EQ(finished, 2);
  EXPECT_EQ(rig.Problems(), "Test: there is no tween of group 7\n");
}

TEST_F(PlaybackTest, CodeGivesPositionsRelativeToTheParent) {
  Make("Test box fill\n  A box 100x100 dock=l\n    ~ position 10,0..0,0 0.2\n");
  const Ref<Node> a = FindBelow(*root, "A");
  // The box is docked to the left of a canvas 1334 wide, so its centre is at -667 + 50 = -617. The
  // layout's 0,0 means that place, while code gets it relative to the parent's centre.
  EXPECT_EQ(UIHelper::GetTweenPositionTo(a), (Vec3{-617, 0, 0}));
  UIHelper::SetTweenPosition(a->Get<TweenPosition>(), {5, 5, 0}, {50, 5, 0});
  a->Get<TweenPosition>()->Play();
  EXPECT_EQ(a->LocalPosition(), (Vec3{5, 5, 0}));
  // The root has no position tween, and this huge vector says so.
  EXPECT_EQ(UIHelper::GetTweenPositionTo(root), kOne * 2147483648.0f);
}

// A screen whose layout animates its opening and closing.
template <int> struct Moving : UIBase {
  // Keeps the root hidden until ShowUI. The number of the template makes separate types of the
  // same code, as screens are registered and looked up by type.
  void Init(Ref<UIBase> owner, Ref<Node> node, OnDelegateCloseUI) override {
    UIBase::Init(owner, node, {});
    ActiveRoot(false);
  }
  void ShowUI(const Param&) override { ActiveRoot(true); }
  void HideUI() override {
    ActiveRoot(false);
    UIBase::HideUI();
  }
};

TEST_F(PlaybackTest, TheNextScreenWaitsUntilTheLastHasLeft) {
  using A = Moving<1>;
  using B = Moving<2>;
  Module<Layouts>().Put("TestA", "TestA box fill\n  Window box 100x100\n    ~ alpha 0..1 0.2 show\n");
  Module<Layouts>().Put("TestB", "TestB box fill\n");
  // The part of the path after the slash is the name of the layout put above. Both screens must be
  // in the table before they are pushed.
  ScreenTable::Ins().Add(Add<A>(), "GuiPrefab/TestA");
  ScreenTable::Ins().Add(Add<B>(), "GuiPrefab/TestB");
  UISubsystem::PushUIPlugin<A>();
  rig.Step(0.1);
  const Ref<Widget> window = FindBelow(*UISubsystem::GetUI<A>()->GetGameObject(), "Window")->Get<Widget>();
  EXPECT_LT(window->color.a, 1);
  rig.Step(0.3);
  EXPECT_EQ(window->color.a, 1);
  UISubsystem::PushUIPlugin<B>();
  rig.Step(0.15);
  // A needs 0.2 s to fade out and is still there after 0.15 s, although B has been pushed. After
  // 0.4 s they have changed places.
  EXPECT_TRUE(UISubsystem::IsVisible<A>());
  EXPECT_LT(window->color.a, 1);
  rig.Step(0.25);
  EXPECT_FALSE(UISubsystem::IsVisible<A>());
  EXPECT_TRUE(UISubsystem::IsVisible<B>());
}

TEST(ObjectUtil, RoundsAndSorts) {
  EXPECT_FLOAT_EQ(UICommonUtil::GetFloatValue(2.36f, 1), 2.3f);
  // 2.36 loses its second digit, yet 2.396 isn't cut to 2.3: a value this close to the next step
  // goes up.
  EXPECT_FLOAT_EQ(UICommonUtil::GetFloatValue(2.396f, 1), 2.4f);
  // Statuses 1, 0 and 2 add 100, 200 and 300 to the id, here 5, and others add nothing. Sorted
  // upwards, other statuses come first, then 1, 0 and 2, each ordered by id.
  constexpr std::pair<int, int> kSorted[] = {{1, 105}, {0, 205}, {2, 305}, {7, 5}, {-1, 5}};
  for (const auto& [status, sorted] : kSorted) EXPECT_EQ(UICommonUtil::GetSortIDByStatus(status, 5), sorted) << status;
}

}  // namespace
