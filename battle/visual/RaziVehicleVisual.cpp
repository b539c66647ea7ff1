/*
 * Builds the visible parts of a ground vehicle from what the base class finds in its model, and
 * switches them when the vehicle dies, respawns, loses a track or is seen differently. Loading
 * fills the helpers for turret, wheels, trails, shadow, smoke and sound; the launcher's colliders
 * follow once the weapons exist. Death hands the turret to blownOff_ and turns its colliders off,
 * and respawning undoes both.
 */
#include "battle/visual/RaziVehicleVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameSetting.h"
#include "engine/physics/query.h"
#include "scene/EnvorimentSetter.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

using engine::Node;
using engine::Vec3;

// ---- loading

void RaziVehicleVisual::LoadModel(Ref<Node> model, Ref<Node> root) {
  VehicleVisual::LoadModel(model, root);
  // Movement and synchronisation test for the body as well, so a model without one stays without
  // effects and is never moved by them.
  if (!mParts.body) return;
  turret_ = VehicleTurret(mVehicle, mParts);
  mVehicle.HasRotateDirWheel = !mParts.HasTracks();
  BuildEffects();
  // Comes last because it switches the trails and the fake shadow, which BuildEffects has just
  // replaced with new ones.
  ProcessMeshShadowing(GameSetting::Quality());
}

void RaziVehicleVisual::BuildEffects() {
  const Vec3 size = Shape().size;
  wheels_ = VehicleWheelController(mVehicle, mParts);
  arenaFakeShadow_ = FakeProjectorShadow(mVehicle, mParts.body, Shape().center, size);
  const bool armouredCar = mVehicle.GetVehicleType() == EVehicleType::Vehicle_Vavova;
  // A hull 3 m wide leaves marks of 0.4 m as Vehicle_Vavova and of 0.5 m otherwise.
  const float width = size.x / (armouredCar ? 7.5f : 6);
  if (armouredCar)  // their marks begin at the front wheels
    for (const auto& mark : {mParts.left.mark, mParts.right.mark})
      if (mark) mark->SetLocalPosition({mark->LocalPosition().x, mark->LocalPosition().y, size.z * 0.275f});
  trails_[0] = VehicleTrail(mParts.left.mark, width);
  trails_[1] = VehicleTrail(mParts.right.mark, width);
  engine_ = EngineSound(mVehicle, mModel);
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  // Without a table row there is neither exhaust smoke nor dust, but wheels, shadow, trails and
  // sound are already in place.
  if (!row) return;
  for (const auto& pipe : mParts.exhausts) smoke_.Add(pipe, "razi_fx_yanchen");
  const std::string dust = EnvorimentSetter::GetTrackDust();
  // The surroundings' dust replaces the vehicle's own only on sides where the row names one; a
  // side with an empty entry keeps it empty.
  for (const auto& [node, usual] :
       {std::pair(mParts.left.dust, row->move_smoke_l), std::pair(mParts.right.dust, row->move_smoke_r)})
    smoke_.Add(node, usual.empty() || dust.empty() ? usual : dust);
}

// The tubes of a rocket launcher reach beyond the vehicle's collider. They get their own, or shells would fly through
// them.
void RaziVehicleVisual::AllWeaponCreateFinished() {
  constexpr int kLauncher = 8;  // StdVehicle::Vehicletype
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  if (mVehicle.GetVehicleType() != EVehicleType::Vehicle_Artillery || !row || row->Vehicletype != kLauncher) return;
  std::erase_if(battery_, [](const auto& gone) { return !gone; });
  for (const auto& group : mVehicle.GetVehicleWeapons())
    for (const auto& weapon : group->GetWeapons()) {
      if (!weapon->EquipmentVisual()) continue;
      std::vector<Ref<engine::MeshRenderer>> tubes;
      for (const auto& object : weapon->EquipmentVisual()->GetGameObjects()) object->Collect(tubes);
      for (const auto& tube : tubes) {
        // A separate node, since it must end when the turret is blown off, while the visible one flies away.
        const auto node = Node::New("_Battery_", &tube->Node());
        node->SetLayer(mModel->Layer());
        node->Add<engine::MeshCollider>()->SetMesh(tube->mesh, true);
        battery_.push_back(node);
        // The node goes into two lists: battery_ is kept apart because StopShells and
        // IsVehicleTurret need the launcher's colliders alone.
        mCollisionGameObjs.push_back(node);
      }
    }
}

bool RaziVehicleVisual::IsVehicleTurret(const Ref<Node>& object) const {
  return VehicleVisual::IsVehicleTurret(object) || (object && std::ranges::count(battery_, object) > 0);
}

void RaziVehicleVisual::StopShells(bool stops) {
  if (mParts.turretCollider) mParts.turretCollider->SetActive(stops);
  for (const auto& node : battery_)
    if (node) node->SetActive(stops);
}

// Reverses the order of LoadModel: these helpers were built on parts that the base class had
// found, so they are dropped before it runs.
void RaziVehicleVisual::DestoryVheicle() {
  for (VehicleTrail& trail : trails_) trail.DestoryTrail();
  smoke_.Clear();
  blownOff_ = {};
  arenaFakeShadow_ = {};
  wheels_ = {};
  VehicleVisual::DestoryVheicle();
}

Vec3 RaziVehicleVisual::GetVehicleBodyCenterPosition() const {
  // Taken from pose_ and not from the nodes, so rocking and the bounce of a landing don't shake
  // this point.
  return mModel ? pose_.position + pose_.Rotation() * Shape().center : mVehicle.GetPosition();
}

// ---- destruction

void RaziVehicleVisual::OnDie(bool dieFlag, bool playAudio) {
  VehicleVisual::OnDie(dieFlag, playAudio);
  Burn();
  falls_ = mVehicle.IsInAir();
  // The fall starts here. UpdateVisualMovement lowers this height from frame to frame, and Motion
  // keeps the wreck from being shown below it.
  fallHeight_ = mVehicle.GetPosition().y;
  arenaFakeShadow_.VehicleViewLODChanged(mVehicle.GetVehicleViewLOD());
  // In these cases the turret stays on the wreck, and its colliders go on stopping shells.
  if (!dieFlag || !mParts.head || !mParts.body) return;
  blownOff_.Begin(mVehicle, mParts.head);
  StopShells(false);
}

void RaziVehicleVisual::OnRelive() {
  VehicleVisual::OnRelive();
  falls_ = false;
  arenaFakeShadow_.VehicleViewLODChanged(mVehicle.GetVehicleViewLOD());
  blownOff_.End();
  StopShells(true);
  for (VehicleTrail& trail : trails_) trail.ResetTrail();
}

void RaziVehicleVisual::BrokenTracks(EHitSide side, bool broken) {
  if (mParts.left.torn.empty() && mParts.right.torn.empty()) {
    if (broken)
      wheels_.ThrowWheel(side != EHitSide::HitSide_Right);
    else
      wheels_.RepairWheels();
    return;
  }
  mVehicle.TrackBreak = broken;
  for (const auto& [parts, hit] :
       {std::pair(&mParts.left, EHitSide::HitSide_Left), std::pair(&mParts.right, EHitSide::HitSide_Right)}) {
    // A hit on the left hides the left tracks and shows the first torn one, while the right side
    // is set to whole. With `broken` false, both sides become whole.
    const bool tears = broken && side == hit && !parts->torn.empty();
    for (const auto& track : parts->tracks) track->SetActive(!tears);
    for (const auto& torn : parts->torn) torn->SetActive(tears && torn == parts->torn.front());
  }
}

// ---- view and quality

// Vehicles that the camera doesn't follow have a FakeProjectorShadow on the ground instead, and leave no marks.
void RaziVehicleVisual::ProcessMeshShadowing(EQuality quality) {
  VehicleVisual::ProcessMeshShadowing(quality);
  for (VehicleTrail& trail : trails_) trail.SetEnabled(mVehicle.IsCameraFocused(), true);
  // The followed vehicle needs the fake shadow only when dynamic shadows are off; the others have
  // it at each quality but the lowest.
  arenaFakeShadow_.EnableFakeShadow(mVehicle.IsCameraFocused() ? !GameSetting::EnableDynamicShadow()
                                                               : quality != EQuality_Low);
}

void RaziVehicleVisual::VehicleViewChanged(EVehicleView NewView) {
  VehicleVisual::VehicleViewChanged(NewView);
  arenaFakeShadow_.VehicleViewChanged(NewView);
}

void RaziVehicleVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  VehicleVisual::VehicleViewLODChanged(NewLOD);
  arenaFakeShadow_.VehicleViewLODChanged(NewLOD);
}

void RaziVehicleVisual::SetCameraFallow(bool followed) {
  // Settles the pose before the base class starts to follow, so that the camera doesn't meet a
  // hull that still lags behind its vehicle.
  if (followed) SynVheicleStateImmediate();
  VehicleVisual::SetCameraFallow(followed);
}
