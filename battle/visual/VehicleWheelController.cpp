/*
 * Moves the wheels and tracks of a vehicle. The constructor sorts the wheels into one set of
 * single wheels and further sets for greater distances, and UpdateVehicleWheelLOD shows one of
 * them. UpdateVehicleWheel then spins and steers the single wheels, fits them to the ground and
 * scrolls the track textures. A thrown wheel is left out of this until RepairWheels puts it back.
 */
#include "battle/visual/VehicleWheelController.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <cmath>

using engine::Node;
using engine::Vec3;

namespace {

EVehicleViewLOD GetDistanceViewLOD(float distance) {
  // The scope counts as near at any distance. Otherwise 100 m is already the second level and 150
  // m the third.
  return CameraView::Ins().CameraKickoff() || distance < 100 ? ViewLOD_0 : distance < 150 ? ViewLOD_1 : ViewLOD_2;
}

}  // namespace

VehicleWheelController::VehicleWheelController(const VehicleBase& vehicle, const VehicleModel& model)
    : vehicle_(&vehicle), model_(model.root) {
  // Needed before the wheels are made, because the highest one on either side limits how far the
  // others may rise.
  float highest = 0;
  for (const VehicleModel::Side& side : {model.left, model.right})
    for (const auto& wheel : side.wheels) highest = std::max(highest, wheel->LocalPosition().y);
  AddSide(model.left, true, highest);
  AddSide(model.right, false, highest);
  for (std::size_t i = 0; i < model.farWheels.size(); ++i)
    for (const auto& wheels : model.farWheels[i]) {
      // Far wheels move to the body and keep their local pose. Set 0 is for the single wheels, so
      // these start at 1.
      wheels->SetParent(model.body, engine::Keep::Local);
      sets_[i + 1].push_back(wheels);
    }
}

void VehicleWheelController::AddSide(const VehicleModel::Side& side, bool left, float highest) {
  const ::StdVehicle* row = vehicle_->Data().StdVehicle();
  const std::size_t count = side.wheels.size();
  for (std::size_t i = 0; i < count; ++i) {
    const Ref<Node>& node = side.wheels[i];
    // The first and the last wheel of a tracked vehicle guide the track, so they hardly move up and down.
    const bool carries = !(row && row->wheelturn != 0) && (i == 0 || i + 1 == count);
    Wheel& wheel = wheels_.emplace_back(NewWheel(node, carries, highest));
    wheel.left = left;
    if (vehicle_->HasRotateDirWheel && i == 0) {
      // Steering gets a node of its own, so that its yaw doesn't mix with the spin that piles up
      // in the wheel's rotation. The joint's first yaw is kept as straight ahead.
      wheel.joint = GameUtil::NewGameObject("WJoint", *node);
      GameUtil::AttachGameObject(wheel.joint, node);
      wheel.yaw = wheel.joint->LocalEuler().y;
    }
    sets_[0].push_back(node);
  }
  for (const auto& track : side.tracks)
    if (auto renderer = track->GetBelow<engine::Renderer>(engine::Include::All)) tracks_.push_back({renderer, left});
}

VehicleWheelController::Wheel VehicleWheelController::NewWheel(const Ref<Node>& node, bool carriesTrack,
                                                               float highest) const {
  const ::StdVehicle* row = vehicle_->Data().StdVehicle();
  Wheel wheel{
      .node = node, .joint = {}, .bone = engine::FindBelow(*model_, node->name + "_b"), .rest = node->LocalPosition()};
  // With a rest height of 0.5, a guiding wheel may sink to 0.3 and any other to 0.25.
  wheel.lowest = wheel.rest.y - (carriesTrack ? 0.2f : 0.25f);
  // Ordinary wheels may rise to the highest wheel's rest height. Guiding wheels take the limit of
  // the row, or stay at their rest height if it is practically 0.
  wheel.highest = !carriesTrack                                      ? highest
                  : row && std::abs(row->wheel_max_height) > 0.0001f ? row->wheel_max_height
                                                                     : wheel.rest.y;
  return wheel;
}

void VehicleWheelController::UpdateVehicleWheelLOD() {
  const EVehicleViewLOD lod = GetDistanceViewLOD(vehicle_->GetVehicleCameraDistance());
  if (std::exchange(wheelLOD_, lod) == lod) return;
  std::size_t shown = lod == ViewLOD_2 ? 2 : lod == ViewLOD_1 ? 1 : 0;
  // A model without wheels for this distance goes on showing its single ones.
  if (sets_[shown].empty()) shown = 0;
  for (std::size_t i = 0; i < sets_.size(); ++i)
    for (const auto& node : sets_[i])
      if (node) node->SetActive(i == shown);
}

void VehicleWheelController::UpdateVehicleWheel(float step, bool stopped) {
  if (!vehicle_ || (wheelLOD_ != ViewLOD_0 && wheelLOD_ != ViewLOD_1)) return;
  const bool focused = vehicle_->IsCameraFocused();
  const EVehicleViewLOD lod = vehicle_->GetVehicleViewLOD();
  const bool enlarged = lod == ViewLOD_1 && CameraView::Ins().CameraKickoff();  // the scope shows its wheels from near
  const bool near = vehicle_->IsRenderable(true) && (lod == ViewLOD_0 || enlarged);
  // Low quality fits only the followed vehicle to the ground; the wheels of others return to rest.
  const bool feels = GameSetting::Quality() == EQuality_Low ? focused : near || focused;
  const float DeltaTime = engine::Time().smoothDelta;
  for (Wheel& wheel : wheels_) {
    if (wheel.thrown) continue;
    // The followed vehicle gets here even with a step of 0, so its wheels can still be steered
    // while it stands.
    if (focused || (near && std::abs(step) > 0.001f)) {
      if (wheel.joint) Steer(wheel, step, stopped);
      // When stopped, the sides turn against each other, as in a turn on the spot. A step of 0.01
      // gives 3 degrees.
      const float turn = 300 * (stopped && wheel.left ? -step : step);
      wheel.node->SetLocalRotation(wheel.node->LocalRotation() * engine::AngleAxis(turn, engine::kRight));
    }
    if (feels)
      SampleGround(wheel, DeltaTime);
    else
      Rest(wheel);
  }
  if (std::abs(step) > 0.001f) RunTracks(step, stopped);
}

void VehicleWheelController::Steer(Wheel& wheel, float step, bool stopped) const {
  constexpr float kMost = 30;  // degrees
  const ERotateDirection way = stopped ? vehicle_->mCachedRotateOp : vehicle_->GetRotateDirection();
  const float share = stopped ? 1 : vehicle_->GetSimulateRotateAccSpeed();
  // Halfway into a right turn, a share of 0.5 aims 15 degrees from straight ahead. Without a
  // direction the wheel goes back to its first yaw.
  const float wanted = wheel.yaw + (way == Rotate_Right ? kMost : way == Rotate_Left ? -kMost : 0) * share;
  const Vec3 angles = wheel.joint->LocalEuler();
  // While stopped the speed doesn't depend on the step, which may be 0 then.
  const float speed = std::abs((stopped ? 0.033f : step) * 2.5f);
  wheel.joint->SetLocalEuler({angles.x, GameUtil::LerpAngle(angles.y, wanted, speed), angles.z});
}

void VehicleWheelController::SampleGround(Wheel& wheel, float DeltaTime) const {
  const Ref<Node>& moved = wheel.Moved();
  const Ref<Node> space = moved->Parent();
  Vec3 ground = space->PointToWorld(GameUtil::Flat(wheel.rest));
  // In the air nothing is sampled: the point stays at height 0 of the parent, which leads the
  // wheel back to its rest height. If no ground is found below a vehicle that isn't in the air,
  // the wheel stays as it is.
  if (!vehicle_->IsInAir() && !GameActor::SampleTerrainBunkerHeight(ground, ground.y, 0)) return;
  const float height = engine::Clamp(space->PointToLocal(ground).y + wheel.rest.y, wheel.lowest, wheel.highest);
  const Vec3 from = moved->LocalPosition();
  // Covers part of the way per frame: half of it at 0.02 s. Only the height changes.
  moved->SetLocalPosition(engine::Lerp(from, {from.x, height, from.z}, 25 * DeltaTime));
  if (wheel.bone) wheel.bone->SetPosition(engine::Lerp(wheel.bone->Position(), moved->Position(), 25 * DeltaTime));
}

void VehicleWheelController::Rest(const Wheel& wheel) {
  if (wheel.Moved()->LocalPosition() == wheel.rest) return;
  wheel.Moved()->SetLocalPosition(wheel.rest);
  if (wheel.bone) wheel.bone->SetPosition(wheel.Moved()->Position());
}

void VehicleWheelController::ThrowWheel(bool left) {
  // Poses of a lost wheel on the left side, relative to its place: metres and degrees.
  static constexpr std::pair<Vec3, Vec3> kPoses[] = {{{-0.35f, -0.3f, 0.1f}, {0, 10, 65}},
                                                     {{-0.15f, -0.2f, -0.1f}, {0, -35, 20}},
                                                     {{-0.25f, -0.25f, 0}, {0, 25, -30}}};
  std::vector<Wheel*> side;
  for (Wheel& wheel : wheels_)
    if (wheel.left == left && !wheel.thrown) side.push_back(&wheel);
  // All wheels of this side are already lost.
  if (side.empty()) return;
  Wheel& wheel = *side[std::size_t(FRandom::RangedRandom(EffectRandom::Ins().random, 0, int(side.size())))];
  const auto& [way, turn] = kPoses[FRandom::RangedRandom(EffectRandom::Ins().random, 0, int(std::size(kPoses)))];
  const float mirror = left ? 1 : -1;
  wheel.thrown = true;
  // For the right side x, yaw and roll change sign: 0.35 m to the left with a roll of 65 becomes
  // 0.35 m to the right with -65.
  wheel.Moved()->SetLocalPose(wheel.rest + Vec3{way.x * mirror, way.y, way.z},
                              engine::FromEuler({turn.x, turn.y * mirror, turn.z * mirror}));
}

void VehicleWheelController::RepairWheels() {
  for (Wheel& wheel : wheels_)
    if (std::exchange(wheel.thrown, false))
      wheel.Moved()->SetLocalPose(wheel.rest, wheel.joint ? engine::AngleAxis(wheel.yaw, engine::kUp) : engine::Quat());
}

void VehicleWheelController::RunTracks(float step, bool stopped) {
  for (Track& track : tracks_) {
    track.offset += (track.left && stopped ? -step : step) * 0.5f;
    // Keeps the offset from 0 up to 1, also when running backwards: -0.25 becomes 0.75. It would
    // otherwise grow and lose precision.
    track.offset -= std::floor(track.offset);
    // The first two numbers are the texture's scale, the last two its offset, so the picture runs
    // along v.
    track.renderer->SetProperty("_MainTex_ST", engine::Vec4{1, 1, 0, track.offset});
  }
}
