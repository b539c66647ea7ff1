#include "battle/weapons/strikes/DetectionSkillBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleStatus.h"
#include "core/util/SceneUtil.h"

using engine::Vec3;

void DetectionSkillBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  GroundBullet::InitBullet(row, model);
  mPulse = GameUtil::FindSubGameObject(model, "JN_tance");
}

void DetectionSkillBullet::Fire(const BulletLaunch& launch) {
  Launched({.Owner = launch.Owner});
  mSpotter = Spotter(&VehicleStatus::DetectionBulletLight);
  mT = IsNew() ? 0 : kFallen;
  bLanded = false;
  if (mPulse) mPulse->SetActive(false);
  mThing.Lay(launch.Start, 0);
  UpdateBullet(0);
  TriggerBulletFireCallback();
}

void DetectionSkillBullet::UpdateBullet(float DeltaTime) {
  constexpr float kHeight = 60, kFall = 50;  // metres; metres per second cubed
  if (!IsAlive()) return;
  if (!BulletOwer()) return DestroyBullet();
  if (!bLanded) {
    mT += DeltaTime;
    const float height = kHeight - kFall * mT * mT * mT;
    Position = mThing.Place() + engine::kUp * std::max(0.f, height);
    GetGameObject()->SetPosition(Position);
    if (height <= 0) Land();
  }
  constexpr bool kFromAbove = true;  // it reveals helicopters as well
  mThing.ShowToPlayer(*BulletOwer(), Values.ViewDistance, kFromAbove);
  if (bLanded) mSpotter.Look(*BulletOwer(), Position, Values.TriggerRadius, DeltaTime);
}

void DetectionSkillBullet::Land() {
  bLanded = true;
  mThing.Lay(Position, Values.TriggerRadius);
  if (mPulse) mPulse->SetActive(true);
  AssumeGroundHit(Position);
  if (mT < kFallen) PlayFireEffect({}, Position, true);
}

void DetectionSkillBullet::DestroyBullet() {
  if (!IsAlive()) return;
  mSpotter.End();
  GroundBullet::DestroyBullet();
}
