/*
 * Lets vehicles meet trees, fences, thickets and burning fields, and watches what the player's
 * camera shows. Scenery is made of plain blocks whose layer decides how they behave, so the same
 * box is a tree in one test and a thicket in another. Hiding has two sides, which the tests keep
 * apart: what the player sees, and whether a vehicle is hidden from its opponents. The camera
 * tests go through the local player, which reacts when the player's vehicle or the camera's target
 * changes.
 */
#include "battle/scenery/DestoryObjManager.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "scene/scenery/CornfieldActive.h"
#include "tests/battle/Driving.h"

#include <algorithm>

using engine::Vec3;
using enum ControlEvent;

namespace {
// With the camera that the player's vehicle needs.
struct Scenery : Driving {
  Scenery() {
    Ground([](float, float) { return 10.f; });
    const auto eye = Add("Main Camera", GameActor::LAYER_DEFAULT, {0, 20, -20});
    eye->tag = "MainCamera";
    eye->Add<engine::Camera>();
    arena->PostInitVehicleManager();
  }
};
}  // namespace

TEST_F(Scenery, TreesFallAndFencesBreakBeforeATankThatDrives) {
  const auto tank = Vehicle(1, {0, 10, 0}), other = Vehicle(2, {40, 10, 0});
  const auto tree = Block({0, 11, 15}, {1, 4, 1}, GameActor::LAYER_FALL_DOWN_TREE),
             fence = Block({0, 11, 25}, {4, 2, 1}, GameActor::LAYER_DESTORY_WOOD),
             beside = Block({0, 11, 1}, {1, 4, 1}, GameActor::LAYER_FALL_DOWN_TREE);
  Begin();
  Run(2);
  EXPECT_TRUE(beside->Active());  // a standing tank breaks nothing
  Order(tank, ForwardBegin);
  Run(5);
  EXPECT_FALSE(beside->Active());
  EXPECT_FALSE(tree->Active());
  EXPECT_FALSE(fence->Active());
  EXPECT_GT(Place(tank).z, 30);  // neither of them stops it
}

TEST_F(Scenery, HelicoptersBreakNothing) {
  constexpr int kHelicopter = 110038;
  const auto helicopter = Vehicle(1, {0, 10, 0}, 0, kHelicopter);
  Begin();
  // Placed at the helicopter's own height. A tree on the ground would be passed at a distance and
  // prove nothing.
  const auto tree = Block(helicopter->GetPosition() + Vec3{0, 0, 15}, {1, 4, 1}, GameActor::LAYER_FALL_DOWN_TREE);
  Order(helicopter, ForwardBegin);
  Run(5);
  EXPECT_GT(Place(helicopter).z, 20);
  EXPECT_TRUE(tree->Active());
}

TEST_F(Scenery, AThicketHidesATankUntilSomebodyIsNearOrItFires) {
  const auto own = Vehicle(1, {0, 10, 0}), enemy = Vehicle(2, {0, 10, 40}), companion = Vehicle(3, {40, 10, 40});
  enemy->ArenaCamp = 1;
  // This thicket covers z = 36 to 44 around the enemy, the next one does the same around the
  // companion. The player stands 40 m from the enemy.
  Block({0, 11, 40}, {8, 4, 8}, GameActor::LAYER_GRASS);
  Block({40, 11, 40}, {8, 4, 8}, GameActor::LAYER_GRASS);
  Begin();
  Run(0.5);
  EXPECT_TRUE(enemy->HideInGrassViewFlag);
  EXPECT_TRUE(enemy->IsHidden());
  EXPECT_FALSE(companion->HideInGrassViewFlag) << "players see their teammates";
  EXPECT_TRUE(companion->IsHidden()) << "enemies don't";
  EXPECT_FALSE(own->HideInGrassViewFlag);
  // Firing uncovers the enemy at once, without a step between. After 3.5 s of silence it must be
  // hidden again.
  enemy->OnFired();
  EXPECT_FALSE(enemy->IsHidden());
  Run(3.5);
  EXPECT_TRUE(enemy->IsHidden());
  Order(own, ForwardBegin);
  // Drives until 16 m are left to the enemy, for at most 20 s, so that a tank that is stuck fails
  // the checks below and doesn't hang the test.
  for (int i = 0; i < 200 && Place(own).z < 24; ++i) Run(0.1);
  Order(own, ForwardEnd);
  Run(0.5);
  EXPECT_FALSE(enemy->HideInGrassViewFlag);
  EXPECT_FALSE(enemy->IsHidden());
}

TEST_F(Scenery, ThePlayerIsToldThatAThicketHidesThem) {
  const auto own = Vehicle(1, {0, 10, 0});
  Block({0, 11, 0}, {8, 4, 8}, GameActor::LAYER_GRASS);
  Begin();
  Run(0.5);
  EXPECT_TRUE(own->HideInGrassViewFlag);
  Order(own, ForwardBegin);
  Run(5);
  EXPECT_GT(Place(own).z, 10) << "it doesn't stop vehicles";
  EXPECT_FALSE(own->HideInGrassViewFlag);
}

TEST_F(Scenery, SeedsFloatAroundTheCameraAndOnlyPilotsSeeNoBurningField) {
  constexpr int kHelicopter = 110038;
  // The seeds start inactive, yet those found under the camera later must be active.
  const auto seeds = Add("Seeds", GameActor::LAYER_DEFAULT);
  seeds->SetActive(false);
  Add("Envoriment", GameActor::LAYER_DEFAULT)->Add<EnvorimentSetter>()->LevelParticles = seeds;
  const auto fire = Add("Fire", GameActor::LAYER_DEFAULT);
  fire->Add<CornfieldBurnActive>();
  Run(0.1);
  const auto floating = [] { return FindBelow(GameActor::GetCachedCamera()->Node(), "Seeds"); };
  // The seeds are looked for after the player's vehicle has appeared, and the fire stays lit for a
  // tank.
  Vehicle(1, {0, 10, 0});
  ASSERT_TRUE(floating());
  EXPECT_TRUE(floating()->Active());
  EXPECT_TRUE(fire->Active());
  // Players of the tower change vehicles like this.
  const auto helicopter = Vehicle(mine = 2, {0, 30, 0}, 0, kHelicopter);
  EXPECT_FALSE(fire->Active());
  // The assignment makes the new id the player's own, so this vehicle takes over from the
  // helicopter.
  Vehicle(mine = 3, {0, 10, 0});
  EXPECT_TRUE(fire->Active());
  const auto around = GameActor::GetCachedCamera()->Node().Children();
  // Two changes of vehicle must not pile up further seeds under the camera.
  EXPECT_EQ(std::ranges::count(around, "Seeds", &engine::Node::name), 1);
  VehicleLocalPlayer::LocalPlayer()->SwitchCameraTarget(helicopter);  // as spectators do
  EXPECT_FALSE(fire->Active());
}

TEST_F(Scenery, TheScopeNarrowsTheViewAndBack) {
  Vehicle(1, {0, 10, 0});
  Begin();
  const auto fov = [] { return GameActor::GetCachedCamera()->fov; };
  const float wide = fov();
  VehicleLocalPlayer::LocalPlayer()->DoCameraKickoff(true);
  Run(1);
  EXPECT_TRUE(CameraView::Ins().bKickoffCamera);
  EXPECT_LT(fov(), wide / 2);
  // The same call leads into the scope and out again. The second before each check gives the view
  // time to widen or narrow.
  VehicleLocalPlayer::LocalPlayer()->DoCameraKickoff(true);
  Run(1);
  EXPECT_NEAR(fov(), wide, 0.5f);
}
