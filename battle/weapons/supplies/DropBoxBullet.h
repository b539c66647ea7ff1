#pragma once

#include "battle/visual/Rotors.h"
#include "battle/weapons/supplies/Crate.h"

#include <array>

// A box that a drone brings from the map's corner and lowers, for the first player who reaches it. Its flight follows
// the battle's clock, so players who join late see it at the same place.
class DropBoxBullet final : public Crate {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

  bool IsGround() const { return isGround_; }
  std::array<engine::Vec3, 2> GetDropBoxRunPaths() const;  // the drone's way, up to the box's place

private:
  void UpdateUAV(float time, float DeltaTime);
  void UpdateBoxMove(float time);
  void Land();
  void UpdateCheckBoom(float DeltaTime);
  bool Touches(const VehicleBase& vehicle) const;

  Ref<engine::Node> uavObj_;
  Rotors rotors_;
  engine::Vec3 uavDir_, uavDropPos_;  // its way, and where it lets go
  bool isGround_ = false;
  float updateTime_ = 0;  // s until the next look for a vehicle
};
