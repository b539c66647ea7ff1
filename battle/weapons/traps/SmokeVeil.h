#pragma once

#include "battle/weapons/traps/TrapEffect.h"

// A cloud of smoke that a vehicle has released. One kind goes with it; a helicopter can hide in another.
class SmokeVeil final : public BattleTrapBase {
public:
  void CreateTarp(engine::Vec3 FirePos) override;
  void OnUpdate(float DeltaTime) override;
  void DestroyBullet() override;

private:
  void Hide(bool hidden);
  TrapEffect mEffect;
  engine::Vec3 mFirePos;
};
