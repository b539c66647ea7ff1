/*
 * Works out where a vehicle is shown in each frame, and turns its driver's stick into orders. Game
 * frames set the place through SetLogicPosition and SetLogicAngle; the frame update then lets the
 * picture glide after corrections, holds it still at obstacles and sets it on the ground, without
 * writing back to the logic. What the vehicle is doing is read from the orders in force, and its
 * speeds from properties kept in thousandths. Input is compared with what was sent last and with
 * the orders in force, so that MoveProcessor hears of changes and of orders that were lost.
 */
#include "battle/vehicle/VehicleMotion.h"

#include "battle/lockstep/FrameLogicManager.h"
#include "battle/movement/BePushedLogic.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"

#include <algorithm>
#include <array>
#include <cmath>

using ActPropDef::CurMoveSpeed, ActPropDef::CurRotSpeed, ActPropDef::CurShiftSpeed;
using ActPropDef::MaxMoveBackSpeed, ActPropDef::MaxMoveSpeed, ActPropDef::MaxRotSpeed, ActPropDef::MaxShiftSpeed;
using engine::Vec3;
using enum ControlEvent;

// The cast isn't checked. It holds because this class exists only as a part of VehicleBase, and it
// mustn't be used while VehicleMotion itself is being constructed.
VehicleBase& VehicleMotion::Self() { return static_cast<VehicleBase&>(*this); }
const VehicleBase& VehicleMotion::Self() const { return static_cast<const VehicleBase&>(*this); }

// ---- position

void VehicleMotion::SetLogicPosition(Vec3 Pos) {
  // For a vehicle that flies the given height is replaced, so callers can't choose it.
  if (Self().Flies()) Pos.y = GetVehicleTerrainHeight(Pos);
  // The shown place jumps along. For a vehicle computed elsewhere, GlideToCorrection puts it back
  // by the distance that still has to be made up.
  mSimulatePos = mDrivenPos = Pos;
  Self().Logic().position = Pos;
}

void VehicleMotion::SetLogicAngle(float Angle) {
  mSimulateAngle = mDrivenAngle = Angle;
  Self().Logic().angle = Angle;
}

void VehicleMotion::ShowAt(Vec3 pos, float angle) {
  // The driven place has to move too. Otherwise the next glide, which starts from it, would undo
  // the change.
  mSimulatePos = mDrivenPos = pos;
  mSimulateAngle = mDrivenAngle = angle;
}

// If there is no ground, the height stays the same.
float VehicleMotion::GetVehicleTerrainHeight(Vec3 pos) const {
  float height = pos.y;
  GameActor::SampleTerrainHeight(pos, height, 0, Self().IsStaticVehicle(), true);
  return height + Self().GetTerrainHeightOffset();
}

// A vehicle that may not jump is never in the air, whatever its air state says.
bool VehicleMotion::IsInAir() const { return Self().AirState() == 1 && Self().IsVehicleAllowJump(); }
bool VehicleMotion::IsHitingGround() const { return Self().AirState() == 2 && Self().IsVehicleAllowJump(); }

void VehicleMotion::UpdateVehicleMovement(float DeltaTime) {
  VehicleBase& self = Self();
  // The order matters: the glide sets place and heading, from which the rotation follows.
  // HoldStill then changes x and z, so the height can be sampled only after it.
  GlideToCorrection(DeltaTime);
  // The heading is applied first, about the vehicle's own up axis, and the slope of the ground
  // then tilts the result.
  mSimulateRotation = self.GetTerrainRotation() * engine::AngleAxis(mSimulateAngle, engine::kUp);
  mSimulateForward = Normalize(mSimulateRotation * engine::kForward);
  // A wreck keeps its place from here on unless something pushes it.
  if (self.IsDie() && !FrameLogicManager::Instance().GetOwnerFrameLogicByType<BePushedLogic>(self)) return;
  UpdateVehicleMoveAnimation();
  HoldStill(DeltaTime);
  // The share moves between 0 and 1 in 0.2 s. After a landing the height therefore blends down to
  // the ground: 0.1 s later it is halfway between the two.
  mAirStateTime = engine::Clamp01(mAirStateTime + (IsInAir() ? 5 : -5) * DeltaTime);
  if (!IsInAir()) mSimulatePos.y = engine::Lerp(GetVehicleTerrainHeight(mSimulatePos), mSimulatePos.y, mAirStateTime);
  UpdateBodyYaw();
}

// When a message of another client corrects the vehicle, the logic puts it there at once. The visible vehicle follows.
void VehicleMotion::GlideToCorrection(float DeltaTime) {
  constexpr float kGlide = 0.15f;                   // s
  constexpr float kUnseen = 0.1f, kFar = 12;        // metres; shorter and longer ways are shown at once
  constexpr float kUnseenTurn = 2, kFaster = 1.2f;  // degrees; factor of what it can drive in a frame
  // The last place is renewed before the early return below. If it weren't, the first glide after
  // a skipped stretch would take all the movement since then for one correction.
  const Vec3 way = mDrivenPos - std::exchange(mLastDrivenPos, mDrivenPos);
  const float turn = GameUtil::DeltaAngle(std::exchange(mLastDrivenAngle, mDrivenAngle), mDrivenAngle);
  if (Self().IsDrivenHere() || Self().IsDie() || Length(way) > kFar) {
    mBehind = {};
    mTurnBehind = 0;
    return;
  }
  const VehicleData& data = Self().Data();
  const float speed = std::max({GetSpeed(), GetCurSpeed(), std::abs(data[ActPropDef::VeticalSpeed]) / 1000});
  // A step longer than the vehicle could drive is a correction. At 10 m/s and 0.02 s the limit is
  // 0.1 + 1.2 * 10 * 0.02 = 0.34 m. A step of 0.3 m is shown as it is; one of 1 m is first taken
  // back in full.
  if (Length(way) > kUnseen + kFaster * speed * DeltaTime) mBehind -= way;
  if (std::abs(turn) > kUnseenTurn + kFaster * data[MaxRotSpeed] / 1000 * DeltaTime) mTurnBehind -= turn;
  // The rest shrinks by this share in each frame: at 0.02 s by 0.13, so that 1 m becomes 0.87 m.
  // The limit of 1 keeps a long frame from overshooting.
  const float share = std::min(1.f, DeltaTime / kGlide);
  mBehind = Lerp(mBehind, Vec3(), share);
  mTurnBehind = engine::Lerp(mTurnBehind, 0, share);
  mSimulatePos = mDrivenPos + mBehind;
  mSimulateAngle = GameUtil::Angle0To360(mDrivenAngle + mTurnBehind);
}

// At an obstacle, the logic moves a vehicle back and forth by a tenth of a metre. The visible vehicle stands still.
void VehicleMotion::HoldStill(float DeltaTime) {
  constexpr float kAverage = 0.25f, kFollows = 0.5f;  // s
  constexpr float kCreeps = 0.7f, kJump = 2;          // m/s; m per frame
  const Vec3 way = GameUtil::Flat(mSimulatePos - mFreePos);
  // This is kept before the place is changed below, so that the speed is measured on the way
  // without holding.
  mFreePos = mSimulatePos;
  // After a jump the average starts afresh. The check of the time also protects the division
  // below.
  if (Length(way) > kJump || DeltaTime <= 0) {
    mHeldTime = 0;
    mVelocity = {};
    mHeldPos = mSimulatePos;
    return;
  }
  // Steps back and forth cancel out in the average, though each of them alone would look like fast
  // driving.
  mVelocity = Lerp(mVelocity, way / DeltaTime, std::min(1.f, DeltaTime / kAverage));
  const bool held = !IsInAir() && GetMoveDirection() != Move_None && Length(mVelocity) < kCreeps;
  // Being held builds up in 1 s and is forgotten in a quarter of a second, so a vehicle that gets
  // free soon follows again.
  mHeldTime = engine::Clamp01(mHeldTime + DeltaTime * (held ? 1 : -4));
  // While it isn't held the share is 1 and the place is shown as it is. Fully held, at 0.02 s a
  // frame, only 0.04 of the remaining way is made up.
  const float share = engine::Lerp(1, std::min(1.f, DeltaTime / kFollows), HeldShare());
  const Vec3 shown = Lerp(mHeldPos, mSimulatePos, share);
  mSimulatePos.x = shown.x;
  mSimulatePos.z = shown.z;
  mHeldPos = mSimulatePos;
}

// The first half second has no effect, so a short stop doesn't freeze the picture. 0.75 s gives
// 0.5, and 1 s gives 1.
float VehicleMotion::HeldShare() const { return engine::Clamp01(mHeldTime * 2 - 1); }

// Helicopters also slide. A vehicle that scrapes along a wall is slower than it drives.
float VehicleMotion::GetShownSpeed() const {
  constexpr float kSlope = 1.25f;  // mVelocity is measured on the map, which is shorter than a slope
  const float drives = Length(engine::Vec2{GetCurSpeed(), Self().Data()[CurShiftSpeed] / 1000}),
              moves = Length(mVelocity);
  // Along a wall, with 10 driven and 4 measured, min(10, 1.25 * 4) shows 5. On open ground the
  // factor lifts the measured speed above the driven one, which is then shown. Once the vehicle is
  // held, the measured speed alone counts.
  return engine::Lerp(std::min(drives, kSlope * moves), moves, HeldShare());
}

// The hull rocks when the vehicle starts to drive, and when it brakes.
void VehicleMotion::UpdateVehicleMoveAnimation() {
  // The direction is remembered even if there is no visual, so that one created later doesn't play
  // an old start.
  const EMoveDirection now = GetMoveDirection(), before = std::exchange(mCachedLastMoveDirection, now);
  VehicleVisual* visual = Self().GetVehicleVisual();
  if (now == before || !visual) return;
  // The nose dips when forward driving ends, also into reverse, and when reverse starts from rest.
  // Other changes lift it.
  const bool nosedives = before == Move_Forward || (before == Move_None && now == Move_Backward);
  if (nosedives)
    visual->DoVehicleBackwardAnimation();
  else
    visual->DoVehicleForwardAnimation();
}

void VehicleMotion::UpdateBodyYaw() {
  VehicleBase& self = Self();
  const float pitch = trig::Asin(mSimulateForward.y) * trig::kDegrees;
  // Each frame goes half of the way to the new pitch, which smooths bumps.
  mCurVehicleBodyYawAngle = (mCurVehicleBodyYawAngle + pitch) * 0.5f;
  // 0 is a gun that points ahead, 1 one that points back. With the nose 10 degrees up, the pitch
  // along the gun is 10 ahead, 0 to the side and -10 to the rear.
  const float behind = engine::Angle(self.GetFireDirection(), mSimulateForward) / 180;
  mVehicleBodyYawAngle = engine::Lerp(mCurVehicleBodyYawAngle, -mCurVehicleBodyYawAngle, behind);
  const FireRange range = self.GetFireRange();
  // With a range from -5 to 15, a gun at 10 gives 0.75 on level ground, and 0.5 if the hull is
  // pitched up by 5. The divisor is at least 1, so an empty range doesn't divide by zero.
  mCachedVehicleBodyYawAngleFactor =
      (GameUtil::Signed180(self.GetFireYawAngle()) - mVehicleBodyYawAngle - range.YawMin) /
      std::max(1.f, range.YawMax - range.YawMin);
}

// ---- current movement

bool VehicleMotion::HasOrder(ControlEvent event) const {
  return FrameLogicManager::Instance().GetLogicLock(Self()).IsActorHaveState(Num(event));
}

namespace {
bool TurnsNext(const VehicleBase& vehicle, ControlEvent order) {
  // A turn that the running movement has as its next order counts already, before it shows among
  // the orders in force.
  const auto* moving = FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(vehicle);
  return moving && moving->GetRealNextRotOrder() == order;
}
}  // namespace

bool VehicleMotion::IsMoveForward() const { return HasOrder(ForwardBegin) || HasOrder(HalfForwardBegin); }
bool VehicleMotion::IsMoveBackward() const { return HasOrder(BackwardBegin); }
EMoveDirection VehicleMotion::GetMoveDirection() const {
  // If both orders are in force, forward wins.
  return IsMoveForward() ? Move_Forward : IsMoveBackward() ? Move_Backward : Move_None;
}
bool VehicleMotion::IsMoving() const {
  return GetMoveDirection() != Move_None ||
         FrameLogicManager::Instance().GetOwnerFrameLogicByType<BePushedLogic>(Self());
}
bool VehicleMotion::IsTurningLeft() const { return HasOrder(LeftBegin) || TurnsNext(Self(), LeftBegin); }
bool VehicleMotion::IsTurningRight() const { return HasOrder(RightBegin) || TurnsNext(Self(), RightBegin); }
ERotateDirection VehicleMotion::GetRotateDirection() const {
  return IsTurningLeft() ? Rotate_Left : IsTurningRight() ? Rotate_Right : Rotate_None;
}
bool VehicleMotion::IsShiftLeft() const { return HasOrder(ShiftLeftBegin); }
bool VehicleMotion::IsShiftRight() const { return HasOrder(ShiftRightBegin); }

// ---- speeds

float VehicleMotion::GetSpeed() const {
  return std::max(Self().Data()[MaxMoveSpeed], Self().Data()[MaxShiftSpeed]) / 1000;
}
float VehicleMotion::GetCurSpeed() const { return Self().Data()[CurMoveSpeed] / 1000; }

namespace {
float SpeedShare(const VehicleData& data, ActPropDef current, ActPropDef most) {
  // A vehicle without this kind of movement has a maximum of 0 and gets a share of 0.
  return data[most] > 0 ? data[current] / data[most] : 0;
}
}  // namespace

float VehicleMotion::GetSimulateMoveAccSpeed() const {
  // The sign comes from the order, and reverse has its own maximum: 3000 of 6000 gives -0.5.
  return IsMoveBackward() ? -SpeedShare(Self().Data(), CurMoveSpeed, MaxMoveBackSpeed)
                          : SpeedShare(Self().Data(), CurMoveSpeed, MaxMoveSpeed);
}
float VehicleMotion::GetSimulateShiftAccSpeed() const {
  return SpeedShare(Self().Data(), CurShiftSpeed, MaxShiftSpeed);
}
float VehicleMotion::GetSimulateRotateAccSpeed() const { return SpeedShare(Self().Data(), CurRotSpeed, MaxRotSpeed); }
bool VehicleMotion::IsStillMoving() const {
  return std::abs(GetSimulateMoveAccSpeed()) > 0.001f || std::abs(GetSimulateShiftAccSpeed()) > 0.001f;
}

// ---- input

// Vehicles with steered wheels turn only while they drive.
engine::Vec2 VehicleMotion::GetVehicleMoveAxis(engine::Vec2 stick) const {
  return Self().HasRotateDirWheel && std::abs(stick.y) <= 0.0001f ? engine::Vec2() : stick;
}

EMovementOpeation VehicleMotion::GetMovementOperate(engine::Vec2 MoveDelta) const {
  const VehicleBase& self = Self();
  if (self.IsDie() || !self.CanMove() || Length(MoveDelta) < 0.01f) return Movement_None;
  // Degrees, clockwise from straight ahead.
  const float angle = GameUtil::GetVectorAngle({MoveDelta.x, 0, MoveDelta.y});
  const bool half = self.HalfSpeed, turns = self.CanRotate;
  const auto forward = half ? Movement_Half_Forward : Movement_Forward;
  // Straight sideways must be tested before the sectors, which contain it. A stick at (1, 0) gives
  // 90 and turns on the spot; (1, 0.1) gives about 84 and drives forward to the right.
  if (std::abs(angle - 90) <= 1) return turns ? Movement_Right : Movement_None;
  if (std::abs(angle - 270) <= 1) return turns ? Movement_Left : Movement_None;
  if (angle >= 337.5f || angle < 22.5f) return forward;
  if (angle < 112.5f) return !turns ? forward : half ? Movement_Half_ForwardRight : Movement_ForwardRight;
  if (angle >= 247.5f) return !turns ? forward : half ? Movement_Half_ForwardLeft : Movement_ForwardLeft;
  // Only 112.5 to 247.5 degrees are left here. Backwards has no half speed.
  if (!turns || (angle >= 157.5f && angle < 202.5f)) return Movement_Backward;
  return angle < 180 ? Movement_BackwardRight : Movement_BackwardLeft;
}

// These orders and no others.
bool VehicleMotion::HoldsOrders(EMovementOpeation op) const {
  const std::vector<ControlEvent> asked = OrdersOf(op);
  // A missing order fails the test, and so does one too many. Sliding sideways isn't covered; the
  // caller compares it separately.
  return std::ranges::all_of(
      std::array{ForwardBegin, HalfForwardBegin, BackwardBegin, LeftBegin, RightBegin},
      [&](ControlEvent order) { return HasOrder(order) == (std::ranges::find(asked, order) != asked.end()); });
}

void VehicleMotion::UpdateVehicleMovement(float DeltaTime, engine::Vec2 MoveDelta, EShiftDirection ShiftOp) {
  VehicleBase& self = Self();
  if (!self.IsLocalVehicle() || self.IsDie()) return;
  if (!self.CanMove()) {
    MoveDelta.y = 0;
    ShiftOp = ShiftDir_None;
  }
  if (!self.CanRotate) MoveDelta.x = 0;
  // The input is emptied, but it still runs through the code below, so the vehicle is told to
  // stop. IgnoreMoveDelta instead returns and leaves the current orders in force.
  if (self.ResetClientJoysticAndFireToStop) {
    MoveDelta = {};
    ShiftOp = ShiftDir_None;
  }
  if (self.IgnoreMoveDelta) return;
  const EMovementOpeation op = GetMovementOperate(MoveDelta);
  // The logic may have dropped an order, for example at a wall, or because a tap was so short that its movement hadn't
  // begun when the key was released: send it again.
  if (op == mCachedMovementOp && !HoldsOrders(op)) {
    // Pretending that nothing was sent makes the comparison below fail, so that the order goes out
    // again. If no movement is asked for, the flag makes UpdateIdle send a full stop.
    mCachedMovementOp = Movement_None;
    mVehicleMovementFlag = true;
  }
  // The remembered slide is replaced by the one in force. A lost slide then differs from the input
  // and is sent again.
  if (ShiftOp == mCachedShiftOp)
    mCachedShiftOp = IsShiftLeft() ? ShiftDir_Left : IsShiftRight() ? ShiftDir_Right : ShiftDir_None;

  MoveProcessor& processor = MoveProcessor::Instance();
  if (op == mCachedMovementOp && ShiftOp == mCachedShiftOp && mMoveSpeedFlag == mCachedMoveSpeedFlag) {
    MoveProcessor::FitupGear({}, self, mCachedMoveSpeedFlag);
  } else {
    mVehicleMovementFlag = true;
    // The processor gets the old and the new operation, so the remembered values may be renewed
    // only after this call.
    processor.ProcessMovementOperator(self, op, mCachedMovementOp, ShiftOp, mCachedShiftOp, mMoveSpeedFlag,
                                      mCachedMoveSpeedFlag);
    mCachedMovementOp = op;
    mCachedShiftOp = ShiftOp;
  }
  if (op == Movement_None) UpdateIdle(DeltaTime, ShiftOp);
  mCachedMoveSpeedFlag = mMoveSpeedFlag;
}

// Without input the vehicle must stop, even if an order was lost.
void VehicleMotion::UpdateIdle(float DeltaTime, EShiftDirection ShiftOp) {
  VehicleBase& self = Self();
  MoveProcessor& processor = MoveProcessor::Instance();
  mVehicleStopOpCheckTime += DeltaTime;
  const bool standsOnGround = self.IsVehicleAllowJump() && self.AirState() == 0;
  // A full stop goes out in the first frame without input after orders were sent, and again after
  // more than a second without one.
  if (mVehicleStopOpCheckTime > 1 || mVehicleMovementFlag) {
    mVehicleMovementFlag = false;
    mVehicleStopOpCheckTime = 0;
    processor.ProcessMovementOperator(self, Movement_None, Movement_None, ShiftOp, mCachedShiftOp, EMoveSpeedFlag::None,
                                      EMoveSpeedFlag::None);
  } else if (mVehicleStopOpCheckTime > 0.2f && standsOnGround &&
             FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(self)) {
    // In between, a vehicle on the ground whose movement still runs is stopped after 0.2 s
    // already.
    processor.StopMove(self);
    mVehicleStopOpCheckTime = 0;
  }
  // Whatever the timers say, an order to drive that is still in force is ended in this very frame.
  if (GetMoveDirection() != Move_None) processor.StopMove(self);
}

void VehicleMotion::ClearCachedVehicleMovement() {
  if (!Self().IsLocalVehicle()) return;
  // Any input now differs from the remembered one and is sent. Without input, the flag brings a
  // full stop in the next idle update.
  mCachedMovementOp = Movement_None;
  mCachedShiftOp = ShiftDir_None;
  mVehicleMovementFlag = true;
}
