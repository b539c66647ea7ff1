#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"
#include "engine/physics/query.h"
#include "scene/GameActor.h"

#include <initializer_list>
#include <span>

namespace engine {
class StraightFlight;
}

// How a bullet's hits on some layers are handled.
struct HitRow {
  std::initializer_list<int> layers;
  EHitType type;
  bool fells = false;  // the tree falls, the wall breaks
};

// Tests one step of a bullet's path and finds the first object that it hits, except its own vehicle. False if there is
// none. `exceptions` are used before the common rows (BulletHit.cpp); objects on other layers are vehicles. Vehicles
// and falling objects are notified. `flight`: speeds up the test for a bullet that flies straight on.
bool CastBullet(BattleBulletBase& bullet, engine::Vec3 start, engine::Vec3 end, std::uint32_t layers, HitEnity& hit,
                std::span<const HitRow> exceptions = {}, engine::StraightFlight* flight = nullptr);

// The layers on which bombs end.
inline constexpr auto kStopsBombs =
    engine::Layers(GameActor::LAYER_WATER, GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN, GameActor::LAYER_BRIDGE,
                   GameActor::LAYER_BUNKER_BROKEN_BUFF, GameActor::LAYER_JUMP);

// The hit on a vehicle that is damaged from this place without being touched.
HitEnity HurtFrom(const Ref<VehicleBase>& vehicle, engine::Vec3 place);
