#include "scene/camera/SceneryFade.h"

#include "core/setting/GameQuality.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <array>

namespace {

constexpr float kLeastAlpha = 0.125f, kAlphaPerSecond = 3;
constexpr float kProbeTime = 0.2f;      // seconds
constexpr int kSeeThroughQueue = 3000;  // after the things behind it

}  // namespace

void SceneryFade::Update(float DeltaTime) {
  mCameraCollisionUpdateTime -= DeltaTime;
  if (mCameraCollisionUpdateTime < 0) {
    mCameraCollisionUpdateTime = kProbeTime;
    Probe();
  }
  std::erase_if(mCachedCollisionObjs, [DeltaTime](CamCollisionResult& result) {
    if (!result.Render) return true;
    result.Step(DeltaTime);
    return !result.inTheWay && result.OrigMats.empty();
  });
}

void SceneryFade::Probe() {
  const CameraView& view = CameraView::Ins();
  const engine::Vec3 way = view.CameraTargetPosition - view.CameraPosition;
  std::array<Ref<engine::Collider>, 5> found;
  const std::size_t count = engine::OverlapBox(
      view.CameraPosition + way * 0.5f, {1.25f, 0.5f, 0.6f * GameUtil::DistanceWithoutY(way)},
      engine::LookRotation(way),
      engine::Layers(GameActor::LAYER_FALL_DOWN_TREE, GameActor::LAYER_GRASS, GameActor::LAYER_FALL_DOWN_TREE_GRASS),
      found);

  for (CamCollisionResult& result : mCachedCollisionObjs) result.inTheWay = false;
  for (const Ref<engine::Collider>& tree : std::span(found).first(count)) {
    const auto renderer = tree->Node().Get<engine::MeshRenderer>();
    if (!renderer) continue;
    const auto known = std::ranges::find(mCachedCollisionObjs, renderer, &CamCollisionResult::Render);
    if (known == mCachedCollisionObjs.end())
      mCachedCollisionObjs.push_back({renderer});
    else
      known->inTheWay = true;
  }
}

void SceneryFade::CamCollisionResult::Step(float DeltaTime) {
  const bool fades = inTheWay && GameSetting::Quality() != EQuality_Low;
  if (fades) BindCollision();
  alpha = std::clamp(alpha + (fades ? -kAlphaPerSecond : kAlphaPerSecond) * DeltaTime, kLeastAlpha, 1.0f);
  if (!OrigMats.empty())
    for (const auto& material : Render->materials) material->properties.Set("_TreeAlpha", alpha);
  if (alpha == 1) UnBindCollision();
  Render->SetEnabled(!inTheWay || !CameraView::Ins().CameraKickoff());
}

void SceneryFade::CamCollisionResult::BindCollision() {
  if (!OrigMats.empty()) return;
  OrigMats = Render->materials;
  for (auto& material : Render->materials) {
    material = material->Copy();
    material->shader = "TarskWar/TreeTransparent";
    material->queue = kSeeThroughQueue;
  }
}

void SceneryFade::CamCollisionResult::UnBindCollision() {
  if (!OrigMats.empty()) Render->materials = std::exchange(OrigMats, {});
}

void SceneryFade::GiveBack(const engine::Node& tree) {
  std::erase_if(mCachedCollisionObjs, [&tree](CamCollisionResult& result) {
    if (!result.Render || &result.Render->Node() != &tree) return false;
    result.UnBindCollision();
    result.Render->SetEnabled(true);
    return true;
  });
}
