/*
 * Tests a pointer that turns until it is given targets, pauses at each of them and stops at the
 * last. StartAnimationByProportion sets it turning, Stop hands it a list of angles with item
 * indices, and two handlers record what happens on the way. Time passes only through the rig, so
 * the tests decide how long it turns.
 */
#include "ui/motion/TurntableAnimation.h"

#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"
#include "widgets/Widgets.h"

#include <gtest/gtest.h>

namespace turntable_test {

using namespace engine;

struct Turntable : testing::Test {
  WidgetRig rig;
  Ref<Node> root;
  Ref<TurntableAnimation> pointer;
  std::vector<int> shot;
  std::vector<float> angles;  // the angle at each stop
  int stops = 0;

  // The four boxes lie at different distances, which shows that only their direction counts for
  // the angle. The pointer starts at 90, the angle to which Reset has to return.
  Turntable() {
    RegisterWidgets();
    Module<Layouts>().Put(
        "Test",
        "Test box fill\n"
        "  East box 10x10 at=100,0\n  North box 10x10 at=0,80\n  West box 10x10 at=-60,0\n  South box 10x10 at=0,-70\n"
        "  Pointer box+TurntableAnimation 40x40 turn=90\n");
    root = rig.Make("Test");
    pointer = FindBelow(*root, "Pointer")->Get<TurntableAnimation>();
    // Index and angle are stored together, so that shot and angles stay in step.
    pointer->TargetOnShootHandler = {*pointer, [this](const TurntablTargetParameter& target) {
                                       shot.push_back(target.ItemIndex);
                                       angles.push_back(pointer->Node().LocalEuler().z);
                                     }};
    pointer->AnimationOnStopHandler = {*pointer, [this] { ++stops; }};
  }
  float AngleOf(const char* name) const { return pointer->GetAngle(FindBelow(*root, name)); }
  // Gives up after 60 simulated seconds, so a pointer that never stops fails the test instead of
  // hanging it. Set stops to 0 before using it again, or it returns at once.
  double UntilStop() {
    double seconds = 0;
    for (; stops == 0 && seconds < 60; seconds += 1.0 / 30) rig.Step(1.0 / 30);
    return seconds;
  }
};

TEST_F(Turntable, PausesAtEachTargetAndStopsAtTheLast) {
  EXPECT_NEAR(AngleOf("East"), 0, 0.1);
  EXPECT_NEAR(AngleOf("North"), 90, 0.1);
  EXPECT_NEAR(AngleOf("West"), 180, 0.1);
  EXPECT_NEAR(AngleOf("South"), 270, 0.1);

  pointer->Stop({{90, 7}});  // ignored, since it isn't turning
  for (const float proportion : {0.0f, 0.5f, 1.0f}) {
    SCOPED_TRACE(proportion);
    shot.clear();
    angles.clear();
    stops = 0;
    pointer->StartAnimationByProportion(proportion);
    // The targets aren't sorted by angle, and two of them share one: the pointer must keep their
    // order and count North twice.
    pointer->Stop({{AngleOf("West"), 1}, {AngleOf("North"), 2}, {AngleOf("North"), 3}, {AngleOf("South"), 4}});
    pointer->StartAnimation(200);  // ignored, since it is turning already
    const double seconds = UntilStop();
    // Four targets have three pauses between them; the turning itself takes more than the
    // remaining second.
    EXPECT_GT(seconds, 1 + 3 * pointer->PauseDuration);
    EXPECT_EQ(shot, (std::vector{1, 2, 3, 4}));
    ASSERT_EQ(angles.size(), 4u);
    const float expected[] = {180, 90, 90, 270};
    // The remainder brings the difference into -180 to 180, so that an angle of -180 or 540 also
    // counts as 180.
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(std::remainder(angles[i] - expected[i], 360), 0, 0.5) << i;
    EXPECT_FALSE(pointer->IsTurning());
  }
}

TEST_F(Turntable, TurnsUntilItGetsATarget) {
  pointer->StartAnimationByProportion(1);
  rig.Step(5);
  EXPECT_TRUE(pointer->IsTurning());
  pointer->Stop({{0, 5}});
  EXPECT_LT(UntilStop(), 3);
  EXPECT_EQ(shot, std::vector{5});

  pointer->StartAnimationByProportion(1);
  rig.Step(0.5);
  pointer->Reset();
  rig.Step(3);
  // The one shot is that of the first half: after Reset the pointer neither turns on nor reaches a
  // target.
  EXPECT_EQ(shot.size(), 1u);
  EXPECT_NEAR(pointer->Node().LocalEuler().z, 90, 0.1);
}

}  // namespace turntable_test
