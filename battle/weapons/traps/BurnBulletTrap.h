#pragma once

#include "battle/weapons/traps/BattleTrapBase.h"
#include "battle/weapons/traps/GroundThing.h"
#include "battle/weapons/traps/TrapEffect.h"

// Burning ground, with a ring around it. Where two such places overlap, only the first one shows flames; when that has
// burnt down, the other one does.
class BurnBulletTrap final : public BattleTrapBase {
public:
  ~BurnBulletTrap() override;
  void CreateTarp(engine::Vec3 FirePos) override;
  void OnUpdate(float DeltaTime) override;
  void DestroyBullet() override;

private:
  void Kindle();
  TrapEffect mEffect;
  GroundThing mThing;
};
