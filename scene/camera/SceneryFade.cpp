#include "scene/camera/SceneryFade.h"

#include "core/setting/GameQuality.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"
#include "scene/scenery/ObjFalldown.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"

#include <algorithm>
#include <array>

using engine::Vec3;

namespace {

// Players should still see the thicket that hides them. Of a tree beside the camera nothing remains, or it would cover
// the picture like a dirty window.
constexpr float kThicketAlpha = 0.125f, kTreeAlpha = 0, kAlphaPerSecond = 3;
constexpr float kProbeTime = 0.2f;  // seconds

// Metres. A tree is in the way if its crown is closer to the line of sight than the width of a vehicle.
constexpr float kWidest = 6, kHighest = 15, kAside = 1.4f;

// Trees, and also lamps, huts and other wooden objects.
constexpr engine::LayerMask kInTheWay =
    engine::Layers(GameActor::LAYER_FALL_DOWN_TREE, GameActor::LAYER_GRASS, GameActor::LAYER_FALL_DOWN_TREE_GRASS,
                   GameActor::LAYER_DESTORY_WOOD);

// The camera looks down on what stands below its line of sight. Crates beside the vehicle remain visible.
float MarginOf(const engine::Node& object, const engine::Bounds& bounds) {
  constexpr float kCrate = 2, kTree = 1, kTall = 2.5f;  // metres
  if (object.Layer() != GameActor::LAYER_DESTORY_WOOD) return kTree;
  return bounds.Size().y < kCrate ? 0 : kTall;
}

// What shines on a lamp. Its light on the ground remains.
std::vector<Ref<engine::MeshRenderer>> LightsOn(const engine::MeshRenderer& lamp) {
  std::vector<Ref<engine::MeshRenderer>> parts;
  lamp.Node().Collect(parts);
  std::erase_if(parts, [&](const Ref<engine::MeshRenderer>& part) {
    return part.get() == &lamp || part->WorldBounds().Center().y < lamp.WorldBounds().Center().y;
  });
  return parts;
}

bool Hides(const engine::Bounds& tree, Vec3 eye, Vec3 way, float margin) {
  if (tree.Empty()) return false;
  const Vec3 center = tree.Center(), half = tree.Extents(), toTree = GameUtil::Flat(center - eye);
  const float along = Dot(toTree, GameUtil::Flat(way)) / std::max(LengthSquared(GameUtil::Flat(way)), 0.01f);
  const Vec3 nearest = eye + way * std::clamp(along, -0.3f, 1.0f);  // includes obstacles just behind the camera
  const float radius = 0.4f * (half.x + half.z);                    // leaves are thin at the sides
  return GameUtil::DistanceWithoutY(nearest, center) < radius + kAside &&
         std::fabs(nearest.y - center.y) < half.y + margin;
}

}  // namespace

void SceneryFade::Update(float DeltaTime) {
  mCameraCollisionUpdateTime -= DeltaTime;
  if (mCameraCollisionUpdateTime < 0) {
    mCameraCollisionUpdateTime = kProbeTime;
    Probe();
  }
  Step(DeltaTime);
}

void SceneryFade::Restore(float DeltaTime) {
  for (CamCollisionResult& result : mCachedCollisionObjs) result.inTheWay = false;
  Step(DeltaTime);
}

void SceneryFade::Step(float DeltaTime) {
  std::erase_if(mCachedCollisionObjs, [DeltaTime](CamCollisionResult& result) {
    if (!result.Render) return true;
    result.Step(DeltaTime);
    return !result.inTheWay && result.OrigMats.empty();
  });
}

void SceneryFade::Probe() {
  const CameraView& view = CameraView::Ins();
  const Vec3 way = view.CameraTargetPosition - view.CameraPosition;
  std::array<Ref<engine::Collider>, 32> found;  // trees have their colliders at the trunk
  const std::size_t count = engine::OverlapBox(view.CameraPosition + way * 0.5f,
                                               {kWidest, kHighest, GameUtil::DistanceWithoutY(way) / 2 + kWidest},
                                               engine::LookRotation(GameUtil::Flat(way)), kInTheWay, found);

  for (CamCollisionResult& result : mCachedCollisionObjs) result.inTheWay = false;
  const auto look = [&](engine::Node& tree) {
    const auto renderer = tree.Get<engine::MeshRenderer>();
    if (!renderer) return;
    const engine::Bounds bounds = renderer->WorldBounds();
    if (!Hides(bounds, view.CameraPosition, way, MarginOf(tree, bounds))) return;
    const auto known = std::ranges::find(mCachedCollisionObjs, renderer, &CamCollisionResult::Render);
    if (known == mCachedCollisionObjs.end())
      mCachedCollisionObjs.push_back({.Render = renderer, .lights = LightsOn(*renderer)});
    else
      known->inTheWay = true;
  };
  for (const Ref<engine::Collider>& tree : std::span(found).first(count)) look(tree->Node());
  for (const ObjFalldown& fall : FelledTrees::Ins().all)
    if (fall.Tree()) look(fall.Tree()->Node());
}

void SceneryFade::CamCollisionResult::Step(float DeltaTime) {
  // Drivers in a thicket would see nothing but leaves.
  const bool thicket = Render->Node().Layer() == GameActor::LAYER_GRASS;
  const bool fades = inTheWay && (thicket || GameSetting::Quality() != EQuality_Low);
  if (fades) BindCollision();
  alpha = std::clamp(alpha + (fades ? -kAlphaPerSecond : kAlphaPerSecond) * DeltaTime,
                     thicket ? kThicketAlpha : kTreeAlpha, 1.0f);
  if (!OrigMats.empty())
    for (const auto& material : Render->materials) material->properties.Set("_TreeAlpha", alpha);
  if (alpha == 1) UnBindCollision();
  const bool shown = !inTheWay || !CameraView::Ins().CameraKickoff();
  Render->SetEnabled(shown);
  for (const auto& light : lights)
    if (light) light->SetEnabled(shown && alpha > 0.5f);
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
