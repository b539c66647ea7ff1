#include "battle/weapons/supplies/AirDropSupplyBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "engine/physics/query.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;

namespace {

// Nobody could reach a crate inside the wreck. It lies on the side of the vehicle's killer if there is room, and no
// deep water.
Vec3 BesideWreck(Vec3 wreck, Vec3 killer) {
  constexpr auto kSolid =
      engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_NO_MOVEABLE, GameActor::LAYER_TERRAIN);
  constexpr float kAside = 8;  // metres
  constexpr Vec3 kOver{0, 2, 0};
  const Vec3 way = GameUtil::Get2DDir(killer - wreck) * kAside;
  for (const float turn : {0.f, 90.f, -90.f, 180.f}) {
    const Vec3 place = GameUtil::GetTerrainPos(wreck + GameUtil::RotateAroundAxis(way, turn, engine::kUp), 0, false);
    if (!engine::Linecast(wreck + kOver, place + kOver, kSolid) && IsReachable(place, wreck)) return place;
  }
  return wreck;
}

Vec3 Afloat(Vec3 ground) {
  constexpr float kSinksIn = 0.4f;  // metres
  return {ground.x, std::max(ground.y, GroundLine::OnWater(ground).y - kSinksIn), ground.z};
}

}  // namespace

void AirDropSupplyBullet::Fire(const BulletLaunch& launch) {
  constexpr float kBelow = 10;  // metres below the helicopter or plane
  Launched(launch);
  landed_ = false;
  const auto kind = EBattleBulletType(GetBulletType()->type);
  const bool isLaid = kind == EBattleBulletType::BT_AirDropSupply;  // the others fall from wrecks
  const bool fromAir = isLaid && launch.Owner && launch.Owner->IsHelicopter();
  // The killer owns a crate for their side. The server may not say where they were.
  const bool ofSide = kind == EBattleBulletType::BT_CapturedSupply && launch.Owner;
  const Vec3 killer = ofSide && Values.TargetPos == launch.Start ? launch.Owner->GetPosition() : Values.TargetPos;
  const Vec3 from = (fromAir ? launch.Owner->GetPosition() : launch.Start) - engine::kUp * kBelow;
  mThing.Lay(isLaid ? launch.Start : BesideWreck(launch.Start, killer), 0);
  place_ = Afloat(mThing.Place());
  Position = IsNew() && from.y > place_.y ? from : place_;
  GetGameObject()->SetPose(Position, engine::FromToRotation(engine::kUp, Position - place_));
  ShowParachute(true);
  TriggerBulletFireCallback();
  AssumeGroundHit(place_);
  if (Position == place_) Land();
}

void AirDropSupplyBullet::Land() {
  landed_ = true;
  mineUpdateTime_ = 0;
  ShowParachute(false);
  mThing.Lay(mThing.Place(), Values.TriggerRadius);
  LightBeacon();
  Vec3 ground = engine::kUp;
  GameActor::SampleTerrainNormal(Position + engine::kUp, ground, false);
  lies_ = engine::FromToRotation(engine::kUp, ground);
}

void AirDropSupplyBullet::UpdateBullet(float DeltaTime) {
  constexpr float kFall = 6, kTilt = 10;  // metres per second; share of the way per second
  if (!IsAlive()) return;
  if (landed_) {
    const engine::Quat now = GetGameObject()->Rotation();
    GetGameObject()->SetRotation(engine::Slerp(now, lies_, std::min(1.f, kTilt * DeltaTime)));
  } else {
    const Vec3 left = place_ - Position;
    const float step = kFall * DeltaTime;
    Position = Length(left) > step ? Position + Normalize(left) * step : place_;
    GetGameObject()->SetPosition(Position);
    if (Position == place_) Land();
  }
  if (const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle(); player && BulletOwer())
    mThing.ShowToPlayer(*BulletOwer(), player->Data()[ActPropDef::ViewDistance] - Values.ViewDistance);
  ShowBeacon(mThing.Visible());
  if (landed_) UpdateCheckBoom(DeltaTime);
}

bool AirDropSupplyBullet::CanTriggerBoom(const VehicleBase& vehicle) const {
  return BulletOwer() && &vehicle != BulletOwer().get() && vehicle.IsTeam(*BulletOwer());
}
bool DropCapturedSupplyBullet::CanTriggerBoom(const VehicleBase& vehicle) const {
  return BulletOwer() && vehicle.IsTeam(*BulletOwer());
}

void AirDropSupplyBullet::UpdateCheckBoom(float DeltaTime) {
  constexpr float kInterval = 0.2f;  // s
  if (!Values.IsNeedTrigger || (mineUpdateTime_ -= DeltaTime) >= 0) return;
  mineUpdateTime_ = kInterval;
  const auto near = VehiclesNear(Position, Values.TriggerRadius, [this](const VehicleBase& one) {
    // not from a bridge above it, nor from a helicopter, unless the server lets it reach that far
    return CanTriggerBoom(one) && Distance(one.GetPosition(), Position) < Values.TriggerRadius;
  });
  if (near.empty()) return;
  mineUpdateTime_ = kReportAgain;
  // Servers expect its name only within this radius.
  const bool named = Distance(near.front()->GetPosition(), Position) < Values.DamageRadius;
  ReportTriggered(*this, Position, std::span(near).first(named ? 1 : 0));
}
