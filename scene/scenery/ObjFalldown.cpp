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

ObjFalldown::ObjFalldown(StaticDynamicMeshHolder& tree, engine::Vec3 direction)
    : mTree(&tree),
      mRotateAixe(Cross(engine::kUp, direction)),
      mDownAngle(std::max(Angle(engine::kUp, direction) - 1, 0.0f)),
      bGrass(tree.Layer() == GameActor::LAYER_FALL_DOWN_TREE_GRASS) {
  mMaxLiveTime = bGrass ? 20 : 5;
  tree.BeginFall();
  for (engine::Component* component : tree.Node().Components())
    if (auto* collider = dynamic_cast<engine::Collider*>(component)) collider->SetEnabled(false);
}

void ObjFalldown::Turn(float degrees) {
  engine::Node& node = mTree->Node();
  node.SetRotation(engine::AngleAxis(degrees, mRotateAixe) * node.Rotation());
  mTotleAngle += degrees;
}

void ObjFalldown::FinishFall(float LiveTime) {
  Turn(mDownAngle - mTotleAngle);
  bLying = true;
  mLiveTime = LiveTime;
}

bool ObjFalldown::UpdateFalldown(float DeltaTime) {
  if (!mTree) return true;
  mDelayTime -= DeltaTime;
  if (mDelayTime > 0) return false;
  constexpr float kStep = 0.0333f;  // seconds; keeps the fall smooth at low frame rates
  if (!bLying)
    for (float left = std::min(DeltaTime, 0.5f); left > 0 && !bLying; left -= kStep) Fall(std::min(left, kStep));
  else
    mLiveTime += DeltaTime;

  engine::Node& node = mTree->Node();
  if (mLiveTime > mMaxLiveTime - kSinkTime) node.SetPosition(node.Position() - engine::kUp * kSinkDepth * DeltaTime);
  if (bGrass && mLiveTime > kGrassTime) BecomeGrass();
  if (mLiveTime < mMaxLiveTime) return false;
  node.SetActive(false);
  return true;
}

void ObjFalldown::Fall(float DeltaTime) {
  mSpeed = std::min(mSpeed + kGravity * DeltaTime, kFastest);
  Turn(std::min(mSpeed * DeltaTime, mDownAngle - mTotleAngle));
  if (mTotleAngle < mDownAngle) return;
  mSpeed *= -kBounce;
  bLying = mSpeed > -kStill;
}

// From now on the tree blocks the view, but no longer vehicles.
void ObjFalldown::BecomeGrass() {
  bGrass = false;
  if (!mTree->LOD0Mesh) return;
  const auto box = mTree->Node().Add<engine::BoxCollider>();
  box->SetCenter(mTree->LOD0Mesh->bounds.Center());
  box->SetSize(mTree->LOD0Mesh->bounds.Size() * 0.66f);
  mTree->SetLayer(GameActor::LAYER_GRASS);
}
