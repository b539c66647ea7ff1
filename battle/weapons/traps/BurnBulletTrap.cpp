#include "battle/weapons/traps/BurnBulletTrap.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "tables/rows_battle.h"

#include <algorithm>
#include <map>

namespace {

struct Flames : RunDatas<Flames> {
  std::map<const BurnBulletTrap*, engine::Vec3> places;
};

}  // namespace

BurnBulletTrap::~BurnBulletTrap() { DestroyBullet(); }

void BurnBulletTrap::CreateTarp(engine::Vec3 FirePos) {
  mThing.Lay(FirePos, DamageRadius);
  auto& places = Flames::Ins().places;
  if (std::ranges::any_of(places,
                          [&](const auto& other) { return Distance(other.second, FirePos) < 2 * DamageRadius; }))
    return;
  places[this] = FirePos;
  mEffect.Begin(VehicleOwer, BulletGUID, TrapInfo->battleeffect, mThing.Place());
}

void BurnBulletTrap::OnUpdate(float) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player || !VehicleOwer) return;
  mThing.ShowToPlayer(*VehicleOwer, player->Data()[ActPropDef::MineViewDistance] + ViewDistance);
  mEffect.Show(mThing.Visible());
}

void BurnBulletTrap::DestroyBullet() {
  Flames::Ins().places.erase(this);
  mEffect.End();
  mThing.SetVisible(false);
}
