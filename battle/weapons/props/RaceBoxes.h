#pragma once

#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/traps/BattleTrapBase.h"
#include "battle/weapons/traps/MineBullet.h"

// On a course mines are dangerous to all racers but their owner, who sees them in green. The others see them in red,
// and all only from near.
class RaceMineBullet final : public MineBullet {
protected:
  void UpdateVisible() override;
  bool Triggers(const VehicleBase& vehicle) const override;
  bool Hurts(const VehicleBase& vehicle) const override;
  float ArmedAfter() const override { return 0.2f; }
  float ValidDamageHeight() const override { return 5; }
};

// A box on the course. The player's own client reports when they drive through it; then the server gives them an item
// and removes the box for a while.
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
  float mMineUpdateTime = 0;  // s until the next look
};

// The body of a box that must be shot. It may hang in the air.
class RaceAtkBoxBullet final : public RaceHitBoxBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float) override {}  // its trap shows it
};

// With this, shells that hit a box know which one it is.
class RaceAtkBoxParam : public engine::Component {
public:
  static constexpr std::string_view kName = "RaceAtkBoxParam";
  int TrapId = -1;
};

// A box that must be shot: it places the body, and the client that hits it sends this trap's number to the server.
class RaceAtkBoxTrap final : public BattleTrapBase {
public:
  bool NeedsOwner() const override { return false; }
  void CreateTarp(engine::Vec3 FirePos) override;
  void OnUpdate(float DeltaTime) override;
  void DestroyBullet() override;
  void Vanish() override;

private:
  BulletRef mBullet;
  GroundThing mThing;
};
