/*
 * Makes a vehicle slip off a slope: the lean of its hull tells whether it is too steep, and the
 * slide goes towards the ground found beneath a point off its roof.
 */
#include "battle/movement/TerrainSlide.h"

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/vehicle/ActorProperty.h"
#include "scene/GameActor.h"

using engine::Vec3;

std::optional<float> GroundUnder(Vec3 point, float above) {
  float height = 0;
  point.y += above;
  if (!GameActor::SampleTerrainHeight(point, height, 0, false, true)) return {};
  return height;
}

Vec3 GetCurBodyNormal(FrameLogicOwner& owner) { return owner.GetFrameLogicOwnerParamQ(FrameParam::Rot) * engine::kUp; }

// The normal's y is the cosine of the tilt, compared in thousandths: a gate of 500 is passed
// beyond 60 degrees.
bool IsNeedPhysicsSlerp(FrameLogicOwner& owner) {
  const ActorProperty* properties = owner.GetActorProperty();
  return MoveSettings::Ins().s_bUseTerrainPhysics && properties &&
         GetCurBodyNormal(owner).y * 1000 < float(properties->GetActorPropertyI(ActPropDef::TerPhyUpGate));
}

void CalcPhysicsSlerp(int deltaTime, FrameLogicOwner& owner, Vec3 point, Vec3 normal, Vec3& way) {
  const ActorProperty* properties = owner.GetActorProperty();
  const float top = properties ? float(properties->GetActorPropertyI(ActPropDef::MaxMoveSpeed)) : 0;
  const Vec3 probe = point + normal * (50 * top / 1000000);
  Vec3 push;
  if (const auto ground = GroundUnder(probe)) {
    const Vec3 down = Normalize(Vec3{probe.x, *ground, probe.z} - point);
    push = down * (top * float(deltaTime) * 1.3f / 1000000);
    // The slide must outweigh the planned way: with 0.3 planned and a push of 0.2, it becomes 0.6,
    // which still leaves 0.3 downhill against a climb.
    if (Length(push) < Length(way)) push = down * (2 * Length(way));
  }
  way += push;
}
