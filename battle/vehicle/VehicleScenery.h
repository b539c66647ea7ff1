#pragma once

#include "engine/node.h"

class VehicleBase;

// How a vehicle meets the scenery: trees fall, fences break, it bumps into cover, tall grass hides it. Each client
// decides that for itself, for what it shows; the battle doesn't know. Part of VehicleBase.
class VehicleScenery {
public:
  bool VehicleBlocked = false;       // something hides it from the camera
  bool HideInGrassViewFlag = false;  // it stands in tall grass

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
