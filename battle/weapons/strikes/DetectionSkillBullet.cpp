/*
 * Drops a probe and lets it watch its surroundings. Fire() resets the state left from earlier use
 * and runs one update at once; updates lower the probe until Land() switches it to its landed
 * state, after which the spotter searches each time.
 */
#include "battle/weapons/strikes/DetectionSkillBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleStatus.h"
#include "core/util/SceneUtil.h"

using engine::Vec3;

void DetectionSkillBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  GroundBullet::InitBullet(row, model);
  pulse_ = GameUtil::FindSubGameObject(model, "JN_tance");
}

void DetectionSkillBullet::Fire(const BulletLaunch& launch) {
  Launched({.Owner = launch.Owner});
  spotter_ = Spotter(&VehicleStatus::DetectionBulletLight);
  // After 2 s the height formula gives -340, so a probe that isn't new lands in the update that
  // Fire() runs, and Land() skips the landing effect.
  time_ = IsNew() ? 0 : kFallen;
  landed_ = false;
  if (pulse_) pulse_->SetActive(false);
  mThing.Lay(launch.Start, 0);
  UpdateBullet(0);
  TriggerBulletFireCallback();
}

void DetectionSkillBullet::UpdateBullet(float DeltaTime) {
  constexpr float kHeight = 60, kFall = 50;  // metres; metres per second cubed
  if (!IsAlive()) return;
  // The calls below dereference the owner, so the probe ends with it.
  if (!BulletOwer()) return DestroyBullet();
  if (!landed_) {
    time_ += DeltaTime;
    // The cubic fall from 60 metres reaches the ground after about 1.06 s.
    const float height = kHeight - kFall * time_ * time_ * time_;
    Position = mThing.Place() + engine::kUp * std::max(0.f, height);
    GetGameObject()->SetPosition(Position);
    if (height <= 0) Land();
  }
  constexpr bool kFromAbove = true;  // it reveals helicopters as well
  mThing.ShowToPlayer(*BulletOwer(), Values.ViewDistance, kFromAbove);
  if (landed_) spotter_.Look(*BulletOwer(), Position, Values.TriggerRadius, DeltaTime);
}

void DetectionSkillBullet::Land() {
  landed_ = true;
  // Fire() laid it with radius 0; the real radius counts only from the landing on.
  mThing.Lay(Position, Values.TriggerRadius);
  if (pulse_) pulse_->SetActive(true);
  AssumeGroundHit(Position);
  if (time_ < kFallen) PlayFireEffect({}, Position, true);
}

void DetectionSkillBullet::DestroyBullet() {
  if (!IsAlive()) return;
  // The spotter has to stop before the bullet is given up.
  spotter_.End();
  GroundBullet::DestroyBullet();
}
