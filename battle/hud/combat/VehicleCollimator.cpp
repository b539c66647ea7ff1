#include "battle/hud/combat/VehicleCollimator.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/hud/parts/SkillProgress.h"
#include "battle/vehicle/ArtilleryVehicle.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/util/AssetLoads.h"
#include "engine/render/camera.h"
#include "engine/ui/touch.h"
#include "scene/camera/CameraView.h"
#include "scene/effects/CameraBattleEffect.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;
using engine::Vec3;

namespace {
constexpr engine::Color kNoTarget{1, 1, 1, 0.7f};  // of the corners

const ArtilleryVehicle* AsArtillery(const Ref<VehicleBase>& vehicle) {
  return dynamic_cast<const ArtilleryVehicle*>(vehicle.get());
}
}  // namespace

void VehicleCollimator::Bind() {
  need("CollimationCamera", mCamera);
  need("CollimationFire", mFire);
  need("Collimation", mCircle);
  need("Mark", mMark);
  need("FirePos", mFirePos);
  need("Facts", mFacts);
  need("Lock", mLock);
  need("ConcealFlag", mConceal);
  need("FireDistance", mDistance);
  need("FireDistanceState", mDistanceState);
  need("FireAngleImage", mElevation);
  need("AngleC", mAngle);
  need("FireDistanceCD", mRange);
  for (std::size_t i = 0; i < mLoading.size(); ++i) {
    const std::string which = i ? std::to_string(i) : "";
    mLoading[i] = {GetUIComponet<engine::Label>(mRoot, "SkillCD" + which),
                   GetUIComponet<engine::Sprite>(mRoot, "RBCircleCD" + which)};
  }
  need("SkillCDState", mSkillCDState);
  need("LockingState", mLockState);
  need("WeaponState", mWeaponState);
  mFirePosSprite = GetUIComponet<engine::Sprite>(mRoot, "FirePos");
  mBloodTexture = AssetLoads::Load<engine::Texture>("GUI/Battle/BloodEffect_c");
  mLowHpTexture = AssetLoads::Load<engine::Texture>("GUI/Battle/LowHpEffect_c");
  BattleEvents::Ins().hit +=
      {*this, [this](const BattleEvents::Hit& hit) {
         const auto* weapon = GetMetaData<StdEquip>(hit.record.weaponId);
         const bool heavy = weapon && weapon->show_blood;
         if (hit.vehicle == mVehicle && hit.change < 0 && heavy && mBlood <= 0 && !hit.vehicle->IsFreeView) mBlood = 1;
       }};
  constexpr const char* kCorners[] = {"TCCircle", "RCCircle", "BCCircle", "LCCircle"};
  for (std::size_t i = 0; i < mCorners.size(); ++i) mCorners[i] = GetUIComponet<engine::Sprite>(mRoot, kCorners[i]);
}

void VehicleCollimator::Follow(const Ref<VehicleBase>& vehicle) {
  mVehicle = vehicle;
  mLandsAtOnce = true;
  mBlood = 0;
}

// Otherwise the picture would stay red behind the results.
void VehicleCollimator::OnShow(bool shown) {
  if (!shown) CameraBattleEffect::UpdateBloodAlpha(0);
}

Vec2 VehicleCollimator::Units(Vec3 pixel) const { return engine::FromScreen(*mRoot, {pixel.x, pixel.y}); }

void VehicleCollimator::Update(float seconds) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const bool aims = mVehicle && (mVehicle->ActivedWeapon || Item()) && !mVehicle->IsDie() && arena &&
                    arena->IsGameReady() && !CameraView::Ins().bTopViewWatch;
  for (const auto& part : {mCamera, mFirePos, mFacts}) UpdateActive(part, aims);
  if (!aims) UpdateActive(mFire, false);
  UpdateActive(mConceal, aims && mVehicle->HideInGrassViewFlag && mVehicle->IsHidden());  // not right after a shot
  UpdateBlood(seconds);
  if (!aims || !engine::Camera::Main()) return;
  VehicleCollimation& aim = mVehicle->GetVehicleCollimation();
  UpdateMarks(aim, seconds);
  UpdateCircle(aim, seconds);
  UpdateElevation();
  UpdateDistance();
  UpdateSkillState(aim);
  mLandsAtOnce = false;
}

// ---- crosshair

void VehicleCollimator::UpdateMarks(VehicleCollimation& aim, float seconds) {
  const engine::Camera& camera = *engine::Camera::Main();
  const Vec3 hit = aim.GetFireHitTargetPosition(), real = aim.GetRealFireTargetPosition();
  const Vec3 pixel = camera.WorldToScreen(hit);
  const bool ahead = pixel.z > 0;  // otherwise the gun still points behind the camera, and its mark is hidden
  mLandsAtOnce |= ahead && !mFire->ActiveSelf();
  UpdateActive(mFire, ahead);
  // Once the turret points where the camera looks, the gun's mark rests in the middle of the screen. Artillery looks at
  // its target from another angle than it fires.
  const float behind = engine::Angle(mVehicle->GetFireYawRotation() * engine::kForward,
                                     mVehicle->GetCameraRotation() * engine::kForward);
  const float away = mVehicle->IsLocalVehicle() && !AsArtillery(mVehicle) ? std::clamp(behind, 0.f, 1.f) : 1;
  if (ahead)
    mFirePlace = mFirePlace + (Units(pixel) * away - mFirePlace) * (mLandsAtOnce ? 1 : std::min(1.f, 10 * seconds));
  mFire->SetLocalPosition({mFirePlace.x, mFirePlace.y, 0});

  // If an obstacle is between the gun and the point that the player sees, a mark shows where the shell would hit: a
  // large one if it would miss an enemy.
  constexpr float kSmall = 18, kLarge = 28;  // units
  const float blocked = GunBlocked(*mVehicle);
  mStopped = (blocked > kGunStopped || aim.IsBlockedByBunkers) && AimedEnemy();
  const Vec3 end = camera.WorldToScreen(real);
  if (mFirePosSprite) {
    mFirePosSprite->color = {1, 1, 1, end.z > 0 ? blocked : 0};
    mFirePosSprite->size = mStopped ? Vec2{kLarge, kLarge} : Vec2{kSmall, kSmall};
  }
  const Vec2 at = Units(end);
  mFirePos->SetLocalPosition({at.x, at.y, 0});
}

void VehicleCollimator::UpdateCircle(VehicleCollimation& aim, float seconds) {
  constexpr float kLeast = 22, kMost = 420;  // units
  const engine::Camera& camera = *engine::Camera::Main();
  const Vec3 hit = aim.GetFireHitTargetPosition();
  const Vec2 middle = Units(camera.WorldToScreen(hit)),
             rim = Units(camera.WorldToScreen(hit + engine::kUp * aim.GetFireRadiusDistance()));
  if (!mCircle) return;
  float across = std::clamp(2 * Length(rim - middle), kLeast, kMost);
  if (const ArtilleryVehicle* artillery = AsArtillery(mVehicle)) {  // from above, a line on the ground shows the spread
    constexpr float kNear = 80, kFar = 40, kHidden = 0.01f;
    across =
        CameraView::Ins().CameraKickoff() ? kHidden : std::lerp(kNear, kFar, artillery->GetArtilleryDistanceFactor());
  }
  const float size = mLandsAtOnce ? across : std::lerp(mCircle->size.x, across, std::min(1.f, 15 * seconds));
  mCircle->size = {size, size};
}

// ---- elevation, distance, reload times

const BattlePropSkillBase* VehicleCollimator::Item() const { return mVehicle ? AimedItem(*mVehicle) : nullptr; }

// The gun's pitch within its range, orange at the limits, where the gun can't follow the view.
void VehicleCollimator::UpdateElevation() {
  const float share = std::clamp(mVehicle->GetVehicleBodyYawAngleFactor(), 0.f, 1.f);
  const bool ends = share < 0.01f || share > 0.99f;
  if (mElevation) {
    mElevation->fillAmount = share;
    mElevation->color = ends ? SkillColors::CDOrange : SkillColors::CDGreen;
  }
  const FireRange range = mVehicle->GetFireRange();
  UpdateLabel(mAngle, Format("{0}°", int(std::lround(std::lerp(range.YawMin, range.YawMax, share)))));
}

void VehicleCollimator::UpdateDistance() {
  const float most = mVehicle->GetVehicleCollimation().GetFireDistanceMax();
  const int distance = int(std::ceil(mVehicle->GetFireDistance()));
  // Artillery can't aim farther than it reaches: only slopes make the way longer.
  const bool far = float(distance) > most && mVehicle->GetVehicleType() != EVehicleType::Vehicle_Artillery;
  constexpr engine::Color kFar{1, 0.36f, 0.3f, 1}, kNear{1, 1, 1, 0.9f};
  constexpr int kBlocked = -2;  // the distance would be that of the place behind the obstacle
  // Players see ten metres per world unit.
  const int shown = mStopped ? kBlocked : far ? int(std::ceil(most * 10)) : distance * 10;
  if (std::exchange(mCachedDistance, shown) != shown)
    UpdateLabel(mDistance, mStopped ? L("ID_UI_Blocked_State") : Format(L("ID_UI_Distance"), shown));
  if (mDistance) mDistance->color = far || mStopped ? kFar : kNear;
  UpdateLabel(mDistanceState, far && !mStopped && AimedEnemy() ? L("ID_UI_Distance_State") : "");  // the sky always is
  if (!mRange) return;
  mRange->fillAmount = most > 0 ? std::min(float(distance) / most, 1.f) : 0;
  mRange->color = mRange->fillAmount > 0.99f ? SkillColors::CDOrange : SkillColors::CDGreen;
}

// The reload time beside the crosshair, and a ring around it that closes until the gun is ready.
void VehicleCollimator::ShowLoading(std::size_t which, const BattleSkillBase* skill) {
  const auto& [time, ring] = mLoading[which];
  const SkillProgress progress = skill ? Progress(*skill) : SkillProgress{};
  const bool ready = !progress.waits && (!skill || skill->MaxCount() <= 1);
  UpdateLabel(time, progress.waits ? Format(L("ID_UI_Second"), progress.text) : ready ? "" : progress.text);
  if (time) time->color = progress.waits ? SkillColors::CDOrange : progress.color;
  if (!ring) return;
  const float pause = skill ? ShotPause(*skill) : 0;
  ring->fillAmount = progress.waits ? progress.share : pause > 0 ? 1 - pause : 0;
  ring->color = progress.waits || pause > 0 ? SkillColors::CDOrange : progress.color;
}

void VehicleCollimator::UpdateSkillState(const VehicleCollimation& aim) {
  if (Item()) return ShowItem();
  const auto& group = mVehicle->ActivedWeapon;
  BattleSkillBase* const skill = group->GroupSkill ? group->GroupSkill.get() : group->MainWeaponSkill();
  if (!skill) return;
  const SkillProgress progress = Progress(*skill);
  const auto parts = skill->SubSkills();
  ShowLoading(0, parts.empty() ? skill : parts[0].get());
  ShowLoading(1, parts.size() > 1 ? parts[1].get() : nullptr);
  // A magazine that fills itself waits until the player releases the trigger.
  const bool waits = group->CanAutoReload() && skill->IsClientStartSkillState() && skill->Count() < 1;
  UpdateLabel(mSkillCDState, skill->IsManualReloading() ? L("ID_UI_Reloading_Desc") : waits ? L("ID_UI_Release") : "");
  UpdateLabel(mWeaponState, skill->IsBroken() ? L("ID_WeaponBroken") : "");
  const engine::Color color = skill->IsLockingTarget() ? SkillColors::CDOrange : progress.color;
  const float alpha = aim.IsHitPositionBlockedFromCamera ? 0.5f : mStopped ? 0.3f : 0.95f;
  for (const auto& sprite : {mCircle, mMark})
    if (sprite) sprite->color = {color.r, color.g, color.b, alpha};
  UpdateSprite(mMark, "aim.mark" + std::to_string(group->CollimationStarType));
  UpdateLock(*skill);
}

// A racer's missile needs no time to lock on: it follows whom the gun points at.
void VehicleCollimator::ShowItem() {
  for (std::size_t i = 0; i < mLoading.size(); ++i) ShowLoading(i, nullptr);
  for (const auto& label : {mSkillCDState, mWeaponState}) UpdateLabel(label, "");
  for (const auto& sprite : {mCircle, mMark})
    if (sprite) sprite->color = SkillColors::CDGreen;
  UpdateSprite(mMark, "aim.mark8");
  const bool target = bool(mVehicle->GetTurretFireAimedTarget());
  UpdateActive(mLock, true);
  UpdateLabel(mLockState, target ? L("ID_UI_Locked_State") : "");
  ShowCorners(1, target ? SkillColors::CDGreen : kNoTarget);
}

// The four corners close while a missile locks on its target.
void VehicleCollimator::UpdateLock(const BattleSkillBase& skill) {
  const bool target = bool(mVehicle->GetTurretFireAimedTarget());
  const bool locks = skill.LocksOn();  // whatever kind of weapon the tables call it
  UpdateActive(mLock, locks);
  if (!locks) return UpdateLabel(mLockState, "");
  const bool locking = skill.IsLockingTarget();
  const bool told = skill.IsManualReloading();  // by the line above
  UpdateLabel(mLockState, !target || told       ? ""
                          : skill.IsReloading() ? L("ID_UI_Reloading_Desc")
                          : locking             ? L("ID_UI_Locking_State")
                                                : L("ID_UI_Locked_State"));
  ShowCorners(1 - skill.LockTargetCD(), locking ? SkillColors::CDOrange : target ? SkillColors::CDGreen : kNoTarget);
}

void VehicleCollimator::ShowCorners(float locked, engine::Color color) {
  constexpr float kClosed = 50, kOpen = 90, kOpening = 0.2f;  // units, share of the time
  const float share = std::clamp(locked, 0.f, 1.f);
  const float out = share < kOpening ? std::lerp(kClosed, kOpen, share / kOpening)
                                     : std::lerp(kOpen, kClosed, (share - kOpening) / (1 - kOpening));
  constexpr Vec2 kWays[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
  for (std::size_t i = 0; i < mCorners.size(); ++i) {
    if (!mCorners[i]) continue;
    mCorners[i]->Node().SetLocalPosition({kWays[i].x * out, kWays[i].y * out, 0});
    mCorners[i]->color = color;
  }
}

// ---- screen effect after a hit, or with few hit points

void VehicleCollimator::UpdateBlood(float seconds) {
  constexpr float kLow = 0.33f, kBeat = 2, kFades = 1.2f;  // s
  mBlood = std::max(0.f, mBlood - seconds / kFades);
  const bool low = mVehicle && !mVehicle->IsDie() && !mVehicle->IsFreeView &&
                   float(mVehicle->GetHP()) < float(mVehicle->GetMaxHp()) * kLow;
  mHeartTime = low ? mHeartTime - seconds : 0;
  if (low && mHeartTime <= 0) {
    mHeartTime = kBeat;
    PlayHudSound("heart");
  }
  const float beat = low ? 0.25f + 0.45f * mHeartTime / kBeat : 0;
  CameraBattleEffect::SetScreenBloodTexture(mBlood > 0 ? mBloodTexture : mLowHpTexture);
  CameraBattleEffect::UpdateBloodAlpha(mBlood > 0 ? mBlood : beat);
}
