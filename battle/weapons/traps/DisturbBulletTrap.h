#pragma once

#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/traps/BattleTrapBase.h"

// Makes its vehicle throw out decoys: four pairs in quick succession, fanned out behind it, and again when they have
// burnt down. Guided missiles turn towards them.
class DisturbBulletTrap final : public BattleTrapBase {
public:
  void CreateTarp(engine::Vec3) override {}
  void OnUpdate(float DeltaTime) override;
  void DestroyBullet() override;

private:
  void Fire();
  std::vector<BulletRef> bullets_;
  int fireCount_ = 0;  // pairs thrown of this burst
  float timer_ = 0;    // s until the next pair
};

// One of them: it rises, falls and burns a moment longer where it lands.
class DisturbBullet final : public BattleBulletBase {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;

private:
  engine::Vec3 pos_;
  float topY_ = 1;
  float bulletSpeedAccT_ = 0, timer_ = 0;  // s since it was thrown, and left at its end
};

// The last pair that a vehicle has thrown out, as long as it burns.
std::vector<BulletRef> DecoysOf(const VehicleBase& vehicle);
