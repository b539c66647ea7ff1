/*
 * Checks the ways in which a vehicle follows a path: as a timed plan that gives a position for
 * each moment, as sections that arrive in lockstep actions, and as points that MoveControlLogic
 * steers over by orders. Plans are tested by calculation alone, the others by driving on flat
 * ground. The steering tests set a path once and then sample the tank in short runs, since what
 * matters is often the nearest, farthest or last position. One test asks the path finder itself
 * for a way round an obstacle.
 */
#include "battle/movement/AIDriver.h"
#include "battle/movement/MoveControlLogic.h"
#include "battle/movement/PathActions.h"
#include "battle/movement/PathFinder.h"
#include "battle/movement/PathMoveLogic.h"
#include "battle/movement/PathPlan.h"
#include "core/util/Geometry.h"
#include "scene/EnvorimentSetter.h"
#include "tests/battle/Driving.h"

using engine::Vec3;

namespace {

// At these values a vehicle needs 1.75 seconds to reach full speed, and 1.4 seconds and 4.9 metres
// to stop from it. The deceleration is given as a negative number.
constexpr PathMotor kMotor{.accSpeed = 4, .accAngle = 50, .maxSpeed = 7, .maxAngle = 25, .decSpeed = -5};

PROTO_FRAME_SyncAction::SPathMoveOpData StraightOp(Vec3 to, float heading, float seconds, float speed) {
  PROTO_FRAME_SyncAction::SPathMoveOpData op;
  // Equal start and top speeds make this a section of constant speed. The caller has to make the
  // numbers fit: 2 seconds at 5 cover the 10 metres to z = 10.
  op.duringTime = op.AccTime = seconds;
  op.StartVS = op.MaxSpeed = speed;
  frame_action::Copy(to, op.DestPos);
  op.DestDir = heading;
  return op;
}

}  // namespace

TEST(PathPlan, LeadsOverAllPointsAndStopsAtTheLast) {
  const struct {
    const char* name;
    std::vector<Vec3> path;
    std::vector<TurnDir> turns;  // of the sections after the start
    bool turnFirst = false;
  } cases[] = {
      {"straight on", {{1, 0, 40}}, {TurnDir::ApproximateLine, TurnDir::None}},
      {"on the spot first", {{40, 0, 0}}, {TurnDir::Right, TurnDir::None}, true},
      {"back, then an arc to the right", {{30, 0, 30}}, {TurnDir::None, TurnDir::Right, TurnDir::None}},
      {"behind, in three moves", {{-5, 0, -40}}, {TurnDir::Left, TurnDir::None, TurnDir::Left, TurnDir::None}},
      {"close behind", {{1, 0, -2}}, {TurnDir::Right, TurnDir::None}},
      {"round a corner",
       {{0, 0, 40}, {50, 0, 60}},
       {TurnDir::ApproximateLine, TurnDir::None, TurnDir::None, TurnDir::Right, TurnDir::ApproximateLine,
        TurnDir::None}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const PathMove move(PlanPath(test.path, {.pos = {0, 5, 0}, .dir = {0, 0, 1}}, kMotor, test.turnFirst));
    std::vector<TurnDir> turns;
    // The first operation is the start itself and is left out, so the plan must hold at least one.
    for (const PathMoveOp& op : std::span(move.Ops()).subspan(1)) turns.push_back(op.TurnDir);
    EXPECT_EQ(turns, test.turns);
    EXPECT_LT(Distance(move.GetPathMoveDestPos(move.TotalTime()), test.path.back()), 1e-3f);
    EXPECT_EQ(move.GetPathMoveVMove(move.TotalTime()), 0);
    // Without jumps.
    Vec3 last;
    for (float t = 0.05f; t < move.TotalTime(); t += 0.05f) {
      const Vec3 place = move.GetPathMoveDestPos(t);
      // At the top speed of 7, a vehicle covers 0.35 metres in 0.05 seconds; 0.6 leaves some room
      // but shows a jump between two sections.
      EXPECT_LT(Distance(place, last), 0.6f) << t;
      last = place;
    }
    EXPECT_EQ(move.GetPathMoveOrder(move.TotalTime() + 1), -1);
  }
}

TEST_F(Driving, FollowsThePathOfTheServer) {
  Ground([](float, float) { return 10.f; });
  Vehicle(1, {50, 10, 0});
  const auto tank = Vehicle(2, {0, 10, 0});
  Begin();
  // Looks the logic up anew at each call, because it is expected to be gone after the stop.
  const auto path = [&] { return FrameLogicManager::Instance().GetOwnerFrameLogicByType<PathMoveLogic>(*tank); };
  PathMoveAction action(2, {0, 10, 0}, 0);
  action.m_rOps.Make().oplist = {StraightOp({0, 10, 10}, 0, 2, 5)};
  LockStepManager::Instance().AddAction(action);
  Run(1.2);
  // At 5 metres a second, 1.2 seconds make 6 metres; the expected value allows for a short delay
  // at the start.
  EXPECT_NEAR(Place(tank).z, 5.5f, 1);
  EXPECT_TRUE(tank->IsMoveForward());
  EXPECT_NEAR(tank->GetCurSpeed(), 5, 0.1f);

  PathMoveOpListAction more;
  more.m_iGuid = 2;
  // Arrives while the first section, which lasts 2 seconds, is still running, and continues from
  // its end at z = 10. After 4.2 seconds in all, the tank is near 21 and hasn't stopped in
  // between.
  more.m_rNewOps.Make().oplist = {StraightOp({0, 10, 30}, 0, 4, 5)};
  LockStepManager::Instance().AddAction(more);
  Run(3);
  EXPECT_NEAR(Place(tank).z, 20.5f, 1.5f);

  // The second section would last until about 6 seconds, so it is the stop that ends the path here
  // and not its own end.
  LockStepManager::Instance().AddAction(PathMoveStopAction(2));
  Run(0.3);
  EXPECT_FALSE(path());
  EXPECT_FALSE(tank->IsMoveForward());
  EXPECT_EQ(tank->GetCurSpeed(), 0);
}

// Our own server only names the goal of a vehicle that this client computes; others plan the whole way.
TEST_F(Driving, FollowsAPlannedPathAlsoWithItsOwnComputerPlayer) {
  Ground([](float, float) { return 10.f; });
  Vehicle(1, {50, 10, 0});
  const auto tank = Vehicle(2, {0, 10, 0});
  Begin();
  tank->InitAINode("nothing");
  PathMoveAction action(2, {0, 10, 0}, 0);
  action.m_rOps.Make().oplist = {StraightOp({0, 10, 10}, 0, 2, 5)};
  LockStepManager::Instance().AddAction(action);
  Run(1.2);
  EXPECT_NEAR(Place(tank).z, 5.5f, 1);
  // The path takes 2 seconds and only 1.2 have passed, so the tank must still count as driving.
  EXPECT_TRUE(AIDriver::IsDriving(*tank));
}

TEST_F(Driving, SteersOverPointsByOrders) {
  Ground([](float, float) { return 10.f; });
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  // The tank faces along z, so the first point lies straight ahead, the second to the right, and
  // the last back down at z = 0.
  FrameLogic::CreateFrameLogic<MoveControlLogic>(*tank, 0).SetMovePath({{0, 10, 40}, {50, 10, 60}, {50, 10, 0}});
  float corner = 1000;
  for (int i = 0; i < 60; ++i) {
    Run(0.5);
    corner = std::min(corner, GameUtil::DistanceWithoutY(Place(tank), {0, 0, 40}));
  }
  EXPECT_LT(corner, 20);  // it turns early
  EXPECT_LT(GameUtil::DistanceWithoutY(Place(tank), {50, 0, 0}), 15);
  EXPECT_EQ(tank->GetCurSpeed(), 0);
}

TEST_F(Driving, TurnsRoundAndDoesNotWeave) {
  Ground([](float, float) { return 10.f; });
  const auto tank = Vehicle(1, {0, 10, 50});
  Begin();
  FrameLogic::CreateFrameLogic<MoveControlLogic>(*tank, 0).SetMovePath({{0, 10, 50}, {3, 10, -90}});
  float back = 0, turn = 0;
  int bends = 0;
  for (int i = 0; i < 400; ++i) {
    const Vec3 from = Place(tank);
    const float before = tank->Logic().angle;
    Run(0.05);
    // Projects each movement onto the heading before it: 0.2 metres against the heading add 0.2,
    // while forward movement adds nothing.
    back += std::max(0.f, -Dot(Place(tank) - from, GameUtil::GetAngleVector(before)));
    const float turned = GameUtil::DeltaAngle(before, tank->Logic().angle);
    // The product is negative only when the direction of turning has changed. Straight stretches
    // keep the last direction, so left, straight, right is one bend.
    bends += turned * turn < 0;
    if (turned != 0) turn = turned;
  }
  EXPECT_LT(GameUtil::DistanceWithoutY(Place(tank), {3, 0, -90}), 12);
  EXPECT_LT(back, 20);
  EXPECT_LT(bends, 8);
}

// It arrives in the game frame in which it begins to turn.
TEST_F(Driving, TurnsNoLongerWhereItsPathEnds) {
  Ground([](float, float) { return 10.f; });
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  FrameLogic::CreateFrameLogic<MoveControlLogic>(*tank, 0).SetMovePath({{0, 10, 0}, {0.3f, 10, 0.3f}});
  Run(1);
  const float heading = tank->Logic().angle;
  Run(1);
  // Exact equality is meant: a turn order left over after the arrival would change the heading
  // during this second.
  EXPECT_EQ(tank->Logic().angle, heading);
}

TEST_F(Driving, CutsNoCornerBeforeItHeadsForIt) {
  Ground([](float, float) { return 10.f; });
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  constexpr Vec3 kCorner{8.4f, 10, 2.1f};
  // Heading straight for the last point would pass the corner at about 4.7 metres, more than the
  // 3.5 allowed below, so the tank really has to drive towards the corner first.
  FrameLogic::CreateFrameLogic<MoveControlLogic>(*tank, 0).SetMovePath({{0, 10, 0}, kCorner, {15.6f, 10, 16.9f}}, 0,
                                                                       {1, 2.7f, 2.7f});
  float nearest = 1000;
  for (int i = 0; i < 100; ++i) {
    Run(0.1);
    nearest = std::min(nearest, GameUtil::DistanceWithoutY(Place(tank), kCorner));
  }
  EXPECT_LT(nearest, 3.5f);
}

// A racer that touched the post of a gate used to push against it.
TEST_F(Driving, PathsLeadAwayFromWhatAVehicleTouches) {
  Ground([](float, float) { return 10.f; });
  constexpr Vec3 kPost{36, 12, -46.6f};
  Block(kPost, {0.6f, 6, 0.6f});
  Add("Envoriment", 0, {})->Add<EnvorimentSetter>()->MapSize = {kSide, kSide};
  Step(0.05);
  const PathFinder ways;
  const std::vector<Vec3> way = ways.Find({32.6f, 10, -44.1f}, {106, 10, -55}, {});
  // A straight line from start to goal would pass the post at about 2 metres, so the way needs at
  // least one point in between.
  ASSERT_GT(way.size(), 2u);
  // Checks places along each section too, because a line between two clear points can still run
  // close to the post.
  for (std::size_t i = 1; i < way.size(); ++i)
    for (float share = 0; share <= 1; share += 0.05f)
      EXPECT_GT(GameUtil::DistanceWithoutY(way[i - 1] + (way[i] - way[i - 1]) * share, kPost), 1.8f) << i;
}

TEST_F(Driving, BacksOffWhenItIsStuck) {
  Ground([](float, float) { return 10.f; });
  Block({0, 12, 10}, {30, 6, 2});
  const auto tank = Vehicle(1, {0, 10, 0});
  Begin();
  FrameLogic::CreateFrameLogic<MoveControlLogic>(*tank, 0).SetMovePath({{0, 10, 60}});
  float farthest = 0;
  for (int i = 0; i < 14; ++i) {
    Run(0.5);
    farthest = std::max(farthest, Place(tank).z);
  }
  EXPECT_GT(farthest, 2);
  // The block's near side is at z = 9 and the goal lies behind it. Only the position after 7
  // seconds counts here, so the length of the run is part of the check.
  EXPECT_LT(Place(tank).z, farthest - 3);
}
