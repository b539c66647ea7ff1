#pragma once

#include "battle/movement/MoveProcessor.h"
#include "engine/math/types.h"

class VehicleBase;

enum class EMoveDirection : std::int32_t { Move_None, Move_Forward, Move_Backward };
using enum EMoveDirection;
enum class ERotateDirection : std::int32_t { Rotate_None, Rotate_Left, Rotate_Right };
using enum ERotateDirection;

// Where a vehicle is shown, how it moves, and how its driver steers it. Part of VehicleBase.
class VehicleMotion {
public:
  // ---- the shown place: it glides between game frames, and to where other clients' messages put the vehicle
  engine::Vec3 GetPosition() const { return mSimulatePos; }
  float GetAngle() const { return mSimulateAngle; }  // heading, degrees
  engine::Quat GetRotation() const { return mSimulateRotation; }
  engine::Vec3 GetForward() const { return mSimulateForward; }
  // Where a vehicle over this place has its origin: on the ground, or as high as it flies.
  virtual float GetVehicleTerrainHeight(engine::Vec3 pos) const;
  // Moves the vehicle itself, and with it the model: only for game frames and the server. Movements of the picture
  // alone, such as a wreck that slides, use ShowAt: otherwise the clients get out of step.
  void SetLogicPosition(engine::Vec3 Pos);
  void SetLogicAngle(float Angle);
  void ShowAt(engine::Vec3 pos, float angle);
  bool IsInAir() const;
  bool IsHitingGround() const;  // has just landed

  // ---- what it does, by the orders in force
  bool IsMoveForward() const;
  bool IsMoveBackward() const;
  EMoveDirection GetMoveDirection() const;
  bool IsMoving() const;  // or it is pushed
  bool IsTurningLeft() const;
  bool IsTurningRight() const;
  ERotateDirection GetRotateDirection() const;
  bool IsRotating() const { return GetRotateDirection() != Rotate_None; }
  bool IsShiftLeft() const;
  bool IsShiftRight() const;

  // ---- how fast
  float GetSpeed() const;  // at most, units a second
  float GetCurSpeed() const;
  float GetShownSpeed() const;  // as its driver sees it: none against a wall, however much it pulls
  // Shares of the highest speed; backwards is negative.
  float GetSimulateMoveAccSpeed() const;
  float GetSimulateShiftAccSpeed() const;
  float GetSimulateRotateAccSpeed() const;
  bool IsStillMoving() const;

  // ---- the driver. The stick: x to the right, y forward, each -1 … 1.
  virtual engine::Vec2 GetVehicleMoveAxis(engine::Vec2 stick) const;  // what this vehicle makes of it
  void UpdateVehicleMovement(float DeltaTime, engine::Vec2 MoveDelta, EShiftDirection ShiftOp);
  EMovementOpeation GetMovementOperate(engine::Vec2 MoveDelta) const;
  void ClearCachedVehicleMovement();                              // the next input counts as new
  EMoveSpeedFlag mMoveSpeedFlag = EMoveSpeedFlag::MoveSpeed_0_0;  // the gear that the stick asks for
  ERotateDirection mCachedRotateOp = Rotate_None;                 // the turn buttons

  // ---- pitch of the hull, degrees, nose up
  float GetVehicleBodyYawAngle() const { return mVehicleBodyYawAngle; }  // seen along the turret
  // The gun's position within its range.
  float GetVehicleBodyYawAngleFactor() const { return mCachedVehicleBodyYawAngleFactor; }

protected:
  ~VehicleMotion() = default;
  void UpdateVehicleMovement(float DeltaTime);  // a frame

private:
  VehicleBase& Self();
  const VehicleBase& Self() const;
  bool HasOrder(ControlEvent event) const;
  bool HoldsOrders(EMovementOpeation op) const;
  void UpdateIdle(float DeltaTime, EShiftDirection ShiftOp);
  void UpdateVehicleMoveAnimation();
  void UpdateBodyYaw();
  void GlideToCorrection(float DeltaTime);
  void HoldStill(float DeltaTime);
  float HeldShare() const;  // 1: it only pushes against an obstacle

  engine::Vec3 mSimulatePos, mSimulateForward = engine::kForward;
  float mSimulateAngle = 0;
  engine::Quat mSimulateRotation;
  // The position that the game frames give it, now and in the last frame, and how far the shown one is from there.
  engine::Vec3 mDrivenPos, mLastDrivenPos, mBehind;
  float mDrivenAngle = 0, mLastDrivenAngle = 0, mTurnBehind = 0;  // the same for the heading
  engine::Vec3 mFreePos, mHeldPos, mVelocity;  // without HoldStill; as it was shown last; m/s, on average
  float mHeldTime = 0;                         // s for which it has got no further although it drives, at most 1
  float mAirStateTime = 0;                     // 1: in the air, 0: on the ground
  EMoveDirection mCachedLastMoveDirection = Move_None;
  float mCurVehicleBodyYawAngle = 0, mVehicleBodyYawAngle = 0, mCachedVehicleBodyYawAngleFactor = 0;

  EMovementOpeation mCachedMovementOp = Movement_None;
  EShiftDirection mCachedShiftOp = ShiftDir_None;
  EMoveSpeedFlag mCachedMoveSpeedFlag = EMoveSpeedFlag::MoveSpeed_0_0;
  bool mVehicleMovementFlag = false;  // orders were sent since the last full stop
  float mVehicleStopOpCheckTime = 0;  // s without input
};
