/*
 * Hits vehicles directly through OnBeHitted and watches the main camera for movement. The player's
 * own vehicle, a teammate and an enemy take turns as target and attacker, which separates the
 * shaking from the record of the last attacker.
 */
#include "battle/vehicle/HitReaction.h"
#include "engine/render/camera.h"
#include "tests/battle/weapons/Shooting.h"

using HitReaction = Shooting;

TEST_F(HitReaction, OnlyHitsByEnemiesShakeTheCamera) {
  constexpr std::int64_t kHeavyGun = 20002;
  const auto tank = Vehicle(1, {0, kGround, 0}), other = Vehicle(2, {20, kGround, 0}),
             enemy = Vehicle(3, {40, kGround, 0});
  enemy->ArenaCamp = 1;
  Begin();
  Run(3);
  const auto shakes = [this](const Ref<VehicleBase>& target, const Ref<VehicleBase>& attacker) {
    const engine::Node& eye = engine::Camera::Main()->Node();
    const engine::Vec3 before = eye.Position();
    OnBeHitted(*target, attacker, kHeavyGun, 0);
    // The largest distance over five steps counts, because a shaking camera may pass its starting
    // point again.
    float most = 0;
    for (int i = 0; i < 5; ++i) {
      Step(0.02);
      most = std::max(most, Distance(eye.Position(), before));
    }
    return most > 0.005f;
  };
  EXPECT_FALSE(shakes(tank, other));
  EXPECT_EQ(tank->LastRemoteAttackId, -1);
  // The teammate remembers the enemy that hit it, but the player's camera stays still.
  EXPECT_FALSE(shakes(other, enemy));
  EXPECT_EQ(other->LastRemoteAttackId, 3);
  EXPECT_TRUE(shakes(tank, enemy));
  EXPECT_EQ(tank->LastRemoteAttackId, 3);
}
