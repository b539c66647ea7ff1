#include "battle/weapons/skills/AimedArea.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/traps/GroundThing.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "engine/render/camera.h"

#include <algorithm>
#include <array>

using engine::Vec3;

void AimedArea::Init(const NewSkill& made) {
  CanceledEffectSkill::Init(made);
  mAim.SetSide(true);
  mWarning.SetSide(false);
  mPin.SetColor({1, 0.85f, 0.3f, 0.8f});
  if (made.Science) mArea = AreaOf(*made.Science);
}

Vec3 AimedArea::AimedPlace() const {
  return GameUtil::GetTerrainPos(mOwner->GetAimedFireTargetPosition(false), 0, false);
}

void AimedArea::UpdateSkill(float DeltaTime) {
  CanceledEffectSkill::UpdateSkill(DeltaTime);
  if (IsActived() && mOwner->IsLocalVehicle()) {
    const Vec3 at = AimedPlace();
    Lay(at, mOwner->GetPosition());
    Outline(mAim);
    Pin(at);
  } else {
    mAim.Hide();
    mPin.Hide();
  }
  if ((mWarns -= DeltaTime) <= 0) mWarning.Hide();
  if (const auto camera = engine::Camera::Main())
    for (GroundLine* line : {&mAim, &mPin, &mWarning}) line->KeepThin(*camera);
}

void AimedArea::Lay(Vec3 at, Vec3 from) {
  mArea.Lay(at.x, at.z, from.x, from.z);
  mHeight = at.y;
}

void AimedArea::Warn(float seconds) {
  mWarns = seconds;
  Outline(mWarning);
}

void AimedArea::Outline(GroundLine& line) const {
  const Vec3 at{mArea.x, mHeight, mArea.z}, way{mArea.wayX, 0, mArea.wayZ};
  if (mArea.box)
    line.Box(at, way, mArea.across, mArea.along);
  else
    line.Ellipse(at, way, mArea.along, mArea.across);
}

// A vertical line above the area, since the outline is hard to see from a distance.
void AimedArea::Pin(Vec3 at) {
  constexpr float kLeast = 9, kShare = 0.12f;  // minimum height in metres; height as a share of the distance
  const float height = std::max(kLeast, kShare * Distance(mOwner->GetPosition(), at));
  mPin.Arc(std::array{at + engine::kUp * height, at});
}

// Only a weapon's skill has an effect on the vehicle itself.
void LaidArea::OnServerTriggerSkill(const SkillTrigger& trigger) {
  if (mOwner && !mOwner->IsDie() && mWeapon) AimedArea::OnServerTriggerSkill(trigger);
}

// Its row needs no size.
void AirDropSupplySkill::Init(const NewSkill& made) {
  constexpr float kRadius = 5;  // metres
  LaidArea::Init(made);
  mArea.along = mArea.across = kRadius;
}

// Team-mates must be able to drive there: before a river or a house the crate falls to the side.
Vec3 AirDropSupplySkill::AimedPlace() const {
  constexpr float kAway = 20;  // metres
  const auto at = [this](float turn) {
    const Vec3 way = GameUtil::GetAngleVector(mOwner->GetAngle() + turn);
    return GameUtil::GetTerrainPos(mOwner->GetPosition() + way * kAway, 0, false);
  };
  for (const float turn : {0.f, 45.f, -45.f, 90.f, -90.f, 180.f})
    if (const Vec3 place = at(turn); IsReachable(place, mOwner->GetPosition())) return place;
  return at(0);
}

namespace {
Vec3 AboveGroundOf(const VehicleBase& owner, Vec3 at) {
  constexpr float kHeight = 20;  // metres
  return {at.x, GameUtil::GetTerrainHeight(owner.GetPosition(), false) + kHeight, at.z};
}
}  // namespace

Vec3 UAVSkill::GetSkillCastPos() const { return AboveGroundOf(*mOwner, mOwner->GetPosition()); }
Vec3 UAVSkill::GetSkillCastPos2() const { return AboveGroundOf(*mOwner, AimedPlace()); }
