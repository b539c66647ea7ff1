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
  TrapEffect cloud_;
  engine::Vec3 pos_, dir_;  // where it starts, and its way
  float dropSpeed_ = 1;
  bool isGround_ = false, falls_ = true;  // falls_: the player sees and hears it come down
};
