/*
 * Flies helicopters over flat ground at 10 m and checks what sets them apart from tanks: their
 * height above ground and houses, where they can be hit, how their weapons turn and how their
 * wrecks fall. Tests place vehicles and blocks, call Begin, give orders and let time run, then
 * compare the logical place or the visual with the expected height. Tanks stand beside them where
 * a rule must hold for one kind and not for the other.
 */
#include "battle/vehicle/HelicopterVehicle.h"

#include "tests/battle/Driving.h"

using engine::Vec3;
using enum ControlEvent;

namespace {

struct Flight : Driving {
  static constexpr int kMidge = 110037;
  static constexpr float kHigh = 10 + 13;  // the ground, and the flight height above it
  Flight() {
    Ground([](float, float) { return 10.f; });
  }
};

TEST_F(Flight, RisesBeforeAHouseAndSinksBehindIt) {
  // The block is centred at 16 and 14 high, so its roof is at 16 + 7 = 23, exactly the normal
  // flight height. Without rising, the machine would scrape over it.
  Block({0, 16, 60}, {10, 14, 10});  // up to its skids
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge);
  Begin();
  EXPECT_NEAR(Place(midge).y, kHigh, 0.01f);
  Order(midge, ForwardBegin);
  float least = 100, highest = 0;
  for (int i = 0; i < 160; ++i) {
    Run(0.05);
    const Vec3 at = Place(midge);
    // The house reaches from z = 55 to 65, so this takes in the roof and 3 m before and behind it.
    // The lowest point there must clear the roof at 23 by 1.5 m.
    if (std::abs(at.z - 60) < 8) least = std::min(least, at.y);
    highest = std::max(highest, at.y);
  }
  EXPECT_GT(Place(midge).z, 90);
  EXPECT_GT(least, 24.5f);
  EXPECT_LT(highest, 28);
  // Back at the normal height, so the rise was no lasting change.
  EXPECT_NEAR(Place(midge).y, kHigh, 0.01f);
}

TEST_F(Flight, OnlyHelicoptersAreHitFromBelow) {
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge), tank = Vehicle(2, {20, 10, 0});
  using namespace PROTO_ARENA_LOGIC;
  EXPECT_EQ(midge->GetHitPart({}, {0, 20, 3}, {0, -1, 0}), eHitPoint_below);
  // This direction is slanted by 60 degrees from the vertical (its cosine is 0.5), which is too
  // much to count as below.
  EXPECT_NE(midge->GetHitPart({}, {0, 20, 3}, {0, -0.5f, 0.86f}), eHitPoint_below);
  EXPECT_NE(tank->GetHitPart({}, {20, 10, 3}, {0, -1, 0}), eHitPoint_below);
}

TEST_F(Flight, TheFrontOfAHelicopterIsAsWideAsItsSides) {
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge);
  const Vec3 place = midge->GetVehicleVisual()->GetPosition();
  const auto side = [&](float x, float z) { return midge->GetHitSide(place + Vec3{x, 0, z}); };
  // Seen from the middle, (3, 4) lies 37 degrees off the nose and (4, 3) lies 53 degrees off. The
  // border between front and side must fall between them.
  EXPECT_EQ(side(3, 4), EHitSide::HitSide_Front);
  EXPECT_EQ(side(4, 3), EHitSide::HitSide_Right);
  EXPECT_EQ(side(-3, -4), EHitSide::HitSide_Back);
}

// They hang below its wings. The gun under its nose turns all around.
TEST_F(Flight, ItsRocketPodsOnlyFireAhead) {
  constexpr int kDamsel = 110038;
  const auto own = Vehicle(1, {0, 10, 0}), damsel = Vehicle(2, {40, 10, 0}, 20, kDamsel);
  Begin();
  for (int i = 0; i < 100 && !damsel->ActivedWeapon; ++i) Step(0.05);  // they are loaded later
  for (const auto& [weapon, heading] : {std::pair(EVehicleEquipmentType::Equipment_Rocket, 65.f),
                                        std::pair(EVehicleEquipmentType::Equipment_CassetteCannon, 170.f)}) {
    damsel->ActiveWeapon(weapon);
    damsel->SetFireAngle(170);
    Run(5);
    // The hull heads 20 degrees and both weapons are ordered to 170. The rockets stop at 65, which
    // is 45 degrees off the hull, while the cannon gets all the way.
    EXPECT_NEAR(damsel->GetSimFireAngle(), heading, 0.5f);
  }
}

// Tables and servers may leave out the range of turrets that turn all around.
TEST_F(Flight, TurretsOnTheGroundNeedNoRange) {
  const auto own = Vehicle(1, {0, 10, 0}), tank = Vehicle(2, {40, 10, 0});
  Begin();
  for (int i = 0; i < 100 && !tank->ActivedWeapon; ++i) Step(0.05);
  // Both limits at 0 would be a range without any width. It has to be taken as no limit, or the
  // turret could never leave its middle position.
  tank->ActivedWeapon->FireAngleMin = tank->ActivedWeapon->FireAngleMax = 0;
  tank->SetFireAngle(90);
  Run(5);
  EXPECT_GT(tank->GetSimFireAngle(), 45);
}

TEST_F(Flight, ATowerIsAWall) {
  // The top is at 30 + 20 = 50, too high to climb over like the house, and the near face is at z =
  // 55.
  Block({0, 30, 60}, {10, 40, 10});
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge);
  Begin();
  Order(midge, ForwardBegin);
  Run(8);
  EXPECT_LT(Place(midge).z, 56);
}

TEST_F(Flight, SkillsLiftItGradually) {
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge);
  Begin();
  midge->SetHelicopterHigh(0, true);
  Run(1);
  const float soon = midge->GetVehicleTerrainHeight(Place(midge));
  // Asked twice without a step between, the height must be equal: the climb may advance with time
  // but not with the number of readers.
  EXPECT_EQ(midge->GetVehicleTerrainHeight(Place(midge)), soon) << "reading the height changes it";
  EXPECT_GT(soon, kHigh + 1);
  Run(20);
  const float skilled = midge->GetVehicleTerrainHeight(Place(midge));
  // Still higher than after the first second, which shows that the climb takes longer than that.
  EXPECT_GT(skilled, soon + 0.5f);
  midge->SetHelicopterHigh(0, false);
  Run(25);
  EXPECT_NEAR(midge->GetVehicleTerrainHeight(Place(midge)), kHigh, 0.01f);
}

TEST_F(Flight, TurnsToWhereThePlayerLooksAfterTheCountdown) {
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge);
  Begin();
  midge->SetCameraFollowAngle(90);
  EXPECT_EQ(midge->GetVehicleMoveAxis({}).x, 1);
  // The camera still looks to 90 degrees, but once this call has set the start of the game anew,
  // the same look must not turn the machine.
  arena->OnArenaGameStart(10, 1000, -1);
  EXPECT_EQ(midge->GetVehicleMoveAxis({}).x, 0);
}

TEST_F(Flight, ItsWreckFallsBesideObstacles) {
  // The block covers x = 4 to 20 and y = 8 to 16, so it stands close beside the falling machine
  // but not under it.
  Block({12, 12, 0}, {16, 8, 60});
  const auto midge = Vehicle(1, {0, 10, 0}, 0, kMidge);
  Begin();
  midge->OnDie(0, false, 0);
  Run(0.3);
  // Starting from 23, it must still be in the air after 0.3 s, so the wreck falls and doesn't jump
  // to the ground.
  EXPECT_GT(midge->GetVehicleVisual()->GetPosition().y, 15);
  Run(3);
  EXPECT_NEAR(Place(midge).y, 10, 0.1f);
  // The wreck comes down on the free side and isn't pushed against the block or onto it.
  EXPECT_LT(Place(midge).x, 3);
  EXPECT_LT(Distance(midge->GetVehicleVisual()->GetPosition(), Place(midge)), 0.2f);
}

}  // namespace
