/*
 * Tests when particle effects play and when they stop: those loaded by code for an owner node,
 * those that are part of a layout, and the ripple under a touch. An effect counts as playing while
 * its system has living particles, so the tests step the rig between a call and its check. Several
 * of them start an effect twice, with step times chosen so that the first run would be over while
 * the second one still has to last.
 */
#include "ui/motion/Effects.h"

#include "engine/input.h"
#include "engine/particles/system.h"
#include "engine/render/build_list.h"
#include "engine/ui/layout.h"
#include "engine/workers.h"
#include "resources/GamePathHelper.h"
#include "tests/rig/UiRig.h"
#include "ui/motion/TouchParticle.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct EffectsTest : testing::Test {
  UiRig rig;
  EffectsTest() {
    Module<Workers>().waits = true;
    Module<FrameBuilder>().waits = false;  // builds each frame's list: effects of layouts play while they are drawn
  }
  // False for a missing node and for one without a particle system, so a test can ask before the
  // effect exists.
  static bool Plays(const Ref<Node>& node) {
    const Ref<ParticleSystem> system = node ? node->GetBelow<ParticleSystem>() : nullptr;
    return system && system->Count() > 0;
  }
};

TEST_F(EffectsTest, ALoadedEffectFollowsItsOwner) {
  const Ref<Node> first = Node::New("First", rig.canvas), second = Node::New("Second", rig.canvas);
  auto hint = std::make_unique<UIParticleAnimator>(GamePathHelper::GetUIParticlesPath("razi_ui_mubiao"), first);
  hint->PlayParticles(false);  // before it has loaded
  rig.Step(0.2);
  // The effect has been loaded as a child of its owner, but it must keep to the earlier request
  // and stay still.
  ASSERT_EQ(first->Children().size(), 1);
  EXPECT_FALSE(Plays(first));
  hint->PlayParticles(true);
  rig.Step(0.2);
  EXPECT_TRUE(Plays(first));
  // Hands the same effect to another owner, where it goes on playing without a new call.
  hint->Reset(second);
  rig.Step();
  EXPECT_FALSE(Plays(first));
  EXPECT_TRUE(Plays(second));
  // The reset of the unique_ptr destroys the animator, unlike its own Reset above, and the effect
  // leaves its owner with it.
  hint.reset();
  rig.Step();
  EXPECT_TRUE(second->Children().empty());
}

TEST_F(EffectsTest, OneThatIsPlayedAgainLastsFromThen) {
  Module<Layouts>().Put("Test", "Test box fill\n  Hit fx look=razi_ui_huode\n");
  const Ref<Node> hit = FindBelow(*rig.Make("Test"), "Hit");
  UIHelper::PlayParticleFor(hit, 0.5);
  rig.Step(0.3);
  UIHelper::PlayParticleFor(hit, 0.5);
  rig.Step(0.3);
  // 0.6 s after the first call, whose 0.5 s are over, but only 0.3 s after the second. The next
  // step makes that 0.6 s, and the node is switched off.
  EXPECT_TRUE(hit->Active());
  rig.Step(0.3);
  EXPECT_FALSE(hit->Active());
}

TEST_F(EffectsTest, AnEffectOfALayoutIsVisibleWhileItsTweensPlay) {
  Module<Layouts>().Put("Test", "Test box fill\n  Hit fx look=razi_ui_huode\n    ~ scale 0.5..1 0.3\n");
  const Ref<Node> hit = FindBelow(*rig.Make("Test"), "Hit");
  UIParticleTween effect(hit);
  effect.Play(false);
  EXPECT_FALSE(hit->Active());
  effect.Play(true);
  rig.Step(0.2);
  EXPECT_TRUE(Plays(hit));
  effect.Play(true);  // the end of the first run doesn't stop the second one
  rig.Step(0.2);
  // 0.4 s after the first run began and 0.2 s after the second. The tween takes 0.3 s, so only the
  // first one has ended.
  EXPECT_TRUE(hit->Active());
  rig.Step(0.2);
  EXPECT_FALSE(hit->Active());
}

TEST_F(EffectsTest, ABurstDoesntComeAgainWithItsPage) {
  Module<Layouts>().Put("Test",
                        "Test box fill\n  Hit fx look=razi_ui_huode hidden\n  Waits fx look=razi_ui_kelingqu\n");
  const Ref<Node> page = rig.Make("Test"), hit = FindBelow(*page, "Hit"), waits = FindBelow(*page, "Waits");
  UIHelper::PlayParitcle(hit, true);
  rig.Step(0.2);
  EXPECT_TRUE(Plays(hit));
  page->SetActive(false);
  rig.Step(0.2);
  page->SetActive(true);
  rig.Step(0.2);
  // Showing the page again restarts the effect that waits there, but the burst needs a new call.
  EXPECT_FALSE(Plays(hit));
  EXPECT_TRUE(Plays(waits));
  UIHelper::PlayParitcle(hit, true);
  rig.Step(0.2);
  EXPECT_TRUE(Plays(hit));
}

TEST_F(EffectsTest, TouchesLeaveARipple) {
  TouchParticle::CreateTouchParticle();
  // Both ends of the touch arrive before the same step, like a quick tap. Returns the ripple's
  // node, or null if there is none yet.
  const auto touch = [&](Vec2 pixel) {
    Module<Input>().FeedTouch(0, TouchPhase::Began, pixel);
    Module<Input>().FeedTouch(0, TouchPhase::Ended, pixel);
    rig.Step(0.1);
    return Find("razi_ui_razi_dianjikuosan");
  };
  EXPECT_FALSE(touch({100, 100}));
  rig.Step(2);
  // The canvas has its origin in the middle, at pixel 667,375, so this touch belongs at 150,-50.
  const Ref<Node> ripple = touch({667 + 150, 375 - 50});
  ASSERT_TRUE(ripple);
  EXPECT_TRUE(Plays(ripple));
  EXPECT_NEAR(ripple->LocalPosition().x, 150, 0.1f);
  EXPECT_NEAR(ripple->LocalPosition().y, -50, 0.1f);
  TouchParticle::Clear();
  // Clear stops the ripple but keeps its node; the next touch plays that same node again.
  EXPECT_FALSE(Plays(ripple));
  touch({100, 100});
  EXPECT_TRUE(Plays(ripple));
}

}  // namespace
