/*
 * Lays the ring of a burning place, and lights its flames only if no fire in the shared list is
 * too close. OnUpdate() keeps trying, so a trap that was held back takes over once its neighbour
 * has left the list.
 */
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
  Kindle();
}

void BurnBulletTrap::Kindle() {
  auto& places = Flames::Ins().places;
  // With a radius of 5, a fire 9 m away holds this one back; at 10 m both burn.
  const engine::Vec3 place = mThing.Place();
  // That is also true for itself, once it burns.
  if (std::ranges::any_of(places, [&](const auto& fire) { return Distance(fire.second, place) < 2 * DamageRadius; }))
    return;
  places[this] = place;
  mEffect.Begin(TrapInfo->battleeffect, place, IsNew);
}

void BurnBulletTrap::OnUpdate(float) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player || !VehicleOwer) return;
  Kindle();
  mThing.ShowToPlayer(*VehicleOwer, player->Data()[ActPropDef::MineViewDistance] + ViewDistance);
  mEffect.Show(mThing.Visible());
}

void BurnBulletTrap::DestroyBullet() {
  // Frees the place for a neighbour. Erasing twice does no harm, so the destructor can call this
  // again.
  Flames::Ins().places.erase(this);
  mEffect.End();
  mThing.SetVisible(false);
}
