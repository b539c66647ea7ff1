#pragma once

#include "engine/node.h"

class VehicleBase;

// A vehicle's collisions with the scenery: trees fall, fences break, it bumps into cover, thickets hide it. Each client
// computes that by itself, for the display and for the opponents that it controls; the battle's logic doesn't use it.
// Part of VehicleBase.
class VehicleScenery {
public:
  bool VehicleBlocked = false;       // something hides it from the camera
  bool HideInGrassViewFlag = false;  // a thicket or smoke hides this enemy from the player, or the player from enemies

  // Whether it is hidden from the other side, whichever side that is. A shot gives it away for a moment.
  bool IsHidden() const;
  engine::Vec3 SeenAt() const;  // by the other side: its position, or the last one before it was hidden
  void OnFired();

  void OnHitDestoryer(const Ref<engine::Node>& DestoryObj, engine::Vec3 HitPos);  // touched it
  void OnBulletHitDestoryer(Ref<engine::Node> DestoryObj, engine::Vec3 HitPos);   // shot it; from where
  void OnHitBunker(const Ref<engine::Node>& BunkerObj);                           // this stopped it

protected:
  void UpdateVehicleBlocked(float DeltaTime);
  void UpdateVehicleCollision(float DeltaTime);  // with what breaks and with grass

private:
  VehicleBase& Self();
  const VehicleBase& Self() const;
  bool TouchObjects(float DeltaTime);
  void TouchGrass(float DeltaTime);
  bool IsInThicket() const;
  bool IsFoundNearby() const;
  void Break(const Ref<engine::Node>& object, engine::Vec3 from, bool byBullet);

  // Seconds until the next look; random, so that not all vehicles look in the same frame.
  float mUpdateVehicleBlockedTime = 0, mBunkerCollisionUpdateTime = 0.1f, mUpdateGrassCollisionTime = 0;
  bool mHidden = false;                           // by a thicket or smoke
  engine::Vec3 mSeenAt;                           // by the other side, before that
  double mHitBunkerTime = -10, mFiredTime = -10;  // s
  Ref<engine::Node> mCachedBunkerObj;             // bumped into last: it sounds once
};
