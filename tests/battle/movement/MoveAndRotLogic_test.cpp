/*
 * Drives vehicles by player orders over ground that each test makes up as a height function, and
 * compares where they end up, which way they point and how fast they go. Ground and vehicles come
 * first, then Begin, and from then on orders take turns with stretches of simulated time. Blocks,
 * a cliff and a second vehicle add collisions, a fall and pushes. The last test records the state
 * in each game frame and demands equal values at other frame rates.
 */
#include "battle/movement/MoveAndRotLogic.h"

#include "battle/movement/BePushedLogic.h"
#include "core/util/Geometry.h"
#include "tests/battle/Driving.h"

#include <cmath>
#include <ostream>

using engine::Vec3;
using enum ControlEvent;

TEST_F(Driving, OrdersMoveAndTurnAVehicle) {
  Ground([](float, float) { return 10.f; });
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  // Orders, how many seconds they last, and where the tank is afterwards.
  struct Leg {
    std::vector<ControlEvent> orders;
    double seconds;
    Vec3 place;
    float heading, speed;
  };
  // The legs form one drive: each starts with the place, heading and speed that the one before
  // left, so a changed leg shifts the expectations of those after it. The fourth, for example,
  // ends at rest at (-22.8, 68.2), and the fifth reverses from there.
  const Leg legs[] = {
      {{ForwardBegin}, 4, {0, 0, 41}, 0, 15},
      {{LeftBegin}, 1, {-3.7f, 0, 53.5f}, 315, 12},  // turning brakes
      {{LeftEnd}, 1, {-14.3f, 0, 61.7f}, 307, 15},
      {{ForwardEnd}, 3, {-22.8f, 0, 68.2f}, 307, 0},
      {{BackwardBegin}, 2, {-15.2f, 0, 62.4f}, 307, 7},
      {{RightBegin}, 1, {-8.5f, 0, 60.2f}, 260, 7},  // in reverse, the same order turns the other way
      {{RightEnd, BackwardEnd}, 3, {-6.2f, 0, 60.9f}, 251, 0},
      {{RightBegin}, 2, {-6.2f, 0, 60.9f}, 357, 0},  // on the spot
  };
  for (const Leg& leg : legs) {
    for (const ControlEvent order : leg.orders) Order(tank, order);
    Run(leg.seconds);
    SCOPED_TRACE(int(leg.orders.front()));
    EXPECT_LT(GameUtil::DistanceWithoutY(Place(tank), leg.place), 1);
    EXPECT_LT(std::abs(GameUtil::DeltaAngle(Heading(tank), leg.heading)), 3);
    EXPECT_NEAR(tank->GetCurSpeed(), leg.speed, 0.5f);
  }
}

TEST_F(Driving, AHelicopterSlidesOnWhileItTurns) {
  constexpr int kHelicopter = 110037;
  Ground([](float, float) { return 10.f; });
  const auto helicopter = Vehicle(1, {0, 10, 0}, 0, kHelicopter);
  Begin();
  Order(helicopter, ShiftRightBegin);
  Run(3);
  EXPECT_NEAR(helicopter->GetShownSpeed(), 8, 0.5f);
  const Vec3 before = Place(helicopter);
  Order(helicopter, RightBegin);
  Run(0.5);
  EXPECT_GT(Heading(helicopter), 10);
  // Sliding at 8 metres a second for half a second gives these 4 metres, so the turn may not cost
  // it its sideways speed.
  EXPECT_NEAR(GameUtil::DistanceWithoutY(Place(helicopter), before), 4, 0.5f);
}

TEST_F(Driving, ObstaclesStopVehicles) {
  Ground([](float, float) { return 10.f; });
  const int layers[] = {GameActor::LAYER_BUNKER, GameActor::LAYER_BORDER, GameActor::LAYER_NO_MOVEABLE};
  std::vector<Ref<VehicleBase>> tanks;
  for (int i = 0; i < 6; ++i) {
    const float x = 20.f * float(i);
    // Each layer is met from both sides, because i % 3 is the same for 0 and 3: one tank comes
    // from z = 0, the other from z = 60.
    Block({x, 12, 30}, {10, 8, 2}, layers[i % 3]);
    tanks.push_back(Vehicle(i + 1, {x, 10, i < 3 ? 0.f : 60.f}, i < 3 ? 0 : 180));
  }
  Begin();
  for (const auto& tank : tanks) Order(tank, ForwardBegin);
  Run(6);
  for (const auto& tank : tanks) {
    // The 1 is half the block's depth. A tank 6 metres long that touches the block from the near
    // side stands at z = 26, which gives 4 - 1 - 3 = 0.
    const float reach = tank->Logic().Shape().size.z / 2, gap = std::abs(Place(tank).z - 30) - 1 - reach;
    EXPECT_NEAR(gap, 0, 0.4f) << tank->GetVehicleID();
  }
}

TEST_F(Driving, SteepSlopesStopVehiclesAndCliffsMakeThemFly) {
  // Flat in the middle, a slope of 50° to the right, a step down to the left.
  Ground([](float x, float) { return x > 60 ? 10 + (x - 60) * 1.2f : x < -60 ? 2.f : 10.f; });
  const auto up = Vehicle(1, {40, 10, 0}, 90), down = Vehicle(2, {-40, 10, 0}, 270);
  Begin();
  Order(up, ForwardBegin);
  Order(down, ForwardBegin);
  float highest = 0;
  bool flies = false;
  for (int i = 0; i < 80; ++i) {
    Run(0.1);
    highest = std::max(highest, Place(up).y);
    // All of this must hold in the same sample: more than two metres above the lower ground and
    // more than two metres past the edge. Dropping straight down at the edge doesn't count as
    // flying.
    flies |= down->IsInAir() && Place(down).y > 4 && Place(down).x < -62;
  }
  // The slope rises 1.2 per metre, so 14 would be reached at about x = 63.3; the tank has to stop
  // before that.
  EXPECT_LT(highest, 14);
  EXPECT_TRUE(flies);
  EXPECT_FALSE(down->IsInAir());
  EXPECT_NEAR(Place(down).y, 2, 0.1f);
}

namespace {

struct Ram {
  const char* name;
  float from, aside, heading;  // of the other vehicle: metres ahead and to the side; degrees
  bool push;
  float moves, turns;  // at least this many metres and degrees; 0: not at all
  int other = Driving::kKestrel;
  EPVEVehicleType role = EPVEVehicleType::None;
  friend void PrintTo(const Ram& ram, std::ostream* out) { *out << ram.name; }
};
struct Pushing : Driving, testing::WithParamInterface<Ram> {};

}  // namespace

TEST_P(Pushing, MovesTheOther) {
  const Ram& ram = GetParam();
  Ground([](float, float) { return 10.f; });
  const auto hits = Vehicle(1, {0, 10, 0}), isHit = Vehicle(2, {ram.aside, 10, ram.from}, ram.heading, ram.other);
  isHit->ExtendType = ram.role;
  MoveSettings::Ins().s_bUsePush = ram.push;
  for (const auto& tank : {hits, isHit}) {
    tank->GetActorProperty()->SetActorProperty(ActPropDef::OwnerMass, 30000);
    tank->GetActorProperty()->SetActorProperty(ActPropDef::PushPower, 40000);
  }
  Begin();
  Order(hits, ForwardBegin);
  Run(7);
  const float moved = Place(isHit).z - ram.from, turned = std::abs(GameUtil::DeltaAngle(ram.heading, Heading(isHit)));
  EXPECT_GE(moved, ram.moves);
  // A 0 in the table sets a tight limit here, while the heading below may still differ by up to 5
  // degrees.
  EXPECT_LE(moved, ram.moves == 0 ? 0.1f : 40);
  EXPECT_GE(turned, ram.turns);
  EXPECT_LE(turned, ram.turns == 0 ? 5 : 90);
  EXPECT_GT(Distance(Place(hits), Place(isHit)), 3);  // they never overlap
  // The other vehicle comes to rest without an order.
  Order(hits, ForwardEnd);
  Run(4);
  EXPECT_FALSE(FrameLogicManager::Instance().GetOwnerFrameLogicByType<BePushedLogic>(*isHit));
}
INSTANTIATE_TEST_SUITE_P(
    , Pushing,
    testing::Values(Ram{"FromBehind", 14, 0, 0, true, 12, 0}, Ram{"Fast", 40, 0, 0, true, 10, 0},
                    Ram{"FromTheSide", 40, 2, 90, true, 3, 20}, Ram{"SwitchedOff", 14, 0, 0, false, 0, 0},
                    Ram{"ABase", 40, 0, 0, true, 0, 0, 110044},
                    Ram{"TheTruckOfAConvoyFromBehind", 40, 0, 0, true, 0, 0, 110043, EPVEVehicleType::BeEscorts},
                    Ram{"TheTruckOfAConvoyFromTheSide", 40, 2, 90, true, 0, 0, 110043, EPVEVehicleType::BeEscorts}),
    [](const auto& ram) { return ram.param.name; });

namespace {

using States = std::vector<std::vector<LogicState::Value>>;

// Two tanks on hills; one drives into cover and then into the other. Returns their state in each game frame.
States DriveOverHills(double frameRate) {
  // Deriving from the fixture gives a world outside of a test's own body. TestBody is pure virtual
  // in googletest and needs a definition before an object can be made. Each call builds a fresh
  // world, which is gone when the function returns.
  struct Hills : Driving {
    void TestBody() override {}
  } test;
  test.Ground([](float x, float z) { return 10 + 3 * std::sin(x / 15) + 2 * std::sin(z / 9); });
  Driving::Block({4, 12, 45}, {10, 12, 4});
  const auto tank = test.Vehicle(1, {0, 12, 0}), other = test.Vehicle(2, {25, 12, 30}, 240);
  LockStepSettings& battle = LockStepSettings::Ins();
  battle.runtime = [](int, int) { return 10; };
  States states;
  battle.onGameFrame = [&] {
    const int turn = LockStepManager::Instance().GameTurn();
    // Orders depend on the game turn and not on elapsed time or pictures, so they fall into the
    // same game frame at each frame rate.
    if (turn == 10) Driving::Order(tank, ForwardBegin);
    if (turn == 20) Driving::Order(other, ForwardBegin);
    if (turn == 90) Driving::Order(tank, RightBegin);
    LogicState state;
    state.keepValues = true;
    test.arena->DescribeState(state);
    states.push_back(std::move(state.values));
  };
  test.Begin();
  while (states.size() < 200) test.Step(1 / frameRate);
  // The callback refers to local variables, but the settings object outlives them, so it must be
  // cleared before returning.
  battle.onGameFrame = {};
  // One step can run several game frames at a low rate, so the loop may end with more than 200
  // states. Cutting them off gives all runs the same length, which the comparison by index relies
  // on.
  states.resize(200);
  return states;
}

}  // namespace

TEST(MoveAndRotLogic, TheFrameRateChangesNothing) {
  const States states = DriveOverHills(30);
  for (const double frameRate : {10., 144.}) {
    const States others = DriveOverHills(frameRate);
    for (std::size_t frame = 0; frame < states.size(); ++frame)
      ASSERT_EQ(FirstDifference(states[frame], others[frame]), "") << frameRate << " a second, game frame " << frame;
  }
}
