#pragma once

#include "battle/visual/Rotors.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/strikes/Spotter.h"

// A drone that flies to its place, circles there and reveals enemies. Its position depends only on the battle's clock,
// so players who join late see it at the same place.
class UAVSkillBullet final : public BattleBulletBase {
public:
  void InitBullet(const StdBullet& row, Ref<engine::Node> model) override;
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void DestroyBullet() override;

private:
  engine::Vec3 Place() const;
  void UpdateVisible();

  std::vector<Ref<engine::Renderer>> renders_;
  Rotors wingTF_;
  Spotter spotter_{nullptr};
  engine::Vec3 pos_;  // from where it started
  bool visible_ = true;
};
