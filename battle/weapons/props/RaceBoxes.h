#pragma once

#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/traps/BattleTrapBase.h"
#include "battle/weapons/traps/MineBullet.h"

// On a course every mine is everybody's but its layer's. Who has laid it sees it in green, the others in red, and all
// only from near.
class RaceMineBullet final : public MineBullet {
protected:
  void UpdateVisible() override;
  bool Triggers(const VehicleBase& vehicle) const override;
  bool Hurts(const VehicleBase& vehicle) const override;
  float ArmedAfter() const override { return 0.2f; }
  float ValidDamageHeight() const override { return 5; }
};

// A box on the course. The player's own client tells when they drive through it; then the server gives them an item and
// takes the box away for a while.
class RaceHitBoxBullet : public GroundBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

protected:
  float ValidDamageHeight() const override { return 5; }
  void UpdateVisible();

private:
  bool Touches(const VehicleBase& vehicle) const;
  void UpdateCheckBoom(float DeltaTime);
  bool bBoom = false;
  float mMineUpdateTime = 0;  // s until the next look
};

// The body of a box that must be shot. It may hang in the air.
class RaceAtkBoxBullet final : public RaceHitBoxBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float) override {}  // its trap shows it
};

// By this, shells that hit a box learn which one it is.
class RaceAtkBoxParam : public engine::Component {
public:
  static constexpr std::string_view kName = "RaceAtkBoxParam";
  int TrapId = -1;
};

// A box that must be shot: it lays the body, and whoever hits that tells the server this trap's number.
class RaceAtkBoxTrap final : public BattleTrapBase {
public:
  bool NeedsOwner() const override { return false; }
  void CreateTarp(engine::Vec3 FirePos) override;
  void OnUpdate(float DeltaTime) override;
  void DestroyBullet() override;

private:
  BulletRef mBullet;
  GroundThing mThing;
};
