#include "battle/vehicle/VehicleMotion.h"

#include "core/util/Geometry.h"
#include "tests/battle/Driving.h"

using engine::Vec2;

namespace {

// The player's keys, each frame of 10 ms.
struct Keys : Driving {
  static constexpr double kFrame = 0.01;  // s
  Ref<VehicleBase> own;
  void Start(int row) {
    Ground([](float, float) { return 10.f; });
    own = Vehicle(1, {0, 10, 0}, 0, row);
    LockStepSettings::Ins().runtime = [](int, int) { return 45; };  // game frames as long as in battles online
    Begin();
  }
  void Hold(Vec2 stick, EShiftDirection aside, double seconds) {
    for (double t = 0; t < seconds - kFrame / 2; t += kFrame) {
      own->mMoveSpeedFlag = stick.y == 0 ? EMoveSpeedFlag::MoveSpeed_0_0 : EMoveSpeedFlag::MoveSpeed_1_0;
      own->UpdateVehicleMovement(float(kFrame), stick, aside);
      Step(kFrame);
    }
  }
};

}  // namespace

// The key is released before its order has taken effect.
TEST_F(Keys, AShortTapDoesntTurnTheVehicleForever) {
  Start(kKestrel);
  for (const float forward : {0.f, 1.f})
    for (const float side : {-1.f, 1.f, -1.f, 1.f}) {
      SCOPED_TRACE(testing::Message() << "forward " << forward << ", to the side " << side);
      Hold({0, forward}, ShiftDir_None, 0.52);
      Hold({side, forward}, ShiftDir_None, 0.01);
      Hold({0, forward}, ShiftDir_None, 1);
      const float heading = Heading(own);
      Hold({0, forward}, ShiftDir_None, 0.5);
      EXPECT_NEAR(GameUtil::DeltaAngle(heading, Heading(own)), 0, 0.1f);
    }
}

TEST_F(Keys, AShortTapDoesntMoveAHelicopterAsideForever) {
  constexpr int kMidge = 110037;
  constexpr Vec2 kAhead{0, 1};
  Start(kMidge);
  for (const EShiftDirection aside : {ShiftDir_Left, ShiftDir_Right, ShiftDir_Left, ShiftDir_Right}) {
    Hold(kAhead, ShiftDir_None, 0.12);
    Hold(kAhead, aside, 0.01);
    Hold(kAhead, ShiftDir_None, 1);
    const float x = Place(own).x;
    Hold(kAhead, ShiftDir_None, 0.3);
    EXPECT_NEAR(Place(own).x, x, 0.05f);
  }
}
