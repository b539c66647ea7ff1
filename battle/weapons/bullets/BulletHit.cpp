/*
 * Turns a ray test along one step of a bullet's path into a HitEnity. The layer of the object that
 * was met picks a row, which gives the type of hit; an object without a row is treated as a
 * vehicle, which is asked for part, armor and side and is told of the hit. CastBullet passes
 * through the shooter's own vehicle and looks a little below water. HurtFrom fills in the same
 * details for a vehicle that no ray has touched, and notifies nobody.
 */
#include "battle/weapons/bullets/BulletHit.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/props/RaceBoxes.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "engine/physics/flight.h"
#include "scene/scenery/BunkerBroken.h"

#include <algorithm>

using engine::Vec3;

namespace {

using A = GameActor;
constexpr bool kFells = true;

// A layer without a row here counts as a vehicle, so any new kind of obstacle that bullets can
// meet needs one.
const HitRow kHits[] = {
    {{A::LAYER_BUNKER, A::LAYER_BORDER, A::LAYER_BRIDGE, A::LAYER_JUMP}, HitType_Bunker},
    {{A::LAYER_WATER}, HitType_Water},
    {{A::LAYER_TERRAIN}, HitType_Ground},
    {{A::LAYER_DESTORY_WOOD, A::LAYER_FALL_DOWN_TREE, A::LAYER_INVISIBLE, A::LAYER_FALL_DOWN_TREE_GRASS},
     HitType_Tree,
     kFells},
    {{A::LAYER_DESTORY_CONCRETE, A::LAYER_BUNKER_BROKEN}, HitType_Bunker, kFells},
    {{A::LAYER_BUNKER_BROKEN_BUFF}, HitType_Bunker_Buff},
    {{A::LAYER_BOX}, HitType_RaceBox},
};

// The caller's rows are searched first and thus override the common row for the same layer. Null
// means a vehicle.
const HitRow* RowOf(int layer, std::span<const HitRow> exceptions) {
  for (const std::span<const HitRow> rows : {exceptions, std::span<const HitRow>(kHits)})
    for (const HitRow& row : rows)
      if (std::ranges::find(row.layers, layer) != row.layers.end()) return &row;
  return nullptr;
}

// Needs HitPos and HitNormal to be set. The part comes first because the armor is derived from it.
// If the object belongs to no vehicle, the hit keeps its type but has no vehicle, and nobody is
// notified.
void HitVehicle(BattleBulletBase& bullet, const Ref<engine::Node>& object, Vec3 way, HitEnity& hit) {
  const Ref<VehicleBase>& vehicle = hit.HitVehicle;
  if (!vehicle) return;
  hit.HitPart = vehicle->GetHitPart(object, hit.HitPos, hit.HitNormal);
  hit.HitArmor = vehicle->GetHitArmor(hit.HitPart, hit.HitPos);
  hit.HitSide = vehicle->GetHitSide(hit.HitPos);
  vehicle->OnBeHitted(bullet, hit.HitPos);
  vehicle->AddBeHitButtle({bullet.GetBulletGUID(), way, hit.HitPos});
}

// A vehicle in a ford can also be hit below the surface.
void LookBelowWater(Vec3 way, std::uint32_t layers, engine::RayHit& ray) {
  constexpr float kFar = 15;  // metres; shells meet the water at a flat angle
  constexpr auto kVehicles = engine::Layers(A::LAYER_ACTOR, A::LAYER_ACTOR_LOCAL);
  engine::RayHit below;
  // Water is taken out of the mask, or the ray would meet the same surface again. Only a vehicle
  // replaces the hit: if the bottom comes first, the water remains what was hit. On a path that
  // drops 1 m in 10, the 15 m reach about 1.5 m deep.
  if (ray.collider->Node().Layer() == A::LAYER_WATER &&
      engine::Linecast(ray.point, ray.point + way * kFar, layers & ~engine::Layers(A::LAYER_WATER), &below) &&
      (engine::Layers(below.collider->Node().Layer()) & kVehicles))
    ray = below;
}

}  // namespace

bool CastBullet(BattleBulletBase& bullet, Vec3 start, Vec3 end, std::uint32_t layers, HitEnity& hit,
                std::span<const HitRow> exceptions, engine::StraightFlight* flight) {
  constexpr float kBehind = 0.01f;  // metres; a ray that starts inside a hull doesn't hit it
  const Vec3 way = Normalize(end - start);
  // The shots that this client reports mustn't miss thin obstacles. Missiles are slow: a vehicle that drives towards
  // one may be over it before its next step, and from inside only the way back meets the hull.
  const bool missile = bullet.BattlePropSkill || bullet.TargetVehicle();
  const bool precise = missile || (bullet.BattleSkill && !bullet.BattleSkill->IsRemote());
  engine::RayHit ray;
  const auto meets = [&] {
    // Asked anew in each pass, since `start` moves on when the own vehicle is skipped.
    const std::uint32_t near = flight ? flight->Near(start, end, layers) : layers;
    return precise ? engine::LinecastBothWays(start, end, near, ray) : engine::Linecast(start, end, near, &ray);
  };
  while (meets()) {
    LookBelowWater(way, layers, ray);
    const Ref<engine::Node> object = &ray.collider->Node();
    const HitRow* row = RowOf(object->Layer(), exceptions);
    if (!row) {
      hit.HitVehicle = Battlefield::GetVehicleByCollisionGameObject(object);
      if (hit.HitVehicle && hit.HitVehicle == bullet.BulletOwer()) {
        hit.HitVehicle = nullptr;
        const Vec3 next = ray.point + way * kBehind;
        // Gives up when nothing is left of the step, or when the new start wouldn't lie further
        // on, which would repeat the loop forever. On a step of 10 m, an own hull met at 3 m
        // continues the test at 3.01 m; one met at 9.995 m ends it.
        if (Dot(end - next, way) <= 0 || Dot(next - start, way) <= 0) return false;
        start = next;
        continue;
      }
    }
    hit.HitPos = ray.point;
    hit.HitNormal = ray.normal;
    hit.HitType = row ? row->type : HitType_Vehicle;
    if (!row) HitVehicle(bullet, object, way, hit);
    // Without an owner nothing falls, because the shooter's vehicle passes this on, along with its
    // own position.
    if (row && row->fells && bullet.BulletOwer())
      bullet.BulletOwer()->OnBulletHitDestoryer(object, bullet.BulletOwer()->GetPosition());
    if (hit.HitType == HitType_Bunker_Buff)
      if (const auto broken = object->Get<BunkerBroken>()) hit.TrapId = broken->mInstanceID;
    if (hit.HitType == HitType_RaceBox)
      if (const auto box = object->Get<RaceAtkBoxParam>()) hit.TrapId = box->TrapId;
    return true;
  }
  // Position and type in `hit` are untouched here, so an assumed hit from AssumeFarHit or
  // AssumeGroundHit still holds.
  return false;
}

// `vehicle` mustn't be empty. HitType and HitPos keep their defaults, but Info goes by HitVehicle
// and therefore still describes the vehicle.
HitEnity HurtFrom(const Ref<VehicleBase>& vehicle, Vec3 place) {
  HitEnity hit;
  hit.HitVehicle = vehicle;
  hit.HitPart = vehicle->GetHitPart({}, place);
  hit.HitArmor = vehicle->GetHitArmor(hit.HitPart, place);
  hit.HitSide = vehicle->GetHitSide(place);
  return hit;
}
