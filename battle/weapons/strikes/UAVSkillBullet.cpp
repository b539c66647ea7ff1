/*
 * Flies a drone whose place is worked out anew each frame from its start, its target and the
 * battle's clock, and lets a Spotter light up enemies around it. The drawn Position only trails
 * that computed place, so a long frame leaves no lasting error. Fire() has to come first: it sets
 * the start that Place() measures from and gives the Spotter the flag it writes.
 */
#include "battle/weapons/strikes/UAVSkillBullet.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/Rotors.h"
#include "core/util/Ground.h"
#include "engine/math/trig.h"

#include <algorithm>

using engine::Vec3;

void UAVSkillBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  BattleBulletBase::InitBullet(row, model);
  model->Collect(renders_, engine::Include::All);
  wingTF_ = FindDroneRotors(*model);
}

void UAVSkillBullet::Fire(const BulletLaunch& launch) {
  constexpr float kScale = 2;
  Launched({.Owner = launch.Owner});
  pos_ = launch.Start;
  spotter_ = Spotter(&VehicleStatus::UAVLight);
  // A late joiner begins where the clock puts the drone, not at the launch point, so the smoothing
  // has no long gap to close.
  Position = Place();
  GetGameObject()->SetLocalScale(engine::kOne * kScale);
  GetGameObject()->SetPose(Position, engine::LookRotation(GameUtil::Get2DDir(Values.TargetPos - pos_)));
  visible_ = true;
  for (const auto& renderer : renders_) renderer->SetEnabled(true);
}

// Straight to the circle, then around it.
Vec3 UAVSkillBullet::Place() const {
  constexpr float kHeight = 20;  // metres above the ground
  const float speed = std::max(0.1f, Values.DamageRadius), radius = std::floor(Values.TriggerRadius);
  const Vec3 centre = Values.TargetPos, way = GameUtil::Get2DDir(centre - pos_);
  // With a target 50 m away, a radius of 10 and a speed of 5, the straight part is 40 m and ends
  // after 8 s. At 10 s it has flown 10 m of the circle, which is 1 radian or about 57 degrees. The
  // circle begins on the near side (180 degrees from the way in), so the two parts join without a
  // jump. A start inside the circle has no straight part.
  const float straight = std::max(0.f, GameUtil::DistanceWithoutY(centre, pos_) - radius);
  const float flown = speed * std::max(0.f, LockStepManager::Instance().SecondsSince(Values.StartGameTurn));
  Vec3 at = pos_ + way * flown;
  if (flown >= straight) {
    const float turned = radius > 0 ? (flown - straight) / radius * trig::kDegrees : 0;
    at = centre + GameUtil::GetAngleVector(GameUtil::GetVectorAngle(way) + 180 + turned) * radius;
  }
  return GameUtil::GetTerrainPos(at, kHeight, true);
}

void UAVSkillBullet::UpdateBullet(float DeltaTime) {
  // per second, since game frames are longer than frames; degrees per second
  constexpr float kSmooth = 8, kRotor = 750;
  if (!IsAlive()) return;
  if (!BulletOwer()) return DestroyBullet();
  const Vec3 to = Place();
  // A frame of 1/60 s closes about 13% of the gap; from 0.125 s on the share stays at 1, or the
  // drone would overshoot.
  const Vec3 next = Lerp(Position, to, std::min(1.f, DeltaTime * kSmooth)), way = GameUtil::Get2DDir(next - Position);
  if (way != Vec3{}) GetGameObject()->SetRotation(engine::LookRotation(way));
  GetGameObject()->SetPosition(Position = next);
  TurnRotors(wingTF_, kRotor * DeltaTime);
  UpdateVisible();
  spotter_.Look(*BulletOwer(), Position, Values.TriggerRadius, DeltaTime);
}

void UAVSkillBullet::UpdateVisible() {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return;
  const bool seen = BulletOwer()->IsTeam(*player) || player->IsFreeView ||
                    GameUtil::DistanceWithoutY(Position, player->GetPosition()) <= Values.ViewDistance;
  // Renderers are touched only when the answer changes; Fire() sets the flag and the renderers
  // together so that they agree from the start.
  if (std::exchange(visible_, seen) == seen) return;
  for (const auto& renderer : renders_) renderer->SetEnabled(seen);
}

void UAVSkillBullet::DestroyBullet() {
  if (!IsAlive()) return;
  spotter_.End();
  TriggerBulletDestoryCallback();
  PlayExploredEffect();
  BattleBulletBase::DestroyBullet();
}
