#include "lobby/showroom/DepotVehicleVisual.h"

#include "battle/visual/Rotors.h"
#include "core/setting/GameSetting.h"
#include "core/util/SceneUtil.h"
#include "lobby/showroom/DepotVehicle.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_vehicle.h"

using engine::Node;
using engine::Vec3;

namespace {

// How far the wheels, tracks or skids reach below the model's origin.
float Depth(const std::vector<Ref<engine::Renderer>>& renderers, const Node& model) {
  float lowest = 0;
  for (const auto& renderer : renderers)
    if (renderer && renderer->Enabled() && renderer->Node().Active())
      lowest = std::min(lowest, renderer->WorldBounds().min.y - model.Position().y);
  return -lowest;
}

// The glow in front of a headlight; it is destroyed with the lamp.
void Light(const Ref<Node>& lamp) {
  constexpr float kBefore = 0.025f;  // metres in front of the lamp, to be outside its glass
  ResourceSubsystem::LoadResourceInstanceAsyn(0, "Vehicles/Common/VehicleLight",
                                              {*lamp, [lamp](Ref<Node> flare) {
                                                 if (!flare) return;
                                                 const float side = lamp->LocalPosition().z > 0 ? kBefore : -kBefore;
                                                 GameUtil::AttachGameObject(lamp, flare, {0, 0, side}, engine::kOne);
                                                 GameUtil::SetLayer(flare, lamp->Layer());
                                               }});
}

}  // namespace

DepotVehicleVisual::DepotVehicleVisual(DepotVehicle& vehicle) : VehicleVisual(vehicle), depot_(vehicle) {}

void DepotVehicleVisual::LoadModel(Ref<Node> model, Ref<Node> root) {
  VehicleVisual::LoadModel(model, root);
  if (!mParts.body) return;
  depth_ = Depth(mCachedMeshrenders, *mModel);
  ShowRotors(mParts.rotors, false);
  if (const auto* row = mVehicle.Data().StdVehicle(); row && row->car_light)
    for (const auto& lamp : mParts.lamps) Light(lamp);
  vehicleShadow_ = FakeProjectorShadow(mVehicle, mParts.body, Shape().center, Shape().size);
  VehicleViewLODChanged(ViewLOD_0);
  ProcessMeshShadowing(GameSetting::Quality());
}

void DepotVehicleVisual::DestoryVheicle() {
  vehicleShadow_ = {};
  VehicleVisual::DestoryVheicle();
}

// The whole model casts a shadow, at the lowest quality only a simple hull. Without shadows a dark sheet lies below it.
void DepotVehicleVisual::ProcessMeshShadowing(EQuality quality) {
  CastShadow(quality == EQuality_Low ? Shadow::Simple : Shadow::Full, quality != EQuality_Low);
  vehicleShadow_.EnableFakeShadow(!GameSetting::EnableDynamicShadow());
}

// The pedestal below the vehicle may be turned.
engine::Quat DepotVehicleVisual::Aim() const {
  const engine::Quat aim = engine::FromEuler({-depot_.TurretYawAngle, depot_.TurretAngle, 0});
  return mModel ? mModel->Rotation() * aim : aim;
}
Vec3 DepotVehicleVisual::GetVehicleFireAngle() const { return ToEuler(Aim()); }
Vec3 DepotVehicleVisual::GetVehicleFireDirection() const { return Aim() * engine::kForward; }

void DepotVehicleVisual::SynVheicleStateImmediate() {
  if (!mModel || !mParts.body) return;
  const engine::Quat heading = engine::AngleAxis(depot_.BodyAngle, engine::kUp);
  const Vec3 behind = heading * engine::kForward * depot_.VehicleZOffset;
  const float height = (depot_.VehicleHeightOffset + depth_) * mModel->LocalScale().y;  // pedestals have small models
  mModel->SetLocalPosition(depot_.Place + engine::kUp * height - behind);
  mParts.body->SetLocalRotation(heading);
  if (mParts.head) mParts.head->SetRotation(mModel->Rotation() * engine::AngleAxis(depot_.TurretAngle, engine::kUp));
}

void DepotVehicleVisual::UpdateVisualMovement(float DeltaTime, bool) {
  const float speed = mVehicle.IsHelicopter() ? 100 : 400;  // degrees a second
  TurnRotors(mParts.rotors, -speed * DeltaTime);
  SynVheicleStateImmediate();
}
