#pragma once

#include "battle/vehicle/VehicleBase.h"

struct StdBullet;
struct StdTrap;

// An object that the server has placed on the map and that isn't a single bullet: smoke, burning ground, decoys.
class BattleTrapBase : public Tracked {
public:
  virtual void CreateTarp(engine::Vec3 FirePos) = 0;  // called once, at its start. Smoke and fire need an owner
  virtual bool NeedsOwner() const { return true; }
  virtual void OnUpdate(float /*DeltaTime*/) {}  // each frame
  virtual void DestroyBullet() {}                // the server has removed it
  virtual void Vanish() { DestroyBullet(); }     // after a reconnection: without a sound

  const StdTrap* TrapInfo = nullptr;
  const StdBullet* BulletInfo = nullptr;  // of what it throws; null: nothing
  Ref<VehicleBase> VehicleOwer;
  int OwnerId = -1;                          // its id; -1: nobody's
  int BulletGUID = 0;                        // the server's number for it
  float DamageRadius = 0, ViewDistance = 0;  // metres
  bool IsNew = true;                         // otherwise the player has joined the battle since
};
