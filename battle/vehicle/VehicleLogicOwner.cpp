// VehicleBase as seen by the battle's logic. All values that the logic reads here change only in game frames.
#include "battle/actions/WeaponActions.h"
#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/lockstep/SerialMemPool.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/movement/PathFinder.h"
#include "battle/movement/PushRules.h"
#include "battle/scenery/DestoryObjManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/ServerUpdates.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/stage/StageSubsystem.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "scene/camera/CameraFallow.h"

#include <algorithm>
#include <cmath>
#include <cstring>

using engine::Vec3;
using enum ControlEvent;

// ---- values

Vec3 VehicleBase::GetFrameLogicOwnerParamV(FrameParam param) {
  // Location is the plain place that the logic moves. The three poses below it come from the body
  // that FollowGround steps, so they are as recent as its last call.
  switch (param) {
    case FrameParam::Location: return logic_.position;
    case FrameParam::VisualLocation: return logic_.pose.position;
    case FrameParam::HeadLocation: return logic_.pose.Front(logic_.Shape().Feet());
    case FrameParam::BackLocation: return logic_.pose.Back(logic_.Shape().Feet());
    case FrameParam::CollisionSize: return logic_.CollisionSize();
    default: return {};
  }
}

engine::Quat VehicleBase::GetFrameLogicOwnerParamQ(FrameParam param) {
  if (param == FrameParam::TerrainRotation) return logic_.pose.terrain;
  return param == FrameParam::Rot ? logic_.Rotation() : engine::Quat();
}

Ref<Tracked> VehicleBase::GetFrameLogicOwnerParamO(FrameParam param) {
  return param == FrameParam::BoxCollider ? Ref<Tracked>(logic_.Box()) : nullptr;
}

int VehicleBase::GetFrameLogicOwnerParamI(FrameParam param) {
  switch (param) {
    case FrameParam::CollisionLayerNoVehicle: return int(PathFinder::kObstacles);
    case FrameParam::CollisionLayer:
      // It adds both vehicle layers to the obstacles. SetShape puts each hull on one of these two,
      // so this mask meets vehicles and the one above doesn't ask for them.
      return GetFrameLogicOwnerParamI(FrameParam::CollisionLayerNoVehicle) |
             int(engine::Layers(LAYER_ACTOR, LAYER_ACTOR_LOCAL));
    case FrameParam::CanUseTerrainPhysics: return !IsHelicopter();
    case FrameParam::AirState: return airState_;
    case FrameParam::CanUseJump: return IsVehicleAllowJump();
    case FrameParam::IsHelicopter: return VehicleBase::IsHelicopter();
    case FrameParam::LastReliveGameTurn: return lastReliveTurn_;
    case FrameParam::IsRacingOwner: return RacingVehicle;
    case FrameParam::LastActionGameTurn: return lastActionTurn_;
    case FrameParam::IsLookBattle: return IsLookBattleMode;
    // A parameter of another type also ends here, so a caller can't tell a wrong parameter from a
    // real 0.
    default: return 0;
  }
}

float VehicleBase::GetFrameLogicOwnerParamF(FrameParam param) {
  switch (param) {
    // Rot can be read in two forms: here as the heading in degrees, in the Q getter as a full
    // rotation.
    case FrameParam::Rot: return logic_.angle;
    case FrameParam::HeadRotH: return GetSimFireAngle();
    case FrameParam::HeadRotY: return GetSimFireYawAngle();
    case FrameParam::ArtilleryTargetDistance: return GetCurrentArtilleryTargetDistance();
    case FrameParam::TerrainHeight: return GetVehicleTerrainHeight(logic_.position);
    default: return 0;
  }
}

void VehicleBase::SetFrameLogicOwnerParamV(FrameParam param, Vec3 value) {
  // Location is the one vector that can be written. It is put on the ground first, and
  // SetLogicPosition then moves the shown place along with the logic's.
  if (param == FrameParam::Location) SetLogicPosition(OnGround(value));
}

// Finds the ground below a place. A vehicle on a bridge stays there, even if the ground below the bridge is the result.
Vec3 VehicleBase::OnGround(Vec3 place) const {
  if (IsInAir() || dead_) return place;  // a wreck's final position is computed when it is destroyed
  if (IsHelicopter()) return {place.x, GetVehicleTerrainHeight(place), place.z};
  const float above = logic_.position.y, height = GetVehicleTerrainHeight(place);
  // Ground that is higher than the vehicle, or at most 10 below it, is taken at once. With the
  // vehicle at 20 and ground at 5, the gap of 15 is too large, so the next line samples again from
  // 21, just above the vehicle's present height.
  if (above - height <= 10) return {place.x, height, place.z};
  return {place.x, GetVehicleTerrainHeight({place.x, above + 1, place.z}), place.z};
}

void VehicleBase::SetFrameLogicOwnerParamI(FrameParam param, int value) {
  switch (param) {
    case FrameParam::AirHeight: airHeight_ = value; break;
    // 1 means in the air, 2 just landed and 0 on the ground. FollowGround turns 2 back into 0.
    case FrameParam::AirState: airState_ = value; break;
    case FrameParam::LastReliveGameTurn: lastReliveTurn_ = value; break;
    case FrameParam::LastActionGameTurn: lastActionTurn_ = value; break;
    case FrameParam::AimTarget:
      // The value is a vehicle's id. The local vehicle ignores it, and outside a battle the target
      // becomes null.
      if (!local_) SetAimedTarget(Battlefield::Now() ? Battlefield::Now()->GetVehicle(value) : nullptr);
      break;
    case FrameParam::ActiveWeaponChanged: ActiveWeapon(EVehicleEquipmentType(value)); break;
    default: break;
  }
}

void VehicleBase::SetFrameLogicOwnerParamF(FrameParam param, float value) {
  switch (param) {
    case FrameParam::Rot: SetLogicAngle(value); break;
    case FrameParam::HeadRotH: SetFireAngle(value); break;
    case FrameParam::HeadRotY: SetFireYawAngle(value); break;
    case FrameParam::ArtilleryTargetDistance: SetCurArtilleryTargetDistance(value); break;
    case FrameParam::AimTargetUpdate: UpdateFireRotate(value); break;
    case FrameParam::HitGroundGate:
      if (VehicleVisual* visual = GetVehicleVisual()) visual->SetHitGroundBegin(value);
      break;
    default: break;
  }
}

// ---- body

void VehicleBase::SetShape(const VehicleShape& shape) {
  // The layer is chosen when the body is built, so local_ must be set before this call.
  logic_.Build(shape, root_, local_ ? LAYER_ACTOR_LOCAL : LAYER_ACTOR);
}

BodyPose::Motion VehicleBase::GroundMotion() const {
  // The vertical speed is stored in thousandths: 4500 becomes 4.5 a second. The fields must stay
  // in the order in which Motion declares them, or the designated initializers won't compile.
  return {.place = logic_.position,
          .heading = logic_.angle,
          .fallSpeed = data_[ActPropDef::VeticalSpeed] / 1000,
          .offset = GetTerrainHeightOffset(),
          .inAir = IsInAir(),
          .landed = IsHitingGround(),
          .backwards = IsMoveBackward(),
          .upright = IsStaticVehicle(),
          .flies = Flies(),
          .racing = RacingVehicle};
}

void VehicleBase::FollowGround(int deltaTime) {
  // The time comes in milliseconds, so 50 becomes 0.05. The step must run before the air state is
  // cleared: it reads `landed` from state 2, which therefore lasts for a single step.
  logic_.pose.Step(float(deltaTime) / 1000, GroundMotion(), logic_.Shape().Feet());
  if (airState_ == 2) airState_ = 0;
}

// The record below is the raw memory of the pose, and copying it with memcpy is defined only for
// such types. A member that owns memory would break this.
static_assert(std::is_trivially_copyable_v<BodyPose>);

Bytes VehicleBase::GetBodyRecord() const {
  Bytes data = SerialMemPool::Ins().GetSerialBuffer(sizeof logic_.pose);
  // The length is that of the buffer, so the pool has to hand out exactly the size that was asked
  // for.
  std::memcpy(data.data(), &logic_.pose, data.size());
  return data;
}

void VehicleBase::SetBodyRecord(ByteView data) {
  // A record of another size is ignored, and the pose stays as it was.
  if (data.size() == sizeof logic_.pose) std::memcpy(&logic_.pose, data.data(), data.size());
}

// ---- active orders, and what the vehicle may do

namespace {
bool HasAny(const FrameLogicOwner& owner, std::initializer_list<ControlEvent> orders) {
  const FrameActorState& lock = FrameLogicManager::Instance().GetLogicLock(owner);
  return std::ranges::any_of(orders, [&lock](ControlEvent order) { return lock.IsActorHaveState(Num(order)); });
}
}  // namespace

// The End orders count too. For the logic a vehicle is still backing while BackwardEnd is in
// force, whereas IsMoveBackward, which serves the display, asks for BackwardBegin alone.
bool VehicleBase::IsLogicOwnerBacking() { return HasAny(*this, {BackwardBegin, BackwardEnd}); }
bool VehicleBase::IsLogicOwnerRotating() { return HasAny(*this, {LeftBegin, LeftEnd, RightBegin, RightEnd}); }
bool VehicleBase::IsLogicOwnerMoving() {
  // Turning on the spot isn't moving, but sliding sideways is.
  return IsLogicOwnerBacking() || HasAny(*this, {ForwardBegin, ForwardEnd, HalfForwardBegin, ShiftLeftBegin,
                                                 ShiftLeftEnd, ShiftRightBegin, ShiftRightEnd});
}

bool VehicleBase::IsLogicOwnerControlSyncLocation() { return local_ || IsDrivenHere(); }

// This client stops the vehicles that it computes; the other clients stop theirs.
bool VehicleBase::CanTickLogic(const FrameLogic& fl) {
  const ControlEvent type = fl.GetLogicType();
  const bool moves = type == MoveAndRot || type == PathMove || type == MoveControl;
  // Logic that isn't about movement ticks on regardless. For a vehicle that another client
  // computes, movement ticks on here as well, until that client's orders end it.
  if (!moves || !IsDrivenHere()) return true;
  return CanDrive();
}

bool VehicleBase::CanProcessAction(const SyncFrameActionBase& sab) {
  using namespace PROTO_FRAME_SyncAction;
  // Only these commands can be refused. Others, such as a change of weapon, pass even for a wreck.
  static constexpr int kMovement[] = {SM_MOVEANDROT_ACTION, SM_DELAY_MOVEANDROT_ACTION, SM_DELAY_MOVE_ACTION,
                                      SM_SNAPSHOT_MOVEANDROT_ACTION, SM_SNAPSHOT_PATHMOVE_ACTION};
  // On slow lines, the last orders arrive after the vehicle's destruction, and its wreck would drive on.
  return (local_ ? CanDrive() : !IsDie()) || std::ranges::find(kMovement, sab.Command()) == std::end(kMovement);
}

bool VehicleBase::GetControlEventPermit(int evt) {
  const auto event = ControlEvent(evt);
  // This relies on the order of the enum: a vehicle that can't move is refused everything up to
  // BackwardEnd. HalfForwardBegin has to be named because the comparison alone would let it
  // through. A new order to drive needs a place before BackwardEnd or a mention here.
  return CanMove() || (event > BackwardEnd && event != HalfForwardBegin);
}

void VehicleBase::FrameLogicEventCall(FrameEvent evt, Ref<engine::Node> obj, float strength) {
  const bool shakes = evt == FrameEvent::ShakeCamera || evt == FrameEvent::CollisionShakeCamera;
  if (evt == FrameEvent::CollisionStopMove) OnHitBunker(obj);
  if (evt == FrameEvent::CollisionShakeCamera)  // it rams another vehicle
    DestoryObjManager::PlayEffect(DestoryObjManager::kTouchEffectID, GetPosition());
  // The shaking is for the player's eyes, so it happens only if the camera is on this vehicle. The
  // effect above plays for any vehicle.
  if (shakes && IsCameraFocused()) CameraFallow::EnableShakeEffect(strength, 0);
}

// Some messages are sent inside actions, so that all clients handle them in the same game frame.
void VehicleBase::SetOwnerCommond(int cmd, std::span<const std::uint8_t> data) {
  using namespace PROTO_ARENA_LOGIC;
  // The empty tag argument carries the record's type, so that the lambda can be called without
  // naming a template argument. If the bytes can't be read as that record, nothing is applied.
  const auto take = [data]<class Record>(std::type_identity<Record>) {
    if (const auto record = SerializeUtil::Deserialize<Record>(data)) ServerUpdates::Apply(*record);
  };
  if (cmd == SM_WEAPON_ENABLE) take(std::type_identity<TSM_WEAPON_ENABLE>());
  if (cmd == SM_UPDATE_PROP) take(std::type_identity<TSM_UPDATE_PROP>());
}

void VehicleBase::SendActiveWeaponTypeToServer() {
  // Nothing is sent for other players' vehicles, before a weapon has been chosen, or outside the
  // arena.
  if (!local_ || !ActivedWeapon || StageSubsystem::CurStateType() != StageType_Arena) return;
  LockStepManager::Instance().SendOnly(
      ActiveWeaponChangedAction(vehicleId_, data_[ActPropDef::FireRotSpeed], Num(ActivedWeapon->WeaponType)));
}

// ---- collisions and pushes

void VehicleBase::MaskLastSyncLocationGameTurn() { lastLocationTurn_ = LockStepManager::Instance().GameTurn(); }

void VehicleBase::SetLastSyncCollisionAction(const SyncCollisionAction& act) {
  // Each call makes a new object, so whoever still holds the previous one sees it unchanged. The
  // copy gets this vehicle's id, whatever id the action came with.
  const auto copy = std::make_shared<SyncCollisionAction>(act);
  copy->m_iGuid = vehicleId_;
  lastCollision_ = copy;
}

Push_Type VehicleBase::CalcPushResult(FrameLogicOwner& target, bool bOnlyVehicle) {
  return CalcPushByPlace(*this, target, bOnlyVehicle);
}

bool VehicleBase::IsPushImpluseInfoValid(int iPusherID, int iPredictTurnID) {
  // Valid means new here. Another push by the same pusher within 10 turns, earlier or later,
  // counts as the same one: if turn 500 is known, 510 is refused and 511 accepted. Pushes by
  // others don't matter.
  return std::ranges::none_of(pushes_, [=](const PushImpluseInfo& push) {
    return push.m_iPusherID == iPusherID && std::abs(push.m_iPredectTurnID - iPredictTurnID) <= 10;
  });
}

bool VehicleBase::AddPushImpluse(const PushImpluseInfo& rInfo) {
  if (!IsPushImpluseInfoValid(rInfo.m_iPusherID, rInfo.m_iPredectTurnID)) return false;
  const int now = LockStepManager::Instance().GameTurn();
  // Old pushes are dropped only when a new one is added, and not as soon as they end, because
  // earlier frames may still ask for them. At turn 700 a push from turn 600 stays and one from 599
  // goes.
  std::erase_if(pushes_, [now](const PushImpluseInfo& push) { return now - push.m_iPredectTurnID > 100; });
  pushes_.push_back(rInfo);
  return true;
}

// Messages that arrive late let earlier game frames run again. A push doesn't act in those before it.
static bool ActsIn(int gameTurn, const PushImpluseInfo& push) { return gameTurn > push.m_iPredectTurnID; }

Vec3 VehicleBase::GetPushImpluseDist(int iCurGameTurn) {
  // The sum is built anew from the list for the turn in question. No running total is kept, so a
  // frame that runs again doesn't count a push twice. A push from turn 500 first counts in turn
  // 501.
  Vec3 sum;
  for (const PushImpluseInfo& push : pushes_)
    if (ActsIn(iCurGameTurn, push)) sum += push.GetMoveDist(*this, iCurGameTurn);
  return sum;
}

int VehicleBase::GetPushImpluseRot(int iCurGameTurn) {
  int sum = 0;
  for (const PushImpluseInfo& push : pushes_)
    if (ActsIn(iCurGameTurn, push)) sum += push.GetDeltaRot(*this, iCurGameTurn);
  return sum;
}

// ---- state, to compare runs

void VehicleBase::DescribeState(LogicState& state) const {
  // Whatever new state the logic comes to depend on belongs in this list too, or two runs could
  // drift apart in it without a visible difference here.
  state("Location", logic_.position);
  state("Rot", logic_.angle);
  logic_.pose.DescribeState(state);
  state("AirState", airState_);
  state("AirHeight", airHeight_);
  state("LastReliveGameTurn", lastReliveTurn_);
  state("LastSyncLocationGameTurn", lastLocationTurn_);
  state("LastSyncCollideGameTurn", lastCollisionTurn_);
  state("WaitForCollision", awaitsCollision_);
  state("CanMove", CanMove());
  state("IsDie", dead_);
  // The properties run from 1 up to, but not including, VehiclePropertyEnd.
  for (int def = 1; def < Num(ActPropDef::VehiclePropertyEnd); ++def) {
    // The turret's rotation is only for display.
    if (ActPropDef(def) != ActPropDef::FireRotSpeed && ActPropDef(def) != ActPropDef::FireYawRotSpeed)
      state("Property", data_[ActPropDef(def)]);
  }
  // The pushes are listed in the order in which they were added, so the same pushes taken in
  // another order give another description.
  for (const PushImpluseInfo& push : pushes_) {
    state("PushTurn", push.m_iPredectTurnID);
    state("PushPower", push.m_iPushPower);
    state("PushAngle", push.m_iPushAngle);
    state("PushRotPart", push.m_iRotPart);
  }
}
