#pragma once

#include "battle/weapons/strikes/Spotter.h"
#include "battle/weapons/traps/GroundBullet.h"

// A probe that falls from the sky. Once it is on the ground it reveals all enemies around it.
class DetectionSkillBullet final : public GroundBullet {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

private:
  void Land();
  static constexpr float kFallen = 2;  // s; for players who find it on the ground
  Spotter spotter_{nullptr};
  Ref<engine::Node> pulse_;  // seen once it has landed
  float time_ = 0;           // s that it has fallen
  bool landed_ = false;
};
