/*
 * Plays the whole game through scripted keys, mouse and touches, and reads the outcome from the
 * vehicle, the camera and the named nodes on the screen. Time stands still between frames: the
 * fixture moves its own clock by 1/30 s per step, so waiting means stepping frames. The
 * constructor enters the map and steps until the arena is ready, which the tests assert before
 * they touch the tank. Within a test the state carries over, so a step often builds on those
 * before it.
 */
#include "app/AppTable.h"
#include "app/free_run.h"
#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/app/GameStartEntrance.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "core/util/Text.h"
#include "engine/audio/source.h"
#include "engine/components.h"
#include "engine/input.h"
#include "engine/input_script.h"
#include "engine/render/screen.h"
#include "engine/render/settings.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "engine/workers.h"
#include "scene/camera/CameraView.h"

#include <gtest/gtest.h>

namespace {

using engine::Vec3;

// The whole game on the proving ground, controlled by input events.
struct Drive : testing::Test {
  explicit Drive(bool withFingers = false) {
    engine::RegisterEngineComponents();
    // The input device that was used last decides which controls the battle shows.
    if (withFingers)
      for (const char* touch : {"touch 1 down 1 1", "touch 1 up 1 1"}) engine::PlayInput(touch);
    engine::Module<engine::Workers>().waits = true;
    FirstStep::Ins().take = [] { RunMapStageEvent::Enter("ProvingGround"); };
    game.emplace(GameTable());
    // Gives up after 1000 frames, about 33 s of game time, and reports nothing: ASSERT macros
    // can't be used in a constructor, so the tests check Ready() themselves.
    for (int i = 0; i < 1000 && !Ready(); ++i) Frame();
  }
  static bool Ready() { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }
  void Frame() {
    clock.Advance(1 / 30.0);
    game->Step();
  }
  // The event goes in before the first frame. The number of frames is rounded up: 0.01 s still
  // steps one, which the loop that swings the camera relies on.
  void Play(const std::string& event, double seconds = 0.1) {
    engine::PlayInput(event);
    for (double passed = 0; passed < seconds; passed += 1 / 30.0) Frame();
  }
  // Looks the button up again for every event, so a finger goes up where the button is by then. A
  // hidden button isn't found and throws, which gtest reports as a failure.
  void Touch(const char* how, const char* button, double seconds = 0.1) {
    const auto found = engine::Find(button);
    if (!found) throw std::runtime_error(std::string("there is no ") + button);
    const auto at = engine::ToScreen(*found);
    Play(Format("touch 1 {0} {1} {2}", how, at.x, at.y), seconds);
  }
  void Tap(const char* button) {
    Touch("down", button);
    Touch("up", button, 0.5);
  }
  // Dereferences without a check, so call it only once Ready() is true.
  VehicleBase& Tank() { return *GameArenaManager::Manager()->GetLocalVehicle(); }
  // How far the tank has turned to the right since this heading, degrees.
  float Turned(float from) { return GameUtil::Signed180(GameUtil::Angle0To360(Tank().GetAngle() - from)); }

  // The order matters: members are destroyed from the last to the first, so the game goes before
  // the engine and the clock. The game is optional because it may only be created after the set-up
  // in the constructor's body.
  Clock::Stepped clock;
  engine::Engine engine;
  std::optional<GameStartEntrance> game;
};

struct DriveWithFingers : Drive {
  DriveWithFingers() : Drive(true) {}
};

TEST_F(DriveWithFingers, KeysFingersAndMouseSteerTheTank) {
  ASSERT_TRUE(Ready());
  const Vec3 start = Tank().GetPosition();
  Play("key w tap");
  Play("key w tap", 3);
  const float driven = Distance(Tank().GetPosition(), start);
  EXPECT_GT(driven, 10);
  std::vector<Ref<engine::AudioSource>> sounds;
  engine::Find("_Vehicles_")->Collect(sounds, engine::Include::All);
  EXPECT_EQ(std::ranges::count_if(sounds, [](const auto& sound) { return sound->Playing(); }), 1);  // the engine's

  // Turned() is negative to the left and copes with the step at 360: from 5 to 340 degrees, the
  // difference of 335 becomes -25.
  float heading = Tank().GetAngle();
  Play("key a down", 1);
  Play("key a up", 1);
  EXPECT_LT(Turned(heading), -15);

  EXPECT_FALSE(engine::Find("PadRight"));  // hidden since keys are in use
  for (const char* touch : {"touch 1 down 1 1", "touch 1 up 1 1"}) Play(touch);
  heading = Tank().GetAngle();
  Touch("down", "PadRight", 1);
  Touch("up", "PadRight", 1);
  EXPECT_GT(Turned(heading), 15);

  heading = Tank().GetCameraFollowAngle();
  for (const char* mouse : {"touch 0 down 700 400", "touch 0 move 760 400", "touch 0 up 760 400"}) Play(mouse);
  const float dragged = Tank().GetCameraFollowAngle() - heading;
  EXPECT_GT(dragged, 3);
  Play("look 60 0");
  // The heading is from before the drag, so twice the angle means that this movement of 60 turns
  // the camera as far as the drag by 60 pixels did.
  EXPECT_NEAR(Tank().GetCameraFollowAngle() - heading, 2 * dragged, 0.01f);

  Play("focus off", 3);
  EXPECT_LT(std::abs(Tank().GetCurSpeed()), 0.1f);
  Play("focus on");

  Tap("QuitRankMapButton");
  Play("key w tap", 2.5);
  EXPECT_TRUE(engine.quit);
}

// The game captures the mouse unless the cursor is needed.
TEST_F(Drive, TheMouseAimsAndScopes) {
  ASSERT_TRUE(Ready());
  const auto& input = engine::Module<engine::Input>();
  const auto scoped = [] { return CameraView::Ins().CameraKickoff(); };
  EXPECT_TRUE(input.captured);
  EXPECT_FALSE(engine::Find("PadRight"));
  // Each key toggles the scope; its second tap leaves the scope closed for the next key.
  for (const char* scope : {"key right-button tap", "key shift tap"}) {
    Play(scope);
    EXPECT_TRUE(scoped()) << scope;
    Play(scope);
    EXPECT_FALSE(scoped()) << scope;
  }
  engine::Module<engine::Input>().FeedMouse(engine::ToScreen(*engine::Find("FireButton")));  // the cursor's last place
  Play("wheel 1", 0.5);
  EXPECT_TRUE(scoped());
  Play("wheel -1", 0.5);
  EXPECT_FALSE(scoped());
  Play("wheel 5", 0.1);  // several frames' worth
  // The tap leaves the scope, and the rest of the wheel's movement mustn't open it again.
  Play("key right-button tap", 0.5);
  EXPECT_FALSE(scoped());
  Play("wheel -1", 2);
  const auto distance = [] {
    return Distance(CameraView::Ins().CameraPosition, CameraView::Ins().CameraTargetPosition);
  };
  const float usual = distance();
  Tank().SetDisableKickOff(true);
  Play("wheel 1", 1);
  EXPECT_FALSE(scoped()) << "the scope is damaged";
  EXPECT_NEAR(distance(), usual, 0.5f) << "the camera doesn't enter the vehicle";
  Tank().SetDisableKickOff(false);

  Play("key alt down");
  EXPECT_FALSE(input.captured);
  Play("key alt up");
  EXPECT_TRUE(input.captured);
  Play("focus off");
  EXPECT_FALSE(input.captured);
  Play("focus on");
  Play("key escape tap", 0.5);
  EXPECT_FALSE(input.captured);
  Play("key escape tap", 0.5);
  EXPECT_TRUE(input.captured);
}

// During ten shots with the trigger held, the display agrees with the gun in every frame.
TEST_F(Drive, CrosshairAndButtonShowTheReload) {
  ASSERT_TRUE(Ready());
  const auto text = [](const char* label) { return engine::Find(label)->Get<engine::Label>()->Text(); };
  const BattleSkillBase& gun = *Tank().ActivedWeapon->MainWeaponSkill();
  // The first shot falls within these 0.3 s, so the count starts at 1.
  Play("key left-button down", 0.3);
  int shots = 1;
  float cooled = gun.CD();
  for (int frame = 0; shots < 10 && frame < 3000; ++frame, cooled = gun.CD()) {
    Frame();
    // CD() climbs to 1 while the gun reloads, so a drop, such as from 1 to 0.02, means a shot.
    if (gun.CD() < cooled) {
      ++shots;
      continue;  // the gun has just fired: the next frame shows that
    }
    // Tenths are cut off: 3.27 s gives 32, while 0.05 s gives 0, for which the label is empty and
    // the icon already full.
    const int tenths = int(gun.CoolDownCDT() * 10);
    EXPECT_EQ(text("SkillCD"), tenths > 0 ? GameUtil::GetCDStr(tenths) + " s" : "");
    const float shown = engine::Find("FireButton/Icon")->Get<engine::Sprite>()->fillAmount;
    EXPECT_FLOAT_EQ(shown, tenths > 0 ? gun.CD() : 1);
  }
  EXPECT_EQ(shots, 10);
  Play("key left-button up", 6);
  EXPECT_EQ(gun.CD(), 1);  // reloaded
}

// While the turret turns after the camera, the gun's mark doesn't seem to be there already.
TEST_F(Drive, TheGunsMarkIsHiddenBehindTheCamera) {
  ASSERT_TRUE(Ready());
  const auto behind = [this] {
    return std::abs(GameUtil::DeltaAngle(Tank().GetSimFireAngle(), Tank().GetCameraFollowAngle()));
  };
  for (int i = 0; i < 100 && behind() < 150; ++i) Play("look 200 0", 0.01);
  ASSERT_GT(behind(), 140);
  int frames = 0;
  for (; frames < 600 && behind() > 1; ++frames) {
    Frame();
    const Ref<engine::Node> mark = engine::Find("CollimationFire");
    // Beyond 100 degrees there must be no mark. From 60 to 100 it may be missing, but if it is
    // shown, it is far from the middle.
    if (behind() > 100) {
      EXPECT_FALSE(mark);
    } else if (behind() > 60 && mark) {
      EXPECT_GT(Length(mark->LocalPosition()), 500) << "it comes from the side";
    }
  }
  Play("key b tap", 1);
  // A turret that jumped to the camera's heading would end the loop before it had checked much.
  EXPECT_GT(frames, 20);
  ASSERT_TRUE(engine::Find("CollimationFire"));
  EXPECT_LT(Length(engine::Find("CollimationFire")->LocalPosition()), 3);
}

TEST_F(Drive, VehiclesInSightHaveTheirNamesAboveThem) {
  ASSERT_TRUE(Ready());
  GameArenaManager& arena = *GameArenaManager::Manager();
  const Ref<VehicleBase> enemy =
      arena.CreateRemoteVehicle({.ArenaCamp = 1, .VehicleID = 20, .Name = "Player 2", .StdVehicleID = 110024});
  // Straight ahead of the tank, so the name belongs in the middle of the screen: at a width of
  // 1280, between 576 and 704.
  enemy->SetLogicPosition(Tank().GetPosition() + Vec3{0, 0, 30});
  enemy->EnemyTeamViewFlag = 1;
  Play("key b tap", 2);
  const auto bar = [] { return engine::Find("CanvasHeads/CanvasHeadUI"); };
  ASSERT_TRUE(bar());
  EXPECT_EQ(engine::FindBelow(*bar(), "Name")->Get<engine::Label>()->Text(), "Player 2");
  const auto above = engine::ToScreen(*bar());
  const auto& screen = engine::Module<engine::Screen>();
  EXPECT_NEAR(above.x, float(screen.width) / 2, float(screen.width) / 20);
  EXPECT_GT(above.y, float(screen.height) / 3);
  arena.RemoveVehicle(20);
  Play("key b tap", 0.2);
  EXPECT_FALSE(bar());
}

// It only fills up after that, and R does nothing for it.
TEST_F(Drive, AnEmptyMachineGunAsksThePlayerToLetGo) {
  ASSERT_TRUE(Ready());
  const auto told = [] { return engine::Find("SkillCDState")->Get<engine::Label>()->Text(); };
  EXPECT_TRUE(engine::Find("KeyLegend/Keys/Weapons"));
  EXPECT_FALSE(engine::Find("KeyLegend/Keys/Reload"));
  Play("key 2 tap");
  // The trigger stays down while the text is read, since letting go clears it.
  Play("key left-button down", 6);
  EXPECT_EQ(told(), "Let go to reload");
  Play("key left-button up");
  EXPECT_EQ(told(), "");
}

// The options take effect while their screen is still open over the battle.
TEST_F(Drive, TheOptionsActAtOnce) {
  ASSERT_TRUE(Ready());
  EXPECT_TRUE(engine::Find("KeyLegend/Keys/Drive"));
  const auto& render = engine::Module<engine::RenderSettings>();
  Play("key escape tap", 1);  // a tap on the options button would show those for touch controls
  EXPECT_FALSE(engine::Find("CanvasArenaUI"));
  for (const bool shadows : {true, false}) {
    // The setting is a switch that starts off: the first tap turns shadows on, the second one off.
    Tap("Setting1");
    EXPECT_EQ(render.shadows, shadows);
  }
  Tap("LResolution");
  EXPECT_FLOAT_EQ(render.scale, 0.65f);
  Tap("Item");
  EXPECT_EQ(engine.time.targetFps, 60);
  Tap("ControlsTab");
  const bool steps = GameSetting::AutoManualControlPc();
  // Taps whichever of the two choices isn't active, so the test works with either value at the
  // start.
  Tap(steps ? "Setting9" : "Setting10");
  EXPECT_NE(GameSetting::AutoManualControlPc(), steps);

  const float heading = Tank().GetCameraFollowAngle();
  // A drag by 60 pixels turns the camera during the battle; with the options open it mustn't get
  // through to it.
  for (const char* mouse : {"touch 0 down 20 400", "touch 0 move 80 400", "touch 0 up 80 400"}) Play(mouse);
  EXPECT_FLOAT_EQ(Tank().GetCameraFollowAngle(), heading);

  Play("key escape tap", 1);  // closes the options
  EXPECT_TRUE(engine::Find("CanvasArenaUI"));
}

}  // namespace
