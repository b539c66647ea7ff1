// Particles and sounds of a bullet at the muzzle and where it hits.
#include "battle/sound/SoundManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "core/setting/GameSetting.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "scene/effects/ParticleSorting.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;

namespace {

// Beyond this, shots and hits that aren't the player's own make no sound.
constexpr float kAudible = 150;   // metres from the camera
constexpr float kAsides = 0.25f;  // volume of shots that don't concern the player's vehicle

using Variants = std::string StdBullet::* [3];  // 1: fine and near … 3: coarse and far

struct HitLook {
  EHitType type;
  Variants particles;
  std::string StdBullet::* sound;
};
using B = StdBullet;
constexpr Variants kFlame{&B::res_flame_particle1, &B::res_flame_particle2, &B::res_flame_particle3};
constexpr Variants kBunker{&B::hit_bunker_particle1, &B::hit_bunker_particle2, &B::hit_bunker_particle3};
// HitType_None has no row, and so PlayExploredEffect stays silent for it. Where one particle
// serves for all distances, it is entered three times, so that Choose needs no special case.
constexpr HitLook kHits[] = {
    {HitType_Ground,
     {&B::hit_ground_particle1, &B::hit_ground_particle2, &B::hit_ground_particle3},
     &B::hit_ground_sound},
    {HitType_Water, {&B::hit_water_particle1, &B::hit_water_particle2, &B::hit_water_particle3}, &B::hit_water_sound},
    {HitType_Bunker, {kBunker[0], kBunker[1], kBunker[2]}, &B::hit_bunker_sound},
    {HitType_Bunker_Buff, {kBunker[0], kBunker[1], kBunker[2]}, &B::hit_bunker_sound},
    {HitType_Tree, {&B::hit_wood_particle1, &B::hit_wood_particle2, &B::hit_wood_particle3}, &B::hit_wood_sound},
    {HitType_Vehicle,
     {&B::hit_vehicle_particle1, &B::hit_vehicle_particle2, &B::hit_vehicle_particle3},
     &B::hit_vehicle_sound},
    {HitType_SelfDestory, {&B::destroy_particle, &B::destroy_particle, &B::destroy_particle}, &B::res_farthest_sound},
    {HitType_RaceBox, {&B::destroy_particle, &B::destroy_particle, &B::destroy_particle}, &B::res_farthest_sound},
};

// By quality (high, medium, low), then by detail (near, middle, far).
constexpr int kFlameVariant[3][3] = {{0, 1, 2}, {1, 1, 2}, {2, 2, 2}};
// Hits stay fine for longer than flames: at high quality and middle detail a hit uses the first
// variant, a flame already the second.
constexpr int kHitVariant[3][3] = {{0, 0, 1}, {1, 1, 2}, {2, 2, 2}};

// The level of detail is shifted by one and cut off at 0, so levels 0 and 1 both count as near and
// 3 as far; a higher one would leave the table. With high quality the row is 0, and it grows by
// one per lower step. A negative quality bypasses the table and takes the middle variant at any
// distance.
const std::string& Choose(const StdBullet& row, const Variants& variants, const int (&table)[3][3], Vec3 at) {
  const int quality = Num(GameSetting::Quality()), detail = std::max(0, Num(GameActor::GetPointViewLOD(at)) - 1);
  return row.*variants[quality < 0 ? 1 : table[Num(EQuality_High) - quality][detail]];
}

// In free view the distance is measured from the free camera. A bullet without an owner uses the
// ordinary one.
float DistanceToCamera(const Ref<VehicleBase>& owner, Vec3 at) {
  return owner && owner->IsFreeView ? GameActor::GetWatchFreeCameraDistance(at) : GameActor::GetCameraDistance(at);
}

}  // namespace

void BattleBulletBase::PlayFireEffect(const Ref<engine::Node>& ParticlePos, Vec3 Pos, bool PlayParticle) {
  const Ref<VehicleBase>& owner = BulletOwer();
  if (!bulletType_ || (owner && owner->GetVehicleView() == View_OutView)) return;
  // The muzzle's present place wins over `Pos`, and the visibility, light and sound below all use
  // it.
  if (ParticlePos) Pos = ParticlePos->Position();
  const bool own = owner && owner->IsCameraFocused() && !owner->IsFreeView;
  // Evaluated only if a flash is wanted, which saves the visibility test otherwise. The player's
  // own flash depends on the camera mode alone; those of others must be in view and not switched
  // off by the setting.
  const auto visible = [&] {
    return own ? !CameraView::Ins().bKickoffCamera
               : !GameSetting::EnableOptimizedFireAndHitParticle() && GameActor::IsPointVisible(Pos, true);
  };
  if (PlayParticle && visible()) {
    const std::string& flame = Choose(*bulletType_, kFlame, kFlameVariant, Pos);
    if (ParticlePos)
      ParticleManager::Spawn(Play_NotLoop, flame, ParticlePos);
    else
      ParticleManager::Spawn(Play_NotLoop, flame, Pos);
    // Inside the branch for visible flashes, so that shots nobody sees don't take one of the few
    // lights.
    if (bulletType_->fire_light) BulletManager::SpawnBulletLight(Pos + engine::kUp);
  }
  const bool artillery = bulletType_->type == Num(EBattleBulletType::BT_ArtilleryBullet);
  // The bang doesn't depend on `PlayParticle` or on visibility: a shot behind the camera is still
  // heard, at a quarter of the volume if it isn't the player's own.
  if (own || DistanceToCamera(owner, Pos) < kAudible)
    SoundManager::PlayBlow(bulletType_->res_fire_sound, Pos, own ? 1 : kAsides, artillery ? 200 : 25, 200);
}

// The player's own hits are loud and clear at any distance.
void BattleBulletBase::PlayExploredEffect(const std::string& particle) {
  constexpr float kFar = 200;  // metres; no sound gets softer beyond
  const auto look = std::ranges::find(kHits, mHitEnity.HitType, &HitLook::type);
  if (!bulletType_ || look == std::end(kHits)) return;
  const Ref<VehicleBase>&owner = BulletOwer(), &hit = mHitEnity.HitVehicle;
  // Lifted 10 cm off the surface, so that the particles don't start inside it.
  const Vec3 at = mHitEnity.HitPos + mHitEnity.HitNormal * 0.1f;
  // Own hits are those that the watched vehicle deals as well as those it takes. A shooter in free
  // view cancels both.
  const bool own =
      ((owner && owner->IsCameraFocused()) || (hit && hit->IsCameraFocused())) && !(owner && owner->IsFreeView);
  // Only the particles are left out for this; the sound is still played.
  const bool throughScope = hit && hit->IsCameraFocused() && CameraView::Ins().bKickoffCamera;
  const bool visible =
      own || (!GameSetting::EnableOptimizedFireAndHitParticle() && GameActor::IsPointVisible(at, true));
  if (visible && !throughScope) {
    // Turns the effect's up axis onto the surface normal: on level ground it stays upright, on a
    // vertical wall it tips by 90 degrees. A particle given by the caller replaces the row's
    // choice.
    const auto effect = ParticleManager::Spawn(
        Play_NotLoop, particle.empty() ? Choose(*bulletType_, look->particles, kHitVariant, at) : particle, at,
        engine::ToEuler(engine::FromToRotation(engine::kUp, mHitEnity.HitNormal)));
    if (look->type == HitType_Vehicle && NightfVisionSetter::IsNightfVisionScene())
      ChangeRenderSortingLayer(effect, GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_EFFECT);
  }
  if (own || DistanceToCamera(owner, at) < kAudible)
    SoundManager::PlayBlow(bulletType_->*look->sound, at, own ? 1 : kAsides, own ? kFar : 30, kFar);
}
