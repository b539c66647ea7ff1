/*
 * Lets all weapons of one type act as one: it picks the skill that fires next, sums up their
 * ammunition and reloading, and computes the spread of the crosshair. Weapons are added while they
 * load; CreateWeaponFinished then sorts them and creates their skills, so which weapon is the
 * first is settled only after that call. PlayFireEffect starts a short kick, which
 * UpdateCollimationScale builds up and lets fade over the next frames.
 */
#include "battle/vehicle/VehicleWeaponGroup.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

using enum EVehicleEquipmentType;

VehicleWeaponGroup::VehicleWeaponGroup(VehicleBase& vehicle, EVehicleEquipmentType type)
    : WeaponType(type), WeaponTriggerNeedActived(type != Equipment_Mine), mVehicle(&vehicle) {}

bool VehicleWeaponGroup::WeaponLockAimedNonTarget() const {
  return WeaponType != Equipment_CassetteCannon && WeaponType != Equipment_CassetteGun;
}

// ---- weapons

void VehicleWeaponGroup::AddWeapon(std::shared_ptr<VehicleWeapon> weapon) {
  // The weapon points back weakly, as the group owns it. The group must already be held by a
  // shared_ptr here, or this pointer stays empty.
  weapon->WeaponGroup = weak_from_this();
  UpdatePropertys(*weapon);
  mWeapons.push_back(std::move(weapon));
}

void VehicleWeaponGroup::UpdatePropertys(const VehicleWeapon& weapon) {
  // Copies only the numbers, not the weapon. The limits below apply to the group's copy: a table
  // range of 0 becomes 1 here, while the weapon keeps 0.
  static_cast<WeaponValues&>(*this) = weapon;
  FireDistanceMin = std::max(0.f, FireDistanceMin);
  FireDistanceMax = std::max(1.f, FireDistanceMax);
  CollimationStarType = weapon.EquipData().Star_type;
}

void VehicleWeaponGroup::CreateWeaponFinished() {
  constexpr int kGroupSkill = 9999;
  // Weapons are loaded in any order.
  std::ranges::sort(mWeapons, {}, [](const auto& weapon) { return weapon->EquipSlotData().id; });
  // The group's skill has to exist before the loop below, which hands it to each weapon's skill; a
  // single weapon gets null. Calling this again creates only what is still lacking.
  if (mWeapons.size() > 1 && !GroupSkill)
    GroupSkill = mVehicle->SkillManager().CreateSkill({.Info = GetMetaData<StdSkill>(kGroupSkill), .Owner = mVehicle},
                                                      !mVehicle->IsLocalVehicle());
  for (const auto& weapon : mWeapons) weapon->CreateWeaponSkill(GroupSkill.get());
}

std::shared_ptr<VehicleWeapon> VehicleWeaponGroup::GetVehicleEquipmentBySlotID(int SlotID) const {
  const auto found = std::ranges::find(mWeapons, SlotID, [](const auto& one) { return one->EquipSlotData().id; });
  return found == mWeapons.end() ? nullptr : *found;
}

engine::Vec3 VehicleWeaponGroup::GetMainWeaponFirePos() const {
  return mWeapons.empty() ? engine::Vec3() : mWeapons.front()->GetMainWeaponFirePos();
}

// ---- firing

BattleSkillBase* VehicleWeaponGroup::MainWeaponSkill() const {
  if (GroupSkill) return GroupSkill->GetActiveSubSkill();
  return mWeapons.empty() ? nullptr : mWeapons.front()->MainWeaponSkill.get();
}

bool VehicleWeaponGroup::CanAutoReload() const {
  return std::ranges::any_of(mWeapons, [](const auto& weapon) { return weapon->AutoReloadBullet; });
}

int VehicleWeaponGroup::BulletMaxCount() const {
  // The largest magazine counts, not the sum: 3 and 5 rounds give 5, and no weapons give 0.
  int most = 0;
  for (const auto& weapon : mWeapons) most = std::max(most, weapon->BulletCount);
  return most;
}

bool VehicleWeaponGroup::CanManualReloadSkill() const {
  return std::ranges::all_of(mWeapons, [](const auto& weapon) {
    // A weapon without a skill doesn't prevent the others from reloading.
    return !weapon->MainWeaponSkill || weapon->MainWeaponSkill->CanManualReloadSkill();
  });
}

void VehicleWeaponGroup::ManualReloadSkill() {
  for (const auto& weapon : mWeapons)
    if (weapon->MainWeaponSkill) weapon->MainWeaponSkill->ManualReloadSkill();
}

void VehicleWeaponGroup::PlayFireEffect(const BattleSkillBase& Skill) {
  constexpr float kFiring = 0.5f;  // s
  // The spread that turning or tilting has already caused; the kick starts from there, so that the
  // crosshair doesn't have to grow to that size again. With a least spread of 1, a rotation
  // maximum of 3, a fire maximum of 5 and a larger scale of 0.5, it is 2, and the fire scale rises
  // to at least (2 - 1) / 4 = 0.25.
  const float spread = engine::Lerp(CollimationScaleMin, CollimationRotateScaleMax,
                                    std::max(mFireYawAngleCollimationScale, mFireRotateCollimationScale));
  const float range = CollimationFireScaleMax - CollimationScaleMin;
  mFireStateTime = kFiring;
  if (range > 0)
    mSkillFireCollimationScale =
        std::max(mSkillFireCollimationScale, engine::Clamp01((spread - CollimationScaleMin) / range));
  // Only the visible effects are skipped here; the spread above has to change at any quality and
  // distance.
  if (GameSetting::Quality() == EQuality_Low || !mVehicle->IsRenderable(true) ||
      mVehicle->GetVehicleViewLOD() == ViewLOD_2)
    return;
  for (const auto& weapon : mWeapons) weapon->PlayFireEffect(Skill);
}

// ---- spread of the crosshair

void VehicleWeaponGroup::UpdateCollimationScale(float DeltaTime) {
  const VehicleBase& vehicle = *mVehicle;
  if (!vehicle.IsCameraFocused()) return;
  const bool artillery = vehicle.GetVehicleType() == EVehicleType::Vehicle_Artillery;
  // With a factor of 2 and a frame of 0.05 s, a step is 0.1. Artillery that drives or turns then
  // grows by 0.5 a frame, and a shot of Equipment_Artillery by 2, which the clamp cuts to 1.
  const float step = DeltaTime * CollimationScaleFactor, growth = artillery ? 5 * step : step;
  const float fireGrowth = !artillery                                  ? 1
                           : WeaponType == Equipment_Artillery         ? 20
                           : WeaponType == Equipment_CassetteArtillery ? 10
                                                                       : 1;

  mFireStateTime -= DeltaTime;
  // From 0.95 on the scale shrinks by a step and may grow again in the next frame, so it hovers
  // near that value until the time is over.
  const bool kicks = mFireStateTime > 0 && mSkillFireCollimationScale < 0.95f;
  mSkillFireCollimationScale = engine::Clamp01(mSkillFireCollimationScale + (kicks ? fireGrowth * step : -step));

  // Each scale grows during its activity and shrinks afterwards, but not right after a shot.
  const bool calm = mFireStateTime < 0.001f;
  const auto follow = [&](float& scale, bool grows) {
    scale = engine::Clamp01(scale + (grows ? growth : calm ? -step : 0));
  };
  // The gun counts as turning as long as it points elsewhere than the camera, so also while a slow
  // turret catches up.
  const float turn = engine::Angle(GameUtil::Get2DDir(vehicle.GetCameraDirection()), vehicle.GetFireDirection());
  follow(mFireRotateCollimationScale, turn > (artillery ? 0.035f : 0.05f));
  follow(mMoveCollimationScale, vehicle.IsMoving());

  // The exchange stores this frame's value and returns the last one, so this is the change per
  // frame, not per second.
  const float tilt = std::abs(std::exchange(mCacheYawAngleFactor, vehicle.GetVehicleBodyYawAngleFactor()) -
                              vehicle.GetVehicleBodyYawAngleFactor());
  constexpr float kStill = 1e-5f, kTilts = 0.0028f;
  // A change of 0.005 widens the spread and one of 0 narrows it; 0.001 lies between the limits and
  // leaves it as it is.
  if (tilt < kStill || tilt > kTilts) follow(mFireYawAngleCollimationScale, tilt > kTilts);
}
