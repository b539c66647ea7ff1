#include "battle/weapons/supplies/DropBoxBullet.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "core/util/Ground.h"
#include "engine/assets/node_file.h"
#include "engine/math/trig.h"
#include "resources/ResourceSubsystem.h"
#include "scene/EnvorimentSetter.h"

using engine::Vec3;

namespace {

constexpr const char* kDrone = "Vehicles/Bullets/Models/wurenji/wurenji";
constexpr float kSpeed = 5, kHeight = 15;  // m/s; metres above the ground
// metres of the flight before and after the place; the box is dropped a little early, and the drone vanishes early
constexpr float kBefore = 50, kBehind = 30, kNear = 5;
constexpr float kRelease = (kBefore - kNear) / kSpeed, kEnd = (kBefore + kBehind - kNear) / kSpeed;  // s

}  // namespace

void DropBoxBullet::Fire(const BulletLaunch& launch) {
  Launched(launch);
  isGround_ = false;
  mThing.Lay(launch.Start, Values.TriggerRadius);
  mThing.ShowModel(false);
  ShowParachute(true);
  Position = mThing.Place();
  GetGameObject()->SetPose(Position, {});
  uavDir_ = GameUtil::Get2DDir(Position - EnvorimentSetter::GetRightBottomPoistion());
  uavDropPos_ = GameUtil::GetTerrainPos(Position, kHeight, false);
  const auto drone = ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>(kDrone);
  if (drone && LockStepManager::Instance().SecondsSince(Values.StartGameTurn) < kEnd) {
    uavObj_ = engine::Clone(*drone->Root(), BulletManager::GetTransform());
    rotors_ = FindDroneRotors(*uavObj_);
  }
  TriggerBulletFireCallback();
  AssumeGroundHit(Position);
}

std::array<Vec3, 2> DropBoxBullet::GetDropBoxRunPaths() const {
  return {EnvorimentSetter::GetRightBottomPoistion(), Position};
}

void DropBoxBullet::UpdateBullet(float DeltaTime) {
  if (!IsAlive()) return;
  const float time = LockStepManager::Instance().SecondsSince(Values.StartGameTurn);
  UpdateUAV(time, DeltaTime);
  if (!isGround_)
    UpdateBoxMove(time);
  else
    UpdateCheckBoom(DeltaTime);
}

void DropBoxBullet::UpdateUAV(float time, float DeltaTime) {
  // per second, since game frames are longer than frames; degrees per second
  constexpr float kSmooth = 10, kRotor = 750;
  if (!uavObj_) return;
  if (time >= kEnd) return engine::DestroyNow(uavObj_);
  const Vec3 place = uavDropPos_ + uavDir_ * (time * kSpeed - kBefore);
  const bool begins = Distance(uavObj_->Position(), place) > kNear;
  uavObj_->SetPose(begins ? place : engine::Lerp(uavObj_->Position(), place, std::min(1.f, kSmooth * DeltaTime)),
                   engine::LookRotation(uavDir_));
  TurnRotors(rotors_, kRotor * DeltaTime);
}

// The box sinks more and more slowly.
void DropBoxBullet::UpdateBoxMove(float time) {
  constexpr float kDown = 0.5f;  // metres; then it counts as landed
  if (time < kRelease) return;
  mThing.ShowModel(true);
  const Vec3 from = uavDropPos_ - uavDir_ * kNear;
  const Vec3 place = Position + (from - Position) * trig::Exp(kRelease - time);
  GetGameObject()->SetPosition(place);
  if (Distance(place, Position) < kDown) Land();
}

// From now on only its ring and its beacon are seen.
void DropBoxBullet::Land() {
  isGround_ = true;
  mThing.ShowModel(false);
  updateTime_ = 0;
  GetGameObject()->SetPosition(Position);
  LightBeacon();
}

// Helicopters can reach it from the air.
bool DropBoxBullet::Touches(const VehicleBase& vehicle) const {
  const float radius = Values.TriggerRadius * (vehicle.IsHelicopter() ? 1.5f : 1);
  return mThing.DistanceTo(vehicle) < radius + vehicle.GetBodySize().x / 2 &&
         (vehicle.IsHelicopter() || IsInValidDamageHeight(Position, vehicle.GetPosition()));
}

void DropBoxBullet::UpdateCheckBoom(float DeltaTime) {
  constexpr float kInterval = 0.03f, kAnywhere = 1e6f;  // s; metres: Touches() has the limit
  if (!Values.IsNeedTrigger || (updateTime_ -= DeltaTime) >= 0) return;
  updateTime_ = kInterval;
  const auto near = VehiclesNear(Position, kAnywhere, [this](const VehicleBase& one) { return Touches(one); });
  if (near.empty()) return;
  updateTime_ = kReportAgain;
  ReportTriggered(*this, Position, std::span(near).first(1), true);
}

void DropBoxBullet::DestroyBullet() {
  if (!IsAlive()) return;
  if (uavObj_) engine::DestroyNow(uavObj_);
  Crate::DestroyBullet();
}
