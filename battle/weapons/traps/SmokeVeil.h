#pragma once

#include "battle/weapons/traps/BattleTrapBase.h"
#include "battle/weapons/traps/TrapEffect.h"

// A cloud of smoke that a vehicle has released. One kind goes with its helicopter and hides it.
class SmokeVeil final : public BattleTrapBase {
public:
  ~SmokeVeil() override;
  void CreateTarp(engine::Vec3 FirePos) override;
  void OnUpdate(float DeltaTime) override;
  void DestroyBullet() override;

  static bool Hides(const VehicleBase& vehicle);  // a helicopter, in smoke that it has released

private:
  TrapEffect mEffect;
  engine::Vec3 mFirePos;
};
