/*
 * Tips a tree over, lets it lie, sinks it and hides it. The constructor takes it out of the
 * register of scenery and disables the colliders on its node. UpdateFalldown then needs each
 * frame's time until it returns true, while FinishFall skips the motion for a tree that fell
 * earlier.
 */
#include "scene/scenery/ObjFalldown.h"

#include "engine/physics/query.h"
#include "scene/GameActor.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"

#include <algorithm>

namespace {

constexpr float kGravity = 240, kFastest = 600, kStill = 10;  // degrees a second
constexpr float kBounce = 0.2f;                               // share of the speed that remains
constexpr float kSinkTime = 1, kSinkDepth = 2.5f;             // seconds, metres: in the end it sinks into the ground
constexpr float kGrassTime = 2;                               // seconds until a fallen tree hides vehicles

}  // namespace

// The axis is level and square to the fall. The tree stops one degree short of the direction, so a
// level direction gives 89 degrees.
ObjFalldown::ObjFalldown(StaticDynamicMeshHolder& tree, engine::Vec3 direction)
    : tree_(&tree),
      rotateAxis_(Cross(engine::kUp, direction)),
      downAngle_(std::max(Angle(engine::kUp, direction) - 1, 0.0f)),
      grass_(tree.Layer() == GameActor::LAYER_FALL_DOWN_TREE_GRASS) {
  maxLiveTime_ = grass_ ? 20 : 5;
  tree.BeginFall();
  for (engine::Component* component : tree.Node().Components())
    if (auto* collider = dynamic_cast<engine::Collider*>(component)) collider->SetEnabled(false);
}

void ObjFalldown::Turn(float degrees) {
  engine::Node& node = tree_->Node();
  node.SetRotation(engine::AngleAxis(degrees, rotateAxis_) * node.Rotation());
  totalAngle_ += degrees;
}

void ObjFalldown::FinishFall(float LiveTime) {
  Turn(downAngle_ - totalAngle_);
  lying_ = true;
  liveTime_ = LiveTime;
}

bool ObjFalldown::UpdateFalldown(float DeltaTime) {
  if (!tree_) return true;
  delayTime_ -= DeltaTime;
  if (delayTime_ > 0) return false;
  constexpr float kStep = 0.0333f;  // seconds; keeps the fall smooth at low frame rates
  // A long frame counts as half a second at most. Time spent lying counts only from the frame
  // after the fall ends.
  if (!lying_)
    for (float left = std::min(DeltaTime, 0.5f); left > 0 && !lying_; left -= kStep) Fall(std::min(left, kStep));
  else
    liveTime_ += DeltaTime;

  engine::Node& node = tree_->Node();
  // Sinking fills the last second: from 4 s on for common trees, from 19 s on for those that turn
  // into grass.
  if (liveTime_ > maxLiveTime_ - kSinkTime) node.SetPosition(node.Position() - engine::kUp * kSinkDepth * DeltaTime);
  if (grass_ && liveTime_ > kGrassTime) BecomeGrass();
  if (liveTime_ < maxLiveTime_) return false;
  node.SetActive(false);
  return true;
}

void ObjFalldown::Fall(float DeltaTime) {
  speed_ = std::min(speed_ + kGravity * DeltaTime, kFastest);
  Turn(std::min(speed_ * DeltaTime, downAngle_ - totalAngle_));
  if (totalAngle_ < downAngle_) return;
  // A hit at 300 degrees a second rebounds at -60, so the tree lifts and falls again. After a hit
  // slower than 50 the rebound is below 10, and it stays down.
  speed_ *= -kBounce;
  lying_ = speed_ > -kStill;
}

// From now on the tree blocks the view, but no longer vehicles.
void ObjFalldown::BecomeGrass() {
  // Cleared first, so that this is tried once even if there is no mesh.
  grass_ = false;
  if (!tree_->LOD0Mesh) return;
  const auto box = tree_->Node().Add<engine::BoxCollider>();
  box->SetCenter(tree_->LOD0Mesh->bounds.Center());
  box->SetSize(tree_->LOD0Mesh->bounds.Size() * 0.66f);
  tree_->SetLayer(GameActor::LAYER_GRASS);
}
