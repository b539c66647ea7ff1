/*
 * Checks the frame of the battle display that is the same in most modes: clock, key legend, hit
 * points, covers, marks that follow a point, and the touch buttons with the screen that arranges
 * them. Input is played as key and touch events, and the kind of the last event decides which
 * layout is shown. Positions are compared on the screen, because the layouts for keys and for
 * touch have different trees. Places that the player has chosen go through GamePrefs, which
 * connects the arranging screen with the battle.
 */
#include "battle/hud/ArenaCustomFuncPosUI.h"
#include "battle/hud/parts/HpBar.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameSetting.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "io/input/BattleCover.h"
#include "io/input/CameraInput.h"
#include "io/input/Joystick.h"
#include "scene/camera/CameraView.h"
#include "tests/rig/HudRig.h"
#include "tests/rig/ScreenChecks.h"

#include <gtest/gtest.h>

using engine::Vec3;

TEST(HudFrame, CountsDownAndThenShowsTheClock) {
  HudRig hud;
  // The countdown takes 3.4 s and the battle 95 s. After 4 s, about 94 s are left, so the minutes
  // read 01; after another 70 s, about 24 s are left and they read 00.
  hud.Begin(3.4f, 95);
  EXPECT_EQ(hud.Text("GameCountDownTime"), "3");
  hud.Look("countdown");
  hud.Step(4);
  EXPECT_FALSE(hud.Shown("DownTimeBg"));
  EXPECT_EQ(hud.Text("TimeTextM"), "01");
  hud.Step(70);
  EXPECT_EQ(hud.Text("TimeTextM"), "00");
  hud.Look("frame");
  EXPECT_EQ(hud.Problems(), "");
}

// Each effect lasts until the last cover with it has gone, in any order.
TEST(HudFrame, CoversFreeTheCursorAndHideTheControls) {
  HudRig hud;
  hud.Begin();
  const auto hidden = [&] { return !hud.Shown("VehicleName"); };
  // This is a reference, so that each check below reads the present value and not the one from
  // here.
  const bool& camera = CameraInput::Ins().BlockCameraAxis;
  // A cover works for as long as it exists. The optionals let the test end each one at a chosen
  // moment, and the second one ends before the first.
  std::optional<BattleCover> first, second, third;
  first.emplace();
  // The first cover has no flags: it counts as a cover but neither hides the controls nor stops
  // the camera.
  EXPECT_TRUE(BattleCover::Any() && !hidden() && !camera);
  second.emplace(BattleCover::kStopsAndHides);
  third.emplace(BattleCover::kStopsAndHides);
  EXPECT_TRUE(hidden() && camera);
  second.reset();
  first.reset();
  EXPECT_TRUE(hidden() && camera);
  third.reset();
  EXPECT_FALSE(hidden() || camera || BattleCover::Any());
}

TEST(HudFrame, FollowersKeepToTheirPlaceOnTheScreen) {
  HudRig hud;
  // The camera stays at the origin and looks along z. A point at {0, 0, 10} is therefore in the
  // middle of the screen, which is the local position 0.
  const auto eye = engine::Node::New("Eye");
  eye->tag = "MainCamera";
  eye->Add<engine::Camera>();
  const auto node = engine::Node::New("Mark", GameArenaManager::CanvasRootGameObject());
  ScreenFollower& mark = *node->Add<ScreenFollower>();
  const auto place = [&](Vec3 point) {
    mark.point = point;
    mark.Place();
    return node->LocalPosition();
  };
  EXPECT_NEAR(Length(place({0, 0, 10})), 0, 0.01f);
  EXPECT_GT(place({2, 1, 10}).x, 0);
  place({0, 0, -10});
  // A mark without a rim is put far outside the screen when its point is behind the camera,
  // instead of appearing mirrored on it.
  EXPECT_GT(std::abs(node->LocalPosition().y), 1000);
  mark.rim = {15, 15};
  // Half the width less the rim: 667 - 15 = 652 units from the middle. With a rim, marks beyond
  // the edge stop there.
  const float edge = 1334 / 2.f - 15;
  EXPECT_NEAR(place({100, 0, 10}).x, edge, 0.5f);
  EXPECT_NEAR(place({5, 0, -10}).x, edge, 0.5f);  // behind the camera: on the side to turn to
}

TEST(HpBar, FallsAtOnceAndCountsAfterwards) {
  WidgetRig rig;
  const auto root = rig.Make("HpBar");
  HpBar bar(root);
  bar.Show(1000, 1000, 0.03f);
  EXPECT_EQ(rig.Text("VehicleHp"), "1000");
  bar.Show(400, 1000, 0.1f);
  // The bar drops to 400 of 1000 at once, but the number follows slowly: after 0.1 s it has gone
  // down by 150, a quarter of the 600 that were lost.
  EXPECT_FLOAT_EQ(bar.Share(), 0.4f);
  EXPECT_EQ(rig.Text("VehicleHp"), "850");
  for (int i = 0; i < 30; ++i) bar.Show(400, 1000, 0.1f);
  EXPECT_EQ(rig.Text("VehicleHp"), "400");
  // Without the jump, the number would count down from 400 again. The maximum of 0 in the next
  // call must be accepted too, though no share can be computed from it.
  bar.Jump();
  bar.Show(0, 0, 0.03f);  // a row without hit points
  EXPECT_EQ(rig.Text("VehicleHp"), "0");
}

TEST(HudFrame, TouchControlsHaveButtonsToDriveAndScope) {
  HudRig hud;
  EXPECT_FALSE(hud.Shown("PadUp") || hud.Shown("KickoffButton"));
  // One tap is enough to change from keys to touch controls. The buttons for fingers belong to a
  // layout of their own, so they can't be found before.
  for (const char* touch : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(touch);
  UISubsystem::ClearAllUI();
  hud.Look("fingers");
  EXPECT_TRUE(hud.Shown("PadUp") && hud.Shown("KickoffButton"));
  EXPECT_FALSE(hud.Shown("KeyLegend/Drive"));
}

TEST(HudFrame, AVehicleThatIsHeldUpBringsBackTheKeysThatFreeIt) {
  HudRig hud;
  hud.Begin();
  // One tap keeps the vehicle driving forward. It makes no headway here, and between 2 and 4 s
  // later that counts as being held up.
  hud.Play("key w tap");
  hud.Step(2);
  EXPECT_TRUE(hud.Shown("KeyLegend/Aim"));
  hud.Step(2);
  EXPECT_TRUE(hud.Shown("KeyLegend/Drive") && hud.Shown("KeyLegend/Free") && !hud.Shown("KeyLegend/Aim"));
  hud.Vehicle(1).TrackBreak = true;  // no key helps
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("KeyLegend/Aim"));
  hud.Vehicle(1).TrackBreak = false;
  // Once the track is whole, the vehicle must be held up for a while again before the keys return.
  // Tapping s then ends the attempt to drive, and with it the hint.
  hud.Step(3.2);
  EXPECT_FALSE(hud.Shown("KeyLegend/Aim"));
  hud.Play("key s tap");
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("KeyLegend/Aim"));
}

TEST(HudFrame, TheKeysForAnAimedAbilityReplaceTheListOfKeys) {
  HudRig hud;
  hud.Begin();
  constexpr std::uint32_t kBombers = 7011;
  CreateCommonEffectSkill(
      hud.Vehicle(1),
      {.instID = 101, .stdID = kBombers, .level = 1, .escapeTime = 60000, .coolDownTime = 60000, .type = 1});
  hud.Step(0.2);
  EXPECT_TRUE(hud.Shown("KeyLegend/Aim") && !hud.Shown("AimTip"));
  hud.Play("key f tap");
  EXPECT_TRUE(hud.Shown("AimTip") && !hud.Shown("KeyLegend/Aim"));
  // This camera shows the vehicle's picture, but the keys for aiming go first. The picture appears
  // only after x has put the ability away, though the camera was on all the time.
  CameraView::Ins().bKickoffCamera = true;
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("AimTip") && !hud.Shown("RaziView")) << "the vehicle's picture would cover them";
  hud.Play("key x tap");
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("RaziView") && !hud.Shown("AimTip"));
}

// On narrow screens, there is little room between the controls for driving and the weapons.
TEST(HudFrame, LongHintsForFingersThatAimTakeTwoLines) {
  HudRig hud;
  hud.Speak(SystemLanguage::Russian);
  hud.Begin();
  constexpr std::uint32_t kClusterBomb = 7010;
  CreateCommonEffectSkill(hud.Vehicle(1), {.instID = 101, .stdID = kClusterBomb, .level = 1, .type = 1});
  const auto tap = [&hud](engine::Vec2 at) {
    for (const char* how : {"down", "up"}) hud.Play(Format("touch 1 {0} {1} {2}", how, at.x, at.y), 0.2);
  };
  // The first tap only changes the controls; SkillButton3 is looked up after it, so its place is
  // that of the touch layout.
  tap({5, 5});  // brings the controls for fingers
  tap(engine::ToScreen(*hud.Find("SkillButton3")));
  const engine::TextLines printed = ScreenChecks::LinesOf(*hud.Find("AimText")->Get<engine::Label>());
  EXPECT_EQ(printed.lines.size(), 2u);
  EXPECT_EQ(printed.letters, 18) << "smaller ones are hard to read";
}

// Behind a result, and before it appears.
TEST(HudFrame, KeysDoNothingAfterTheEnd) {
  HudRig hud;
  hud.Begin();
  const bool near = GameSetting::IsBattleCameraNear();
  hud.Play("key c tap");
  // Each tap on c flips the setting. After the end, another flip would bring back the first value,
  // so a setting that still differs from it proves that the key was ignored.
  EXPECT_NE(GameSetting::IsBattleCameraNear(), near);
  hud.arena.OnArenaGameEnd();
  hud.Play("key c tap");
  EXPECT_NE(GameSetting::IsBattleCameraNear(), near);
  hud.Play("key a down");
  EXPECT_EQ(Joystick::GetPosition(), engine::Vec2());
}

// The buttons and the vehicle's panel are above its kill feed.
TEST(HudFrame, ATestDriveByTouchHasRoomForItsKills) {
  HudRig hud(EBattleMode::EBattleModeTestDrive);
  for (const char* touch : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(touch);
  const auto kill = [&] {
    hud.Begin();
    for (const int target : {7, 8, 9, 10}) BattleEvents::Ins().died({&hud.Vehicle(target), &hud.Vehicle(1)});
    hud.Step(0.5);
  };
  hud.Look("testdrive", kill);
  kill();
  // Adds half the widget's height, upwards or downwards, to its centre. Screen y grows upwards, so
  // the check below wants the top of the first kill under the bottom of the panel.
  const auto edge = [&](const char* object, float side) {  // 1: upper; -1: lower
    const Ref<engine::Node> node = hud.Find(object);
    return engine::ToScreen(*node, {0, side * node->Get<engine::Widget>()->size.y / 2}).y;
  };
  EXPECT_LT(edge("HitItem1", 1), edge("SBOffset", -1));
}

// At any time, and back to keys.
TEST(HudFrame, SwitchingToTouchShowsItsButtonsAtOnce) {
  HudRig hud;
  hud.Begin();
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  const auto at = [&](const char* object) { return engine::ToScreen(*hud.Find(object)); };
  // The panel's place with keys is kept to show two things: the touch layout moves it, and going
  // back to keys restores exactly this place.
  const engine::Vec2 state = at("VehicleName");
  EXPECT_TRUE(hud.Shown("MarkSmall") && hud.Shown("KeyLegend/Drive") && !hud.Shown("PadUp"));
  for (const char* touch : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(touch);
  EXPECT_TRUE(hud.Shown("PadUp") && hud.Shown("KickoffButton") && hud.Shown("ChatButton"));
  EXPECT_FALSE(hud.Shown("MarkSmall") || hud.Shown("KeyLegend/Drive"));
  EXPECT_NE(at("VehicleName"), state);
  hud.Play("key w tap");
  EXPECT_TRUE(hud.Shown("MarkSmall") && !hud.Shown("PadUp"));
  EXPECT_EQ(at("VehicleName"), state);
  EXPECT_EQ(hud.Problems(), "");
}

// The player drags a button and enlarges it. From then on, battles show it there.
TEST(HudFrame, ThePlayerCanArrangeTheButtons) {
  HudRig hud;
  const auto touch = [&] {  // since the rig's clicks are those of a mouse
    for (const char* event : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(event);
  };
  touch();
  UISubsystem::ClearAllUI();
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  const auto at = [&](const char* button) { return engine::ToScreen(*hud.Find(button)); };
  const engine::Vec2 before = at("KickoffButton");
  UISubsystem::PushUIPlugin<ArenaCustomFuncPosUI>();
  hud.Step(0.3);
  EXPECT_EQ(at("KickoffButton"), before) << "the same place as in the battle";
  hud.Drag("KickoffButton", {-300, 150});
  hud.Drag("BtnScaleScrollbar", {100, 0});
  EXPECT_NE(hud.Text("BtnScaleRatio"), "100%");
  hud.Click("SaveButton");
  hud.Click("OKButton");
  hud.Click("CloseButton");
  hud.Step(0.5);
  // The clicks on the buttons above were those of a mouse and have brought back the other
  // controls. Another tap is needed before the places can be compared with those from before.
  touch();
  EXPECT_NEAR(at("KickoffButton").x, before.x - 300, 12);
  EXPECT_NEAR(at("KickoffButton").y, before.y + 150, 12);
  EXPECT_GT(hud.Find("KickoffButton")->LocalScale().x, 1.05f);
  UISubsystem::PushUIPlugin<ArenaCustomFuncPosUI>();
  hud.Step(0.3);
  // Resetting must remove the stored entry and not only store the old place: as long as there is
  // one, the button counts as arranged by the player.
  hud.Click("RestButton");
  hud.Click("OKButton");
  EXPECT_NEAR(at("KickoffButton").x, before.x, 1);
  EXPECT_FALSE(GamePrefs::HasPrefsType("C_KickOff")) << "its side can be chosen again";
  UISubsystem::ClearAllUI();
  hud.Pictures("arrange", [&] {
    touch();
    UISubsystem::PushUIPlugin<ArenaCustomFuncPosUI>();
    hud.Step(0.3);
  });
  EXPECT_EQ(hud.Problems(), "");
}

// The bar with "Save" and "Close" takes all touches, so no button may stay below it, also none that was saved there.
TEST(HudFrame, ButtonsCantBeLostBelowTheToolsThatArrangeThem) {
  HudRig hud;
  for (const char* event : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(event);
  // The first two numbers are shares of the screen's width and height. On a screen 750 high, 0.9
  // puts the button at 675, up where the tools are.
  GamePrefs::SetStringValue("C_KickOff", "0.5-0.9-1");
  UISubsystem::PushUIPlugin<ArenaCustomFuncPosUI>();
  hud.Step(0.3);
  // Compares the button's centre with the lower edge of the bar of tools, with one pixel to spare.
  // Area gives the edge relative to the bar's own node, so ToScreen has to convert it.
  const auto below = [&](const char* button) {
    const Ref<engine::Node> tools = hud.Find("Tools");
    return engine::ToScreen(*hud.Find(button)).y <=
           engine::ToScreen(*tools, {0, tools->Get<engine::Widget>()->Area().y}).y + 1;
  };
  EXPECT_TRUE(below("KickoffButton"));
  // The distance to drag is the difference between both places on the screen, so the finger lets
  // go of the button exactly on "Save".
  hud.Drag("FireButton", engine::ToScreen(*hud.Find("SaveButton")) - engine::ToScreen(*hud.Find("FireButton")));
  EXPECT_TRUE(below("FireButton"));
}

// Also if the window has changed since the last time.
TEST(HudFrame, ArrangingBeginsWhereTheButtonsAre) {
  HudRig hud;
  const auto touch = [&] {
    for (const char* event : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(event);
  };
  // Returns where the arranging screen puts its copy of the button. The place must be read before
  // the screen is closed, and the last tap brings back the touch layout with the real button,
  // since the click on "Close" was a mouse's.
  const auto arrange = [&] {
    touch();
    UISubsystem::PushUIPlugin<ArenaCustomFuncPosUI>();
    hud.Step(0.3);
    const engine::Vec2 copy = engine::ToScreen(*hud.Find("FireButton"));
    hud.Click("CloseButton");
    hud.Step(0.5);
    touch();
    return copy;
  };
  // This first run at the full width matters: the second one must not reuse places that were
  // worked out for the old window.
  arrange();
  engine::Module<engine::Screen>() = {1000, 750};
  hud.Step(0.3);
  const engine::Vec2 copy = arrange();
  const Ref<engine::Node> button =
      engine::FindBelow(*GameArenaManager::CanvasRootGameObject(), "FireButton");  // hidden: there is no weapon
  EXPECT_NEAR(copy.x, engine::ToScreen(*button).x, 1);
}

// In the running battle, and after the window has changed.
TEST(HudFrame, MovedButtonsStayWhereThePlayerWantsThem) {
  HudRig hud;
  for (const char* touch : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(touch);
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  constexpr std::pair<const char*, const char*> kButtons[] = {
      {"KickoffButton", "C_KickOff"}, {"FireButton", "C_Fire"}, {"NightVisionButton", "C_NightfVision"}};
  for (const auto& [button, type] : kButtons) GamePrefs::SetStringValue(type, "0.5-0.4-1");
  {
    // A cover that appears and goes, like the one of a screen on which buttons are arranged. The
    // places are stored before it ends, and the running battle must show them afterwards without
    // being rebuilt.
    const BattleCover arranging(BattleCover::kStopsAndHides);
  }
  const auto expectMoved = [&](float width) {
    hud.Step(0.3);
    for (const auto& [button, type] : kButtons) {
      const Ref<engine::Node> node =
          engine::FindBelow(*GameArenaManager::CanvasRootGameObject(), button);  // may be hidden
      const engine::Vec2 at = engine::ToScreen(*node);
      // Only shares are stored, so the buttons move with the window: 0.5 is 667 at a width of 1334
      // and 500 at 1000. The height stays 750, so 0.4 remains 300.
      EXPECT_NEAR(at.x, width * 0.5f, 1) << button;
      EXPECT_NEAR(at.y, 300, 1) << button;
    }
  };
  expectMoved(1334);
  engine::Module<engine::Screen>() = {1000, 750};
  expectMoved(1000);
}

// The touch layouts must have all objects of the others.
TEST(HudFrame, TouchLayoutsHaveAllObjects) {
  WidgetRig rig;
  auto& layouts = engine::Module<engine::Layouts>();
  int checked = 0;
  for (const std::string& touch : layouts.Names()) {
    if (!touch.ends_with("Touch")) continue;
    // Taking away the five letters of "Touch" gives the name of the layout for keys and mouse.
    const Ref<engine::Node> fingers = rig.Make(touch), mouse = rig.Make(touch.substr(0, touch.size() - 5));
    ASSERT_TRUE(mouse) << touch;
    // Goes through the whole tree of the mouse layout. Each object is searched by name at any
    // depth of the touch layout, so that one may nest its objects differently but must not drop
    // any.
    const std::function<void(const engine::Node&)> check = [&](const engine::Node& node) {
      for (const auto& child : node.Children()) {
        EXPECT_TRUE(engine::FindBelow(*fingers, child->name)) << touch << " lacks " << child->name;
        check(*child);
      }
    };
    check(*mouse);
    ++checked;
  }
  // Without this, the test would also pass if no name ended with "Touch".
  EXPECT_GT(checked, 0);
}

TEST(HudFrame, KeysDriveAlsoIfTheFingersHaveAJoystick) {
  HudRig hud;
  hud.Begin();
  // With this setting off, the fingers get the layout CanvasJoystick1 instead of CanvasJoystick.
  GameSetting::AutoManualControl.Set(false);
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  hud.Play("key w tap");
  EXPECT_EQ(Joystick::GetPosition(), engine::Vec2(0, 1));
  for (const char* touch : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud.Play(touch);
  EXPECT_TRUE(hud.Shown("CanvasJoystick1") && !hud.Shown("CanvasJoystick"));
  // Changing the controls stops the vehicle: the direction that the key has set must not outlive
  // the change.
  EXPECT_EQ(Joystick::GetPosition(), engine::Vec2());
  for (const char* key : {"key w tap", "key w tap"}) hud.Play(key);  // the first one changes the controls
  EXPECT_EQ(Joystick::GetPosition(), engine::Vec2(0, 1));
}
