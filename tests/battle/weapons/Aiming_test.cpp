/*
 * Checks what the player's vehicle aims at and what depends on it: the lock of the gun, the
 * spread, the enemies on the map, the outline of a target and the color of the gun's progress. The
 * fixture places the vehicles and turns the camera with scripted touches, as a player would.
 * Aiming is updated as the battle runs, so the checks come after some simulated time.
 */
#include "base/Format.h"
#include "battle/hud/minimap/MipMapItem.h"
#include "battle/hud/parts/SkillProgress.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "engine/input_script.h"
#include "tests/battle/weapons/Shooting.h"

using engine::Vec3;

namespace {

struct Aiming : Shooting {
  Ref<VehicleBase> own, enemy;
  // The own vehicle stands at the origin, so an enemy straight ahead on z is at heading 0. The
  // camps must differ, or the enemy is no target. Begin comes last, so further vehicles are
  // created before this call.
  void Enemies(Vec3 at) {
    own = Vehicle(1, {0, kGround, 0});
    enemy = Vehicle(2, at);
    own->ArenaCamp = 1;
    enemy->ArenaCamp = 2;
    Begin();
  }
  // Drags the camera to a heading, and releases it there.
  void Look(float heading) {
    int x = 600;
    const auto finger = [&x](const char* does) { engine::PlayInput(Format("touch 2 {0} {1} 300", does, x)); };
    finger("down");
    Step(0.05);
    // Moves the finger by as many pixels as degrees are left, until less than 0.4 remains. The
    // minimum of one pixel matters: 0.6 degrees would be cut to 0 and the camera would stop short.
    // It gives up after 400 steps.
    for (int i = 0; i < 400; ++i) {
      const float way = GameUtil::DeltaAngle(own->GetCameraFollowAngle(), heading);
      if (std::abs(way) < 0.4f) break;
      x += way > 0 ? std::max(1, int(way)) : std::min(-1, int(way));
      finger("move");
      Step(0.05);
    }
    finger("up");
    // Dragging releases a locked target, so aiming gets time to find one after the finger is up.
    Run(0.5);
  }
  float HeadingTo(const Ref<VehicleBase>& other) const {
    return GameUtil::GetLineAngle(own->GetPosition(), other->GetPosition());
  }
};

}  // namespace

TEST_F(Aiming, TheGunFollowsATankNearTheCrosshairAndReleasesIt) {
  Enemies({0, kGround, 60});
  Look(30);
  EXPECT_FALSE(own->GetAimedTarget());
  Look(3);  // 3 m beside it
  ASSERT_EQ(own->GetAimedTarget(), enemy);
  EXPECT_EQ(own->GetCameraAimedTarget(), enemy);
  for (int i = 0; i < 60; ++i) {  // the enemy drives to the side
    // The last position is x = 11.8 at z = 60, about 11 degrees to the side, so a gun that stood
    // still would fail the check below.
    enemy->SetLogicPosition({0.2f * float(i), kGround, 60});
    Run(0.05);
  }
  EXPECT_EQ(own->GetAimedTarget(), enemy);
  EXPECT_NEAR(GameUtil::DeltaAngle(HeadingTo(enemy), own->GetSimFireAngle()), 3, 1.5f);  // the gun keeps its lead
  Look(60);
  EXPECT_FALSE(own->GetAimedTarget());
  EXPECT_FALSE(own->GetCameraAimedTarget());
}

// Also while the player moves the crosshair, which releases the locked target.
TEST_F(Aiming, TheMapOfAMeleeShowsTheEnemyUnderTheCrosshair) {
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeNormalScuffle;
  Enemies({0, kGround, 60});
  Look(30);
  EXPECT_FALSE(MipMapItem::IsShown(*enemy));
  Look(0);
  EXPECT_TRUE(MipMapItem::IsShown(*enemy));
  engine::PlayInput("touch 2 down 600 300");
  Run(0.3);
  EXPECT_FALSE(own->GetAimedTarget());
  EXPECT_TRUE(MipMapItem::IsShown(*enemy));
}

// What a teammate sees is on the map, but only as far as the own vehicle detects.
TEST_F(Aiming, TheMapShowsNoEnemiesWhoAreTooFarAway) {
  const Ref<VehicleBase> friendly = Vehicle(3, {20, kGround, 0});
  friendly->ArenaCamp = 1;
  Enemies({0, kGround, 60});
  // The shares 0.9 and 1.1 of this distance put the enemy just inside and just outside the range.
  const float most = own->GetVehicleDetectDistance(*enemy);
  for (const auto& [share, seen, shown] :
       {std::tuple(0.9f, true, true), {0.9f, false, false}, {1.1f, true, false}, {1.1f, false, false}}) {
    enemy->SetLogicPosition({0, kGround, most * share});
    // At -3000 the teammate is too far away to see the enemy for the player.
    friendly->SetLogicPosition({20, kGround, seen ? most * share : -3000});
    Run(0.7);
    EXPECT_EQ(MipMapItem::IsShown(*enemy), shown) << share << (seen ? " of the distance, seen by a teammate" : "");
  }
}

TEST_F(Aiming, TeammatesAreNoTargets) {
  Enemies({0, kGround, 60});
  // Replaces the camp that Enemies has set. The camera then points straight at the vehicle, so
  // only the camp can prevent the lock.
  enemy->ArenaCamp = 1;
  Look(0);
  EXPECT_FALSE(own->GetAimedTarget());
}

TEST_F(Aiming, MovementIncreasesTheSpreadForAWhile) {
  Enemies({0, kGround, 60});
  const auto radius = [this] { return own->GetVehicleCollimation().GetFireRadiusDistance(); };
  // Lets the spread settle, as this value is the measure for both checks below.
  Run(3);
  const float calm = radius();
  Order(own, ControlEvent::ForwardBegin);
  Run(2);
  EXPECT_GT(radius(), 1.5f * calm);
  Order(own, ControlEvent::ForwardEnd);
  Run(5);
  EXPECT_NEAR(radius(), calm, 0.3f * calm);
}

// Its camera is lower than the one behind the vehicle.
TEST_F(Aiming, TheScopeKeepsThePointThatMachineGunsAimAt) {
  own = Vehicle(1, {0, kGround, 0});
  // The block is 2 deep around z = 60, so its near face is at 59, where the aimed point must be.
  Block({0, kGround, 60}, {60, 40, 2});
  Begin();
  own->ActiveWeapon(EVehicleEquipmentType::Equipment_CassetteGun);
  Run(1);
  const Vec3 before = own->GetCameraAimedPosition();
  ASSERT_NEAR(before.z, 59, 0.1);
  // The same call opens the scope in the first pass and closes it in the second.
  for (const bool opens : {true, false}) {
    VehicleLocalPlayer::LocalPlayer()->DoCameraKickoff(true);
    Run(0.5);
    EXPECT_NEAR(own->GetCameraAimedPosition().y, before.y, 0.2) << opens;
  }
}

// A target in tall grass is outlined, until it leaves the grass or the player is destroyed.
TEST_F(Aiming, TheOutlineOfAHiddenTankDisappears) {
  Enemies({0, kGround, 60});
  const auto outlined = [this] {
    const auto materials = enemy->GetVehicleVisual()->Materials().All();
    return std::ranges::any_of(materials,
                               [](const auto& one) { return one->shader.find("Outline") != one->shader.npos; });
  };
  Look(3);
  ASSERT_EQ(own->GetAimedTarget(), enemy);  // not in grass any more
  // The pass that destroys the own vehicle has to be the last one.
  for (const bool dies : {false, true}) {
    own->SetCameraAimedTargetInGrass(enemy);
    EXPECT_TRUE(outlined());
    if (dies) own->OnDie(0, false, 0);
    Run(0.1);
    EXPECT_FALSE(outlined());
  }
}

TEST_F(Aiming, AGunThatPointsElsewhereIsRedAlsoWhileItIsLoaded) {
  Enemies({0, kGround, 100});
  GameSetting::AimedToFire.Set(true);
  Hold(own, 0.05);
  EXPECT_EQ(Progress(Gun(own)).color, SkillColors::CDOrange);
  engine::PlayInput("touch 2 down 600 300");
  Step(0.05);
  engine::PlayInput("touch 2 move 900 300");
  // A single short step after a drag of 300 pixels: the camera has turned, but the gun hasn't
  // caught up yet.
  Step(0.05);
  EXPECT_EQ(Progress(Gun(own)).color, SkillColors::CDRed);
  engine::PlayInput("touch 2 up 900 300");
  // The setting is static and would otherwise stay on for later tests.
  GameSetting::AimedToFire.Set(false);
}
