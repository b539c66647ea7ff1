#pragma once

#include "battle/weapons/bullets/FlyingBullet.h"

// How a bomb leaves its aircraft.
struct BombDrop {
  engine::Vec3 Release, Start;  // where it appears, and where its own flight begins
  engine::Vec3 Dir, Target;
  float Seconds = 0;  // until it lands
};

// Falls on the ground and buildings; vehicles don't stop it. It causes no damage by itself: the skill checks its area.
class Bomb : public FlyingBullet {
public:
  void Spawn() override;
  void Fire(const BulletLaunch& launch) override;
  void Fall(const Ref<VehicleBase>& owner, const BombDrop& drop);
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

protected:
  virtual engine::Vec3 PlaceAt(float t) const = 0;  // `t`: share of its time
  BombDrop mDrop;

private:
  float mTime = 0;  // s since its release
};

// Out of a cluster bomb: it swings out, then curves down.
class AirforceSkillBullet final : public Bomb {
  engine::Vec3 PlaceAt(float t) const override;
};

// From a bomber.
class AirforceBoxSkillBullet final : public Bomb {
  engine::Vec3 PlaceAt(float t) const override;
};
