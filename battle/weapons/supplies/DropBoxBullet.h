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

  bool IsGround() const { return bIsGround; }
  std::array<engine::Vec3, 2> GetDropBoxRunPaths() const;  // the drone's way, up to the box's place

private:
  void UpdateUAV(float time, float DeltaTime);
  void UpdateBoxMove(float time);
  void Land();
  void UpdateCheckBoom(float DeltaTime);
  bool Touches(const VehicleBase& vehicle) const;

  Ref<engine::Node> mUAVObj;
  Rotors mRotors;
  engine::Vec3 mUAVDir, mUAVDropPos;  // its way, and where it lets go
  int StartGameTurn = 0;
  bool bIsGround = false;
  float mUpdateTime = 0;  // s until the next look for a vehicle
};
