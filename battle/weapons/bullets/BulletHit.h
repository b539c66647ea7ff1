#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"

#include <initializer_list>
#include <span>

namespace engine {
class StraightFlight;
}

// What a bullet does to what lies on some layers.
struct HitRow {
  std::initializer_list<int> layers;
  EHitType type;
  bool fells = false;  // the tree falls, the wall breaks
};

// Casts one step of a bullet's way and tells what it met first; nothing met gives false. It flies through its own
// vehicle. `exceptions` are tried before the common rows (BulletHit.cpp); what no row names is a vehicle. A hit vehicle
// and what falls are told. `flight`: of a bullet that flies straight on, for speed alone.
bool CastBullet(BattleBulletBase& bullet, engine::Vec3 start, engine::Vec3 end, std::uint32_t layers, HitEnity& hit,
                std::span<const HitRow> exceptions = {}, engine::StraightFlight* flight = nullptr);

// A vehicle that something hurts from there without touching it.
HitEnity HurtFrom(const Ref<VehicleBase>& vehicle, engine::Vec3 place);
