#pragma once

#include "base/Bytes.h"
#include "base/Tracked.h"
#include "engine/math/types.h"

#include <array>
#include <cstdint>
#include <string_view>

class ActorProperty;
class FrameLogic;
class LogicState;
class PushImpluseInfo;
class SyncCollisionAction;

namespace engine {
class Collider;
class Node;
}  // namespace engine

// The owner's values that logics read and write. Angles are degrees here.
enum class FrameParam : std::int32_t {
  None,
  Location,        // of the logic
  VisualLocation,  // the next three: where it is drawn, and the points that feel the ground in front and behind
  HeadLocation,
  BackLocation,
  Rot,  // heading
  HeadRotH,
  HeadRotY,
  ArtilleryTargetDistance,  // turret
  TerrainHeight,
  CollisionLayer,
  CollisionLayerNoVehicle,  // layer masks
  CollisionSize,
  TerrainRotation,
  BoxCollider,
  VisualGameObject,
  SkillManager,
  BulletUpdate,
  AimTarget,
  AimTargetUpdate,
  ActiveWeaponChanged,
  CanUseTerrainPhysics,
  AirHeight,
  AirState,  // 0 on the ground, 1 in the air, 2 landing
  CanUseJump,
  HitGroundGate,
  IsHelicopter,
  LastReliveGameTurn,
  IsRacingOwner,
  LastActionGameTurn,
  IsLookBattle,
};

// What a logic reports to its owner.
enum class FrameEvent : std::int32_t {
  None,
  CollisionSlerp,
  CollisionStopMove,
  CollisionStopRot,
  ShakeCamera,
  CollisionShakeCamera
};

enum class FrameLogicState : std::int32_t { Begin, Over };

// Which vehicle pushes when two touch.
enum class Push_Type : std::int32_t { PT_None, PT_Push, PT_BePushed, PT_Both };

// Colliders near the owner in this game frame, filled from the front.
using FrameColliders = std::array<Ref<engine::Collider>, 8>;

// Base of everything that frame logics move: vehicles and bullets. Operations and parameters that an owner doesn't
// support return a neutral value, or do nothing.
class FrameLogicOwner {
public:
  virtual ~FrameLogicOwner();  // its logics end with it

  virtual int GetLogicOwnerGUID() const = 0;
  virtual void OnFrameLogicStateChange(FrameLogic& /*fl*/, FrameLogicState /*state*/) {}
  virtual ActorProperty* GetActorProperty(const FrameLogic* /*fl*/ = nullptr) { return nullptr; }

  // One value, by the type that it has: vector, rotation, engine object, whole number, number.
  virtual engine::Vec3 GetFrameLogicOwnerParamV(FrameParam) { return {}; }
  virtual engine::Quat GetFrameLogicOwnerParamQ(FrameParam) { return {}; }
  virtual Ref<Tracked> GetFrameLogicOwnerParamO(FrameParam) { return {}; }
  virtual int GetFrameLogicOwnerParamI(FrameParam) { return 0; }
  virtual float GetFrameLogicOwnerParamF(FrameParam) { return 0; }
  virtual void SetFrameLogicOwnerParamV(FrameParam, engine::Vec3) {}
  virtual void SetFrameLogicOwnerParamI(FrameParam, int) {}
  virtual void SetFrameLogicOwnerParamF(FrameParam, float) {}

  // The body over the ground: it follows its place once in each game frame in which a logic moves the owner, and is
  // part of the records that a logic keeps. Its rotation is the parameter Rot as a rotation.
  virtual void FollowGround(int /*deltaTime*/) {}
  virtual Bytes GetBodyRecord() const { return {}; }
  virtual void SetBodyRecord(ByteView) {}
  // Between game frames: the displayed position and heading, on the way to those of the logic. Degrees.
  virtual void ShowPose(engine::Vec3 /*pos*/, float /*rot*/) {}

  // `obj`: what was hit; `strength`: of a shake.
  virtual void FrameLogicEventCall(FrameEvent /*evt*/, Ref<engine::Node> /*obj*/ = {}, float /*strength*/ = 0) {}
  virtual bool CanTickLogic(const FrameLogic& /*fl*/) { return true; }

  virtual void HandOver(bool /*here*/) {}                   // this client drives it from now on, or no longer
  virtual bool IsLogicOwnerLocal() const { return false; }  // the local player's vehicle
  // This client decides where it is: the player's own vehicle, or one of a computer player.
  bool IsDrivenHere() const;
  virtual bool IsLogicOwnerMoving() { return false; }
  virtual bool IsLogicOwnerRotating() { return false; }
  virtual bool IsLogicOwnerBacking() { return false; }
  virtual bool IsLogicOwnerTracingTarget() { return false; }
  virtual bool IsLogicOwnerControlSyncLocation() { return false; }
  virtual void SyncImmid() {}

  // Collisions that another client, or the server, must confirm.
  virtual bool IsWaitingForCollisionInfo() { return false; }
  virtual void SetWaitForCollision(bool /*bWait*/) {}
  virtual void MaskLastSyncLocationGameTurn() {}
  virtual int GetLastSyncLocationGameTurn() { return 0; }
  virtual int GetLastSyncCollideGameTurn() { return 0; }
  virtual void SetLastSyncCollideGameTurn(int /*turnID*/) {}
  virtual const SyncCollisionAction* GetLastSyncCollisionAction() { return nullptr; }
  virtual void SetLastSyncCollisionAction(const SyncCollisionAction& /*act*/) {}

  // Pushing.
  virtual Push_Type CalcPushResult(FrameLogicOwner& /*target*/, bool /*bOnlyVehicle*/) { return Push_Type::PT_None; }
  virtual bool AddPushImpluse(const PushImpluseInfo& /*rInfo*/) { return false; }
  virtual void ClearPushImpluse() {}
  virtual engine::Vec3 GetPushImpluseDist(int /*iCurGameTurn*/) { return {}; }
  virtual bool IsPushImpluseInfoValid(int /*iPusherID*/, int /*iPredictTurnID*/) { return false; }
  virtual int GetPushImpluseRot(int /*iCurGameTurn*/) { return 0; }
  virtual FrameColliders* GetFrameCollideResult() { return nullptr; }

  // Everything that the battle computes with and that this owner keeps: see LogicState.h.
  virtual void DescribeState(LogicState& /*state*/) const {}
};
