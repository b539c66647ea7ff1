#pragma once

#include "engine/math/types.h"

class VehicleWeapon;

// What a bullet can do. It is assigned whole at each launch, so that nothing stays from the last flight.
struct BulletValues {
  float Speed = 0;                       // metres a second
  float MaxSpeed = 0, SpeedAccTime = 0;  // reached after this many seconds
  float AdjustSpeed = 15;                // how fast a guided one turns: share of the way a second
  float MaxDistance = 0;
  float AimMissingAngle = 15,
        AimMissingAngleAirAngleIncr = 0;  // degrees; a target further aside is lost; more in the air
  float DamageRadius = 10, DamageCircleCount = 5, TriggerRadius = 10;
  float ViewDistance = 10;  // the distance at which objects on the ground become visible

  // Of what the server lays.
  int OwnerId = -1;           // of the vehicle; -1: it is for all
  bool IsTrap = false;        // stays when the battle is set back
  bool IsNeedTrigger = true;  // waits for a vehicle
  bool IsIncludeHelicopter = false;
  float ServerDelayTriggerTime = 0;  // ms
  int TrapBattleEffect = 0;          // id of StdBattleEffect
  engine::Vec3 TargetPos;
  int StartGameTurn = 0;

  BulletValues() = default;
  explicit BulletValues(const VehicleWeapon& weapon);  // as this weapon fires it now
};
