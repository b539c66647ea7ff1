#pragma once

#include "battle/weapons/bullets/TargetRocketBullet.h"

// A racer's missile. It needs no launcher, always follows its target, and flies through boxes.
class RaceTargetRocketBullet final : public TargetRocketBullet {
protected:
  std::uint32_t GetBulletTargetLayer() const override;
  bool IsEnableBulletAutoAimToTarget() const override { return true; }
};
