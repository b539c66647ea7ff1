#pragma once

#include "engine/node.h"

class VehicleBase;

// A vehicle's collisions with the scenery: trees fall, fences break, it bumps into cover, tall grass hides it. Each
// client computes that by itself, only for the display; the battle's logic doesn't use it. Part of VehicleBase.
class VehicleScenery {
public:
  bool VehicleBlocked = false;       // something hides it from the camera
  bool HideInGrassViewFlag = false;  // it is in tall grass

  void OnHitDestoryer(const Ref<engine::Node>& DestoryObj, engine::Vec3 HitPos);  // touched it
  void OnBulletHitDestoryer(Ref<engine::Node> DestoryObj, engine::Vec3 HitPos);   // shot it; from where
  void OnHitBunker(const Ref<engine::Node>& BunkerObj);                           // this stopped it

protected:
  void UpdateVehicleBlocked(float DeltaTime);
  void UpdateVehicleCollision(float DeltaTime);  // with what breaks and with grass

private:
  VehicleBase& Self();
  bool TouchObjects(float DeltaTime);
  void TouchGrass(float DeltaTime);
  void Break(const Ref<engine::Node>& object, engine::Vec3 from, bool byBullet);

  // Seconds until the next look; random, so that not all vehicles look in the same frame.
  float mUpdateVehicleBlockedTime = 0, mBunkerCollisionUpdateTime = 0.1f, mUpdateGrassCollisionTime = 0;
  double mHitBunkerTime = -10;         // s
  Ref<engine::Node> mCachedBunkerObj;  // bumped into last: it sounds once
};
