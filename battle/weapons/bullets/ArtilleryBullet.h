#pragma once

#include "battle/visual/GroundLine.h"
#include "battle/weapons/bullets/FlyingBullet.h"

namespace engine {
class Trail;
}

// A shell on its arc; whatever it meets on its way sets it off. A ring shows where the player's own shells will burst,
// and those that threaten them. A second one closes in it until then.
class ArtilleryBullet final : public FlyingBullet {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void LateUpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

private:
  bool UpdateFire(engine::Vec3 Start, engine::Vec3 End);

  GroundLine mRing{GroundLine::Warning, 0.006f}, mClosing{GroundLine::Warning, 0.006f};
  engine::Vec3 mDir, mPos, mLastPos, mTargetPos;
  float mBulletTime = 0, mBulletLifeTime = 1;  // s: flown, of
  Ref<engine::Trail> mTrail;
};
