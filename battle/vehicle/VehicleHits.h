#pragma once

#include "battle/visual/VehicleVisual.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

class BattleBulletBase;

// A shell that hit a vehicle, as this client saw it.
struct BeHitBulletData {
  int ButtleID = 0;
  engine::Vec3 ButtleDir, HitPos;
};

// Hits on a vehicle, and the last attacker. Part of VehicleBase.
class VehicleHits {
public:
  PROTO_ARENA_LOGIC::EHitPoint GetHitPart(const Ref<engine::Node>& Obj, engine::Vec3 HitPos,
                                          engine::Vec3 HitNormal = {}) const;
  EHitArmor GetHitArmor(PROTO_ARENA_LOGIC::EHitPoint HPoint, engine::Vec3 HitPos) const;
  EHitSide GetHitSide(engine::Vec3 HitPos) const;

  void OnBeHitted(const BattleBulletBase& Bullet, engine::Vec3 HitPos);  // by a bullet that this client flies
  void AddBeHitButtle(const BeHitBulletData& data) { mBeHitBullet = data; }
  const BeHitBulletData& GetBeHitBulletData() const { return mBeHitBullet; }
  engine::Vec3 GetLastHitPosition() const { return mLastHitPosition; }
  int LastRemoteAttackId = -1;  // of the enemy that hit it last
  double LastBeAttackTime = 0;  // s; 0: none

private:
  VehicleBase& Self();
  const VehicleBase& Self() const;
  engine::Vec3 mLastHitPosition;
  BeHitBulletData mBeHitBullet;
};
