#pragma once

#include "battle/weapons/supplies/Crate.h"

// A crate for the first player who drives onto it. The server chooses its content.
class AirDropSupplyBullet : public Crate {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;

protected:
  virtual bool CanTriggerBoom(const VehicleBase& vehicle) const;  // may take it: the owner's team-mates, not themselves

private:
  void Land();
  void UpdateCheckBoom(float DeltaTime);

  engine::Vec3 place_;  // where it lands, on the ground or on water
  bool landed_ = false;
  float mineUpdateTime_ = 0;  // s until the next look for a vehicle
  engine::Quat lies_;         // on the slope where it has landed
};

// Left by a destroyed vehicle: for the owner's side, …
class DropCapturedSupplyBullet final : public AirDropSupplyBullet {
  bool CanTriggerBoom(const VehicleBase& vehicle) const override;
};
// … or for all players.
class DropCapturedSupplyExBullet final : public AirDropSupplyBullet {
  bool CanTriggerBoom(const VehicleBase&) const override { return true; }
};
