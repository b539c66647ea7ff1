/*
 * Feeds a vehicle with the player's stick frame by frame and checks that movement follows what is
 * held now, not a tap that was over before a game frame could carry it. The fixture's Hold sends
 * the stick and then steps the game, so taps and long holds follow one another without a gap. Game
 * frames are set to 45 ms before the battle begins, longer than a tap of 30 ms.
 */
#include "battle/vehicle/VehicleMotion.h"

#include "core/util/Geometry.h"
#include "tests/battle/Driving.h"

using engine::Vec2;

namespace {

// The player's keys, each frame of 10 ms.
struct Keys : Driving {
  static constexpr double kFrame = 0.01;  // s
  static constexpr double kTap = 0.03;    // s; a game frame takes longer, so no order takes effect during a tap
  Ref<VehicleBase> own;
  void Start(int row) {
    Ground([](float, float) { return 10.f; });
    own = Vehicle(1, {0, 10, 0}, 0, row);
    LockStepSettings::Ins().runtime = [](int, int) { return 45; };  // game frames as long as in battles online
    Begin();
  }
  void Hold(Vec2 stick, double seconds, EShiftDirection aside = ShiftDir_None) {
    // Half a frame is taken off against rounding: a tap of 0.03 s gives exactly three frames, at
    // 0, 0.01 and 0.02.
    for (double t = 0; t < seconds - kFrame / 2; t += kFrame) {
      own->mMoveSpeedFlag = stick.y == 0 ? EMoveSpeedFlag::MoveSpeed_0_0 : EMoveSpeedFlag::MoveSpeed_1_0;
      own->UpdateVehicleMovement(float(kFrame), stick, aside);
      Step(kFrame);
    }
  }
};

TEST_F(Keys, AfterShortTapsTheVehicleDoesWhatIsHeldNow) {
  Start(kKestrel);
  const auto sign = [](float value, float least) { return value > least ? 1.f : value < -least ? -1.f : 0.f; };
  for (int i = 0; i < 81; ++i) {
    // Reads i as four digits to base 3, each shifted to -1, 0 or 1, so 81 rounds cover all pairs
    // of tap and hold. For i = 5 the tap is (-1, -1) and the hold is (0, 1).
    const Vec2 tapped{float(i / 27 - 1), float(i / 9 % 3 - 1)}, held{float(i / 3 % 3 - 1), float(i % 3 - 1)};
    own->SetLogicPosition({0, 10, 0});
    Hold(tapped, kTap);
    // Long enough for the tap to wear off. The measurement is the 0.2 s after it.
    Hold(held, 1.5);
    const engine::Vec3 from = Place(own);
    const float heading = Heading(own);
    Hold(held, 0.2);
    // Measured along the vehicle's own heading, since that isn't reset between rounds and differs
    // from one to the next.
    const float ahead = Dot(Place(own) - from, GameUtil::GetAngleVector(heading)),
                turned = GameUtil::DeltaAngle(heading, Heading(own));
    EXPECT_EQ(sign(ahead, 0.2f), held.y) << i;
    EXPECT_EQ(sign(turned, 0.5f), held.y < 0 ? -held.x : held.x) << i;  // in reverse, it turns the other way
  }
}

TEST_F(Keys, AShortTapDoesntMoveAHelicopterAsideForever) {
  constexpr int kMidge = 110037;
  constexpr Vec2 kAhead{0, 1};
  Start(kMidge);
  for (const EShiftDirection aside : {ShiftDir_Left, ShiftDir_Right, ShiftDir_Left, ShiftDir_Right}) {
    Hold(kAhead, 0.12);
    Hold(kAhead, kTap, aside);
    Hold(kAhead, 1);
    const float x = Place(own).x;
    Hold(kAhead, 0.3);
    // The sideways movement must have died out after a second: in the next 0.3 s less than 5 cm is
    // allowed.
    EXPECT_NEAR(Place(own).x, x, 0.05f);
  }
}

}  // namespace
