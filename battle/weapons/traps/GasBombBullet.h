#pragma once

#include "battle/weapons/traps/GroundBullet.h"
#include "battle/weapons/traps/TrapEffect.h"

// A bomb that falls from a helicopter and leaves a cloud of gas, with a ring around it. Thrown by a tank, it comes up
// from below.
class GasBombBullet final : public GroundBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

private:
  void Land(engine::Vec3 place);
  TrapEffect mCloud;
  engine::Vec3 mPos, mDir;  // where it starts, and its way
  float mDropSpeed = 1;
  bool bIsGround = false, bFalls = true;  // bFalls: the player sees and hears it come down
};
