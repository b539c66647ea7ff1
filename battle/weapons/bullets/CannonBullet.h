#pragma once

#include "battle/weapons/bullets/BattleBulletBase.h"
#include "engine/physics/flight.h"

namespace engine {
class LineRenderer;
}

// A shell: straight on at one speed, until it hits something or has flown too far.
class CannonBullet : public BattleBulletBase {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

private:
  bool UpdateFire(engine::Vec3 Start, engine::Vec3& End);

  engine::StraightFlight mFlight;
  Ref<engine::LineRenderer> mLineRender;  // the tracer, from the muzzle on
  Ref<engine::Node> mFirePos;
  engine::Vec3 mDir, mPos, mStartCamPos;  // its way, its start, and from where the range counts
};
