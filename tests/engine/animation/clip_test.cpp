/*
 * Plays keyframed clips on a box with a lid and compares the nodes after steps of known length.
 * The fixture writes the clips and the node as JSON, opens the store and clones the node, so each
 * test starts with Idle already playing.
 */
#include "engine/animation/clip.h"

#include "tests/engine/assets/files.h"

namespace engine {
namespace {

struct Animations : AssetTest {
  Animations() {
    RegisterAnimationComponents();
    // A key is a time and three values: the lid has turned 180 degrees about y after 1 second and
    // 360 after 2.
    Write("Idle.data.json", R"({"length": 2, "loop": true, "parts": [
      {"node": "Lid", "rotation": [0, 0, 0, 0, 1, 0, 180, 0, 2, 0, 360, 0]}]})");
    // The part without a node moves the box itself, and "Gone" names a child that doesn't exist.
    Write("Drop.data.json", R"({"length": 1, "parts": [
      {"position": [0, 0, 8, 0, 1, 0, 0, 0]}, {"node": "Lid", "scale": [0, 2, 2, 2]}, {"node": "Gone"}]})");
    Write("Box.node.json",
          R"({"components": {"Animation": {"clips": ["Idle", "Drop"]}}, "children": [{"name": "Lid"}]})");
    Open();
    box = Clone(*assets::Load<NodeTemplate>("Box")->Root());
    lid = box->Child(0);
    animation = box->Get<Animation>();
  }
  Ref<Node> box, lid;
  Ref<Animation> animation;
};

TEST_F(Animations, MoveNodesAlongTheirKeys) {
  EXPECT_TRUE(animation->Playing("Idle"));
  engine.Step(0.5);
  EXPECT_NEAR(lid->LocalEuler().y, 90, 0.1f);
  // 2.5 seconds in a loop of 2 is 0.5 again, so the angle is the same 90.
  engine.Step(2);
  EXPECT_NEAR(lid->LocalEuler().y, 90, 0.1f);

  animation->Play("Drop");
  // Play applies the first key at once, before any step.
  EXPECT_EQ(box->LocalPosition().y, 8);
  engine.Step(0.5);
  EXPECT_NEAR(box->LocalPosition().y, 4, 0.01f);
  EXPECT_EQ(lid->LocalScale(), kOne * 2);
  // 1.2 seconds is past the length of 1: without a loop the clip stops and leaves its last key.
  engine.Step(0.7);
  EXPECT_EQ(box->LocalPosition().y, 0);
  EXPECT_FALSE(animation->Playing());
  animation->Play("no such clip");
  EXPECT_FALSE(animation->Playing());
}

TEST_F(Animations, SwitchBetweenTwoClips) {
  animation->SetInteger("Drop", 0);
  EXPECT_TRUE(animation->Playing("Idle"));
  animation->SetInteger("Drop", 1);
  engine.Step(0.5);
  animation->SetInteger("Drop", 1);  // doesn't restart
  EXPECT_NEAR(box->LocalPosition().y, 4, 0.01f);
  animation->SetInteger("Drop", 0);
  EXPECT_TRUE(animation->Playing("Idle"));
}

TEST_F(Animations, SurviveDestroyedNodes) {
  DestroyNow(lid);
  engine.Step(0.5);
  EXPECT_TRUE(animation->Playing("Idle"));
}

}  // namespace
}  // namespace engine
