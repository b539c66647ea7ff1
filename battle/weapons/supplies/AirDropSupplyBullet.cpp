#include "battle/weapons/supplies/AirDropSupplyBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;

void AirDropSupplyBullet::Fire(const BulletLaunch& launch) {
  constexpr float kBelow = 10;  // metres below the helicopter or plane
  Launched(launch);
  bLanded = bBoom = false;
  const bool isLaid = GetBulletType()->type == Num(EBattleBulletType::BT_AirDropSupply);  // the others fall from wrecks
  const bool fromAir = isLaid && launch.Owner && launch.Owner->IsHelicopter();
  const Vec3 from = (fromAir ? launch.Owner->GetPosition() : launch.Start) - engine::kUp * kBelow;
  mThing.Lay(launch.Start, 0);
  Position = {mThing.Place().x, std::max(from.y, mThing.Place().y), mThing.Place().z};
  GetGameObject()->SetPose(Position, {});
  ShowParachute(true);
  TriggerBulletFireCallback();
  AssumeGroundHit(mThing.Place());
  if (Position == mThing.Place()) Land();
}

void AirDropSupplyBullet::Land() {
  bLanded = true;
  mMineUpdateTime = 0;
  ShowParachute(false);
  mThing.Lay(mThing.Place(), Values.TriggerRadius);
  ShowBeacon();
}

void AirDropSupplyBullet::UpdateBullet(float DeltaTime) {
  constexpr float kFall = 6;  // metres per second
  if (!IsAlive()) return;
  if (!bLanded) {
    Position.y = std::max(mThing.Place().y, Position.y - kFall * DeltaTime);
    GetGameObject()->SetPosition(Position);
    if (Position == mThing.Place()) Land();
  }
  if (const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle(); player && BulletOwer())
    mThing.ShowToPlayer(*BulletOwer(), player->Data()[ActPropDef::ViewDistance] - Values.ViewDistance);
  if (bLanded) UpdateCheckBoom(DeltaTime);
}

bool AirDropSupplyBullet::CanTriggerBoom(const VehicleBase& vehicle) const {
  return BulletOwer() && &vehicle != BulletOwer().get() && vehicle.IsTeam(*BulletOwer());
}
bool DropCapturedSupplyBullet::CanTriggerBoom(const VehicleBase& vehicle) const {
  return BulletOwer() && vehicle.IsTeam(*BulletOwer());
}

void AirDropSupplyBullet::UpdateCheckBoom(float DeltaTime) {
  constexpr float kInterval = 0.2f;  // s
  if (!Values.IsNeedTrigger || bBoom || (mMineUpdateTime -= DeltaTime) >= 0) return;
  mMineUpdateTime = kInterval;
  auto near = VehiclesNear(Position, Values.TriggerRadius, [this](const VehicleBase& one) {
    return CanTriggerBoom(one) && Distance(one.GetPosition(), Position) < Values.TriggerRadius;  // not from the air
  });
  if (near.empty()) return;
  bBoom = true;
  std::ranges::swap(near.front(),
                    *std::ranges::min_element(near, {}, [this](const auto& one) { return mThing.DistanceTo(*one); }));
  ReportTriggered(*this, Position, std::span(near).first(1));
}
