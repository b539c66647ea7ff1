/*
 * Checks the on-screen driving buttons together with the keys and fingers that work them. Input
 * goes in through After, Touch or Tap, and the result is read from the joystick's position, the
 * lit buttons and the vehicle's state. The throttle is a lever that keeps its step after the key
 * is released, while the turn buttons count as long as they are held. The tests also follow both
 * through a countdown, a respawn, a loss of control and a hidden joystick, where held keys and
 * earlier taps are treated differently.
 */
#include "battle/driving/ButtonJoystickUI.h"

#include "core/setting/GameSetting.h"
#include "engine/input.h"
#include "tables/rows_vehicle.h"
#include "tests/battle/driving/TestDriver.h"
#include "tests/rig/TestTables.h"

namespace {

using engine::Vec2;

struct Buttons : TestDriver<ButtonJoystickUI> {
  Buttons() : TestDriver("CanvasJoystick") {}
  // The lit buttons; lower-case letters if they are broken.
  std::string Lights() const {
    // The letters follow the order of this list and not the order of pressing: half speed and a
    // left turn read "HL".
    std::string lights;
    for (const auto& [button, letter] : {std::pair{&control->JoystickUp, 'F'},
                                         {&control->JoystickHalfUp, 'H'},
                                         {&control->JoystickStop, 'S'},
                                         {&control->JoystickDown, 'B'},
                                         {&control->JoystickLeft, 'L'},
                                         {&control->JoystickRight, 'R'}})
      if (button->IsActived()) lights += char(button->IsBroken() ? std::tolower(letter) : letter);
    return lights;
  }
  // Finger 1 has to own the joystick while it is down, and -1 means that no finger does. The swipe
  // is the offset at which the finger is lifted.
  std::string Tap(const char* name, Vec2 swipe = {}) {
    Touch("down", name);
    EXPECT_EQ(Joystick::GetTouchID(), 1);
    Touch("up", name, swipe);
    EXPECT_EQ(Joystick::GetTouchID(), -1);
    return Lights();
  }
};

TEST_F(Buttons, HelicoptersCanSlideAlsoIfTheyComeLater) {
  const auto slides = [this] { return GameActor::GetGameObject(root, "ShiftButton")->Active(); };
  constexpr int kTank = 12001, kHelicopter = 110037;
  EXPECT_FALSE(slides());
  // The helicopter comes first, so the button has to appear and then vanish again for the tank.
  for (const int row : {kHelicopter, kTank}) {
    arena->RemoveVehicle(1);
    arena->CreateRemoteVehicle(
        {.VType = EVehicleType::Vehicle_Razi, .VehicleID = 1, .StdVehicleID = row, .LocalPlayer = true});
    Frame();
    EXPECT_EQ(slides(), row == kHelicopter);
    if (row != kHelicopter) continue;
    const auto after = [this](const char* key) {
      After(key);
      for (int i = 0; i < 20; ++i) Frame();  // until the order takes effect
      return std::pair(vehicle().IsShiftLeft(), vehicle().IsShiftRight());
    };
    EXPECT_EQ(after("key q down"), std::pair(true, false));
    EXPECT_EQ(after("key q up"), std::pair(false, false));
    EXPECT_EQ(after("key e down"), std::pair(false, true));
    EXPECT_EQ(after("key e up"), std::pair(false, false));
  }
}

TEST_F(Buttons, ThrottleStaysWhereKeysLeaveIt) {
  EXPECT_EQ(Lights(), "S");
  EXPECT_EQ(After("key w tap"), Vec2(0, 1));
  // The position is (0, 1) at half and at full speed; HalfSpeed tells them apart.
  EXPECT_TRUE(vehicle().HalfSpeed);
  EXPECT_EQ(Lights(), "H");
  EXPECT_EQ(After("key w tap"), Vec2(0, 1));
  EXPECT_FALSE(vehicle().HalfSpeed);
  After("key w tap");
  EXPECT_EQ(Lights(), "F");
  // Four taps lead down from full speed through half and stop to reverse; the fourth changes
  // nothing, as reverse is the lowest step.
  for (const char* lights : {"H", "S", "B", "B"}) {
    After("key s tap");
    EXPECT_EQ(Lights(), lights);
  }
  EXPECT_EQ(Joystick::GetPosition(), Vec2(0, -1));
  EXPECT_EQ(Joystick::GetMoveSpeedFlag(), 5);
}

TEST_F(Buttons, ThrottleCanDoWithoutHalfSpeed) {
  GameSetting::AutoManualControlPc.Set(false);
  // The changed setting takes effect through this call.
  control->UpdateSwitchPCControlMode();
  After("key w tap");
  EXPECT_EQ(Lights(), "F");
  After("key s tap");
  EXPECT_EQ(Lights(), "S");
}

TEST_F(Buttons, AHeldKeyRaisesTheThrottleAlsoFromBeforeTheBattle) {
  const auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) Frame();
    return Lights();
  };
  After("key w down");
  // A held key climbs one step at a time: half speed after 10 frames, full after 20. Releasing it
  // leaves the lever where it is.
  EXPECT_EQ(run(10), "H");
  EXPECT_EQ(run(10), "F");
  After("key w up");
  EXPECT_EQ(run(20), "F");

  control->OnJoystickStop();
  // The countdown of 1 outlasts the first 20 frames but not 40, and the key pressed during it has
  // to count afterwards.
  arena->OnArenaGameStart(1, 1000, -1);
  After("key w down");
  EXPECT_EQ(run(20), "S");
  EXPECT_EQ(run(20), "H");
}

TEST_F(Buttons, AHeldKeyDrivesARespawnedVehicleAtOnceAfterTheChat) {
  auto& typing = engine::Module<engine::Input>().typing;
  After("key w down");
  // An open text field blocks the keys. The lever is stopped meanwhile, and the key held all along
  // has to raise it in the first frame after the field closes.
  typing = engine::Rect{};
  Frame();
  control->OnJoystickStop();  // destroyed
  typing.reset();
  Frame();
  EXPECT_EQ(Lights(), "H");
}

TEST_F(Buttons, ThrottleMovesTowardsATapAndAlongASwipe) {
  // From stop, a tap on full speed moves the lever one step, to half; the next such tap reaches
  // full.
  EXPECT_EQ(Tap("PadUp"), "H");
  EXPECT_EQ(Tap("PadHUp"), "H");
  EXPECT_EQ(Tap("PadUp"), "F");
  EXPECT_EQ(Tap("PadDown"), "H");
  // The direction of the swipe decides and not the button: 60 downwards lowers half speed to stop,
  // and 60 upwards from the stop button raises it again.
  EXPECT_EQ(Tap("PadHUp", {0, -60}), "S");
  EXPECT_EQ(Tap("PadStop", {30, 60}), "H");
}

TEST_F(Buttons, TurnWhileTheyAreHeld) {
  EXPECT_EQ(After("key a down"), Vec2(-1, 0));
  EXPECT_EQ(Joystick::GetCachedRotateOp(), 1);
  EXPECT_EQ(Touch("down", "PadRight"), Vec2(1, 0));  // the last one counts
  EXPECT_EQ(After("key a up"), Vec2(1, 0));
  const Vec2 both = After("key w tap");
  // At half speed the throttle weighs half as much as the turn, so the direction has the
  // proportions of (2, 1).
  EXPECT_FLOAT_EQ(both.x, 2 * both.y);  // half speed
  EXPECT_EQ(Touch("up", "PadRight"), Vec2(0, 1));

  vehicle().Confusion = true;
  After("key s tap");
  // Confusion reverses the direction, but the button that lights up is still the one that was
  // pressed.
  EXPECT_EQ(After("key d down"), Vec2(-1, 0));
  EXPECT_EQ(Lights(), "SR");
}

TEST_F(Buttons, FollowAFingerThatSlidesFromOneArrowToTheOther) {
  EXPECT_EQ(Touch("down", "PadLeft"), Vec2(-1, 0));
  EXPECT_EQ(Touch("move", "PadRight"), Vec2(1, 0));
  EXPECT_EQ(Touch("move", "PadLeft"), Vec2(-1, 0));
  EXPECT_EQ(Touch("move", "PadLeft", {0, 300}), Vec2(-1, 0)) << "beside the arrows the last one counts";
  Touch("move", "PadRight");
  EXPECT_EQ(Touch("up", "PadRight"), Vec2());
}

TEST_F(Buttons, DontTurnTheView) {
  GameSetting::AimedHelper.Set(false);  // with it, no finger on a button does
  const auto view = [this](float to) {
    Touch("move", "PadLeft", {to, 0});
    return vehicle().GetCachedCamAixsDelta().x;
  };
  Touch("down", "PadLeft");
  EXPECT_EQ(view(-20), 0);
  // The second finger needs the button's place on the screen, as it is sent as a raw touch and not
  // by the pad's name.
  const Vec2 up = engine::ToScreen(*control->JoystickUp.UIObject);
  for (const char* how : {"down", "up"}) {  // another finger sets the throttle
    After(Format("touch 2 {0} {1} {2}", how, up.x, up.y));
    EXPECT_EQ(view(20), 0) << how;
    EXPECT_EQ(view(-20), 0) << how;
  }
  // The second finger's tap has raised the lever one step, and the first finger still holds the
  // left arrow.
  EXPECT_EQ(Lights(), "HL");
}

TEST_F(Buttons, TurnBackToTheKeyThatIsStillHeld) {
  After("key a down");
  EXPECT_EQ(After("key d down"), Vec2(1, 0));
  EXPECT_EQ(After("key d up"), Vec2(-1, 0));
  EXPECT_EQ(After("key a up"), Vec2());
}

TEST_F(Buttons, HeldDuringTheCountdownTurnFromItsEndOn) {
  arena->OnArenaGameStart(1, 1000, -1);
  // The direction stays zero during the countdown; afterwards the key has to turn the vehicle
  // without being pressed again.
  EXPECT_EQ(After("key a down"), Vec2());
  for (int i = 0; i < 40; ++i) Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2(-1, 0));
  EXPECT_EQ(After("key a up"), Vec2());
}

TEST_F(Buttons, OnWheelsTurnOnlyWhileDriving) {
  vehicle().HasRotateDirWheel = true;
  EXPECT_EQ(After("key a down"), Vec2());
  // The wish to turn is recorded although the direction stays zero, so that it can take effect
  // once the throttle is raised.
  EXPECT_EQ(Joystick::GetCachedRotateOp(), 1);
  EXPECT_LT(After("key w tap").x, 0);  // with the key that is still held
  After("key a up");
  EXPECT_LT(After("key a down").x, 0);
}

TEST_F(Buttons, TurnOnTheSpotAlsoWithTheTablesOfOlderServers) {
  // This table gives the vehicle just an id and a type and says nothing of wheels. The vehicle is
  // created anew below, so that it is built from this row.
  const TestTables tables({{&StdVehicle::kClass, "id type\n12001 1\n"}});
  arena->RemoveVehicle(1);
  Vehicle(1, true);
  EXPECT_EQ(After("key a down"), Vec2(-1, 0));
}

TEST_F(Buttons, WaitWhileTheVehicleIsOutOfControl) {
  After("key w tap");
  vehicle().VehicleLostControl = true;
  EXPECT_EQ(After("key a down"), Vec2(0, 1));
  After("key w tap");
  // The lever stays at half speed although w was tapped, and both arrows show as broken although
  // only the left key is held.
  EXPECT_EQ(Lights(), "hlr");
  vehicle().VehicleLostControl = false;
  Frame();
  // The held key takes effect again, but the tap made in the meantime is not made up for.
  EXPECT_EQ(Lights(), "HL");
}

TEST_F(Buttons, AreReleasedWhenTheFocusIsLostOrTheVehicleCannotMove) {
  After("key w tap");
  Touch("down", "PadLeft");
  engine::PlayInput("focus off");
  control->OnApplicationFocus(false);
  Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2());
  EXPECT_EQ(Lights(), "S");

  After("key w tap");
  vehicle().SetCanMove(false);
  Frame();
  // The lever must not return to its old step when the vehicle can move again; compare the next
  // test, where a key that is still held does count.
  vehicle().SetCanMove(true);
  Frame();
  EXPECT_EQ(Lights(), "S");
}

TEST_F(Buttons, TurnARespawnedVehicleByTheKeyThatIsStillHeld) {
  EXPECT_EQ(After("key a down"), Vec2(-1, 0));
  vehicle().SetCanMove(false);
  Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2());
  vehicle().SetCanMove(true);
  Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2(-1, 0));
  EXPECT_EQ(After("key a up"), Vec2());
}

TEST_F(Buttons, AreAtStopWhenShownAgain) {
  control->ActiveJoystick(false);
  // A key that is pressed and released while the joystick is hidden leaves nothing behind.
  After("key w tap");
  control->ActiveJoystick(true);
  Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2());
}

TEST_F(Buttons, ObeyTheKeysThatBringThemBack) {
  control->ActiveJoystick(false);
  After("key a down");
  After("key w down");
  // Both keys are still down when the joystick returns, so one frame has to bring half speed and
  // the turn.
  control->ActiveJoystick(true);
  Frame();
  EXPECT_EQ(Lights(), "HL");
}

}  // namespace
