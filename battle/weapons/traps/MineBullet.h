#pragma once

#include "battle/weapons/traps/GroundBullet.h"

// A mine in the ground. The server places and removes it; each client checks who drives onto it, and tells the server
// once.
class MineBullet : public GroundBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;

protected:
  std::string ExplosionParticles() const override;  // as its layer has painted it
  virtual void UpdateVisible();
  virtual bool Triggers(const VehicleBase& vehicle) const;  // if it stands there
  virtual bool Hurts(const VehicleBase& vehicle) const;
  virtual float ArmedAfter() const { return 1; }  // s: its owner needs time to leave

private:
  bool IsOnHeight(const VehicleBase& vehicle) const;
  void UpdateCheckBoom(float DeltaTime);

  float mMineUpdateTime = 0;  // s until vehicles can trigger it
};
