#include "battle/vehicle/VehicleScenery.h"

#include "battle/scenery/DestoryObjManager.h"
#include "battle/sound/SoundManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/traps/SmokeVeil.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/Geometry.h"
#include "core/util/Random.h"
#include "engine/physics/query.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <utility>
#include <vector>

using engine::Layers, engine::Vec3;

namespace {

struct Phases : RunDatas<Phases> {
  Rand random{1};
};
float Between(float min, float max) { return FRandom::RangedRandom(Phases::Ins().random, min, max); }

constexpr auto kHides = Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN, GameActor::LAYER_BUNKER_BROKEN,
                               GameActor::LAYER_BUNKER_BROKEN_BUFF);
constexpr auto kFalls =
    Layers(GameActor::LAYER_FALL_DOWN_TREE, GameActor::LAYER_BUNKER_BROKEN, GameActor::LAYER_FALL_DOWN_TREE_GRASS);
constexpr auto kProps = Layers(GameActor::LAYER_DESTORY_WOOD, GameActor::LAYER_DESTORY_CONCRETE);

// At most 10 at a time; the others are found by the next check.
std::vector<Ref<engine::Collider>> Touching(Vec3 center, float radius, engine::LayerMask layers) {
  std::vector<Ref<engine::Collider>> found(10);
  found.resize(engine::OverlapSphere(center, radius, layers, found));
  return found;
}

}  // namespace

VehicleBase& VehicleScenery::Self() { return static_cast<VehicleBase&>(*this); }
const VehicleBase& VehicleScenery::Self() const { return static_cast<const VehicleBase&>(*this); }

void VehicleScenery::UpdateVehicleBlocked(float DeltaTime) {
  VehicleBase& self = Self();
  if (self.IsCameraFocused()) {
    VehicleBlocked = false;
    return;
  }
  if ((mUpdateVehicleBlockedTime -= DeltaTime) >= 0) return;
  const VehicleVisual* visual = self.GetVehicleVisual();
  VehicleBlocked = !self.IsRenderable(false);
  if (VehicleBlocked) return;
  mUpdateVehicleBlockedTime = Between(0.5f, 0.75f);
  VehicleBlocked =
      engine::Linecast(CameraView::Ins().CameraTargetPosition, visual->GetVehicleBodyCenterPosition(), kHides);
}

void VehicleScenery::UpdateVehicleCollision(float DeltaTime) {
  if (!TouchObjects(DeltaTime)) TouchGrass(DeltaTime);
}

// If the camera doesn't follow this vehicle, it doesn't break small objects, since players wouldn't notice. Helicopters
// break nothing.
bool VehicleScenery::TouchObjects(float DeltaTime) {
  VehicleBase& self = Self();
  const bool focused = self.IsCameraFocused();
  if (self.IsHelicopter() || !self.IsStillMoving() || self.GetVehicleView() == View_OutView ||
      !(focused || self.IsRenderable(false)))
    return false;
  if ((mBunkerCollisionUpdateTime -= DeltaTime) >= 0) return false;
  mBunkerCollisionUpdateTime = Between(0.15f, 0.33f);
  const Vec3 size = self.Logic().Shape().size;
  for (const auto& touched :
       Touching(self.GetPosition(), std::max(size.x, size.z) / 2, focused ? kFalls | kProps : kFalls))
    OnHitDestoryer(&touched->Node(), self.GetPosition());
  return true;
}

// Players see their teammates everywhere, and spectators everybody.
void VehicleScenery::TouchGrass(float DeltaTime) {
  const VehicleBase& self = Self();
  const bool matters = !self.IsFreeView && (!self.IsTeam() || self.IsCameraFocused());
  if (!matters) HideInGrassViewFlag = false;
  if ((mUpdateGrassCollisionTime -= DeltaTime) >= 0) return;
  mUpdateGrassCollisionTime = 0.2f;
  mHidden = SmokeVeil::Hides(self) || (IsInThicket() && !IsFoundNearby());
  if (!mHidden) mSeenAt = self.GetPosition();
  HideInGrassViewFlag = mHidden && matters;
}

bool VehicleScenery::IsInThicket() const {
  const VehicleBase& self = Self();
  const Vec3 size = self.Logic().Shape().size, center = MiddleOf(self);
  const auto bushes = Touching(self.GetPosition(), std::min(size.x, size.z) / 2, Layers(GameActor::LAYER_GRASS));
  return std::ranges::any_of(bushes, [center](const auto& bush) { return bush->WorldBounds().Holds(center); });
}

// Whether an enemy is so near that they see it through the leaves. They then tell their side.
bool VehicleScenery::IsFoundNearby() const {
  constexpr float kNear = 15, kKept = 3;  // metres; kKept: so that it doesn't change all the time
  const VehicleBase& self = Self();
  const Battlefield* battle = Battlefield::Now();
  const float reach = mHidden ? kNear : kNear + kKept;
  return battle && std::ranges::any_of(battle->GetVehicles(), [&](const VehicleBase* other) {
           return !other->IsDie() && !other->IsTeam(self) &&
                  GameUtil::DistanceWithoutY(other->GetPosition(), self.GetPosition()) < reach;
         });
}

bool VehicleScenery::IsHidden() const {
  constexpr double kFlash = 3;  // s
  return mHidden && engine::Time().now - mFiredTime > kFlash;
}
Vec3 VehicleScenery::SeenAt() const { return IsHidden() ? mSeenAt : Self().GetPosition(); }
void VehicleScenery::OnFired() {
  mFiredTime = engine::Time().now;
  mSeenAt = Self().GetPosition();
}

void VehicleScenery::Break(const Ref<engine::Node>& object, Vec3 from, bool byBullet) {
  const int layer = object->Layer();
  if (layer == GameActor::LAYER_DESTORY_WOOD)
    DestoryObjManager::AddDestoryObj(&Self(), object, DestoryObjManager::DestoryWoodEffectID());
  else if (layer == GameActor::LAYER_DESTORY_CONCRETE || layer == GameActor::LAYER_BUNKER_BROKEN ||
           (byBullet && layer == GameActor::LAYER_BUNKER_BROKEN_BUFF))
    DestoryObjManager::AddDestoryObj(&Self(), object, DestoryObjManager::DestoryConvreteEffectID());
  else
    DestoryObjManager::AddFalldownObj(&Self(), object, from, DestoryObjManager::FalldownTreeEffectID());
}

void VehicleScenery::OnHitDestoryer(const Ref<engine::Node>& DestoryObj, Vec3 HitPos) {
  if (DestoryObj) Break(DestoryObj, HitPos, false);
}

// Waits for the next frame, since the shell still uses the object.
void VehicleScenery::OnBulletHitDestoryer(Ref<engine::Node> DestoryObj, Vec3 HitPos) {
  GameManager::GetSubsystem<TimerSubsystem>()->RegisteFrame({Self(), [this, DestoryObj, HitPos] {
                                                               if (DestoryObj) Break(DestoryObj, HitPos, true);
                                                             }});
}

void VehicleScenery::OnHitBunker(const Ref<engine::Node>& BunkerObj) {
  constexpr double kPause = 2;  // s
  VehicleBase& self = Self();
  const double now = engine::Time().now;
  if (!self.IsLocalVehicle() || !self.IsCameraFocused() || now - mHitBunkerTime <= kPause) return;
  mHitBunkerTime = now;
  if (VehicleVisual* visual = self.GetVehicleVisual()) visual->DoVehicleBackwardAnimation();
  if (!BunkerObj || std::exchange(mCachedBunkerObj, BunkerObj) == BunkerObj) return;
  if (BunkerObj->Layer() == GameActor::LAYER_ACTOR)
    DestoryObjManager::PlayEffect(DestoryObjManager::kTouchEffectID, self.GetPosition());
  const ::StdVehicle* row = self.Data().StdVehicle();
  if (BunkerObj->Layer() != GameActor::LAYER_BUNKER || !row) return;
  SoundManager::PlayBlow(row->hit_bunker_sound, self.GetPosition(), 0.5f);
  CameraFallow::EnableShakeEffect(0.02f, 0);
}
