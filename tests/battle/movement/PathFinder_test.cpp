/*
 * Runs the whole game on one stage and checks how computer-driven vehicles find their way, share a
 * bridge, take cover and hover. Each test waits until the arena is ready; those with vehicles then
 * create them, register the ones to be driven with the lockstep manager and step the game. Driving
 * is started through AIDriver, either directly or by a small node graph built by hand. Places and
 * headings are then read from the vehicles' logic state, and the path finder is also asked
 * directly.
 */
#include "battle/movement/PathFinder.h"

#include "battle/ai/MovingNodes.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/AIDriver.h"
#include "battle/nodegraph/Variables.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tests/rig/WholeGame.h"

#include <gtest/gtest.h>

#include <random>
#include <tuple>

using engine::Vec3;

namespace {

// These serve both as starting areas and as goals. Three lie on each side of the bridge around z =
// 247, so many trips have to cross it.
constexpr Vec3 kPlaces[] = {{205, 0, 172}, {205, 0, 300}, {300, 0, 118}, {100, 0, 110}, {330, 0, 320}, {80, 0, 330}};

// `still` is the spot from which standing time is measured, and `stillSince` the moment when the
// tank came there. A `goal` of zero means that it has none yet.
struct Driver {
  Ref<VehicleBase> vehicle;
  Vec3 goal, still;
  double stillSince = 0, longestStill = 0;
  int arrived = 0;
};

}  // namespace

// They all drive from place to place, and meet on the bridge.
TEST(PathFinder, NineteenTanksDoNotBlockEachOther) {
  constexpr double kSeconds = 25, kFrame = 1 / 20.;
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  GameArenaManager& arena = *GameArenaManager::Manager();
  // The fixed seed repeats the same draws in each run, so a failure can be reproduced.
  std::minstd_rand random(7);
  const auto placeNear = [&](Vec3 at, float most) {
    for (;;) {
      // Takes a whole degree as direction and up to `most` metres as distance: with 50 and a draw
      // of 500, the place is 25 metres away. It draws again until the place is free, so there must
      // be free ground around `at`.
      const Vec3 place = at + GameUtil::GetAngleVector(float(random() % 360)) * (most * float(random() % 1000) / 1000);
      if (PathFinder::OfBattle().IsFree(place)) return place;
    }
  };
  std::vector<int> ids;
  for (int id = 101; id < 120; ++id) {
    // The remainder spreads the tanks over the places: 101 % 6 is 5 and starts near the last one,
    // 102 near the first.
    const Vec3 at = placeNear(kPlaces[std::size_t(id) % std::size(kPlaces)], 50);
    // The callback keeps its own copy of `at`, as it may run after this round of the loop is over.
    arena.CreateRemoteVehicle(
        {.VehicleID = id,
         .StdVehicleID = id % 2 ? 110024 : 110025,
         .ResFinishedCallback = [at](Ref<VehicleBase> vehicle) { vehicle->SetLogicPosition(at); }});
    ids.push_back(id);
  }
  LockStepManager::Instance().RegistCollideAI(ids);
  for (int i = 0; i < 30; ++i) game.Step();

  std::vector<Driver> drivers;
  for (const int id : ids) drivers.emplace_back(arena.GetVehicle(id));
  for (double time = 0; time < kSeconds; time += kFrame) {
    for (Driver& driver : drivers) {
      const Vec3 pos = driver.vehicle->Logic().position;
      // Comparing with the remembered spot, not with the last picture, makes a tank that trembles
      // or circles within 5 metres count as standing. In the first round `still` is zero and far
      // from all starts, so it is set to the real position.
      if (GameUtil::DistanceWithoutY(pos, driver.still) > 5) {
        driver.still = pos;
        driver.stillSince = time;
      }
      driver.longestStill = std::max(driver.longestStill, time - driver.stillSince);
      if (AIDriver::IsDriving(*driver.vehicle)) continue;
      // This must come before the goal is replaced. A tank that stopped farther away gets a detour
      // as its new goal, and reaching that counts as an arrival too.
      driver.arrived += GameUtil::DistanceWithoutY(pos, driver.goal) < 15;
      // A tank that got stuck first drives to a place nearby.
      driver.goal = GameUtil::DistanceWithoutY(pos, driver.goal) < 15 || driver.goal == Vec3{}
                        ? placeNear(kPlaces[random() % std::size(kPlaces)], 35)
                        : placeNear(pos, 35);
      AIDriver::DriveTo(*driver.vehicle, driver.goal);
    }
    game.Step(kFrame);
  }
  int arrived = 0;
  double longest = 0, all = 0;
  for (const Driver& driver : drivers) {
    arrived += driver.arrived;
    all += driver.longestStill;
    longest = std::max(longest, driver.longestStill);
  }
  RecordProperty("arrived", arrived);
  RecordProperty("longestStill", std::to_string(longest));
  EXPECT_GT(arrived, 9);
  EXPECT_LT(longest, 15);
  // For 19 tanks this allows 123.5 seconds of standing altogether, so one may wait long only if
  // others hardly do.
  EXPECT_LT(all / double(drivers.size()), 6.5);
}

// The top of a bridge's parapet isn't ground, or paths would lead into the bridge's side.
TEST(PathFinder, LeadsStraightOntoBridges) {
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  const PathFinder& ways = PathFinder::OfBattle();
  const std::vector<Vec3> way = ways.Find({175, 0, 222}, {205, 0, 300}, {});
  ASSERT_GT(way.size(), 3u);
  int on = 0;
  for (std::size_t i = 1; i < way.size(); ++i)
    if (std::abs(way[i].z - 247) < 22 && std::abs(way[i].x - 205) < 12) {
      // Only points between x = 193 and 217 and z = 225 and 269 get here. They must keep to the
      // middle of the bridge, and the count below ensures that there were such points at all.
      ++on;
      EXPECT_NEAR(way[i].x, 205, 1);
    }
  EXPECT_GE(on, 2);
  EXPECT_FALSE(ways.IsFree({202, 0, 242}));
  EXPECT_TRUE(ways.IsNarrow({205, 0, 247}));
}

// Beside the village of the proving ground, with an enemy in sight.
TEST(Cover, IsWhereTheTargetDoesNotSeeIt) {
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  GameArenaManager& arena = *GameArenaManager::Manager();
  const auto add = [&](int id, Vec3 at, float heading) {
    arena.CreateRemoteVehicle(
        {.VehicleID = id, .StdVehicleID = 110024, .ResFinishedCallback = [=](Ref<VehicleBase> made) {
           made->SetLogicAngle(heading);
           made->SetLogicPosition(at);
         }});
    return arena.GetVehicle(id);
  };
  // They face each other 90 metres apart along the same x, with heading 180 pointing to lower z.
  const Ref<VehicleBase> own = add(101, {205, 12.5f, 290}, 180), target = add(102, {205, 12.5f, 200}, 0);
  LockStepManager::Instance().RegistCollideAI({101});
  own->InitAINode("nothing");
  for (int i = 0; i < 30; ++i) game.Step();
  own->SetAimedTarget(target);
  AIMainNode graph;
  graph.bEnabled = true;
  graph.AIVehicleBase = own.get();
  auto& cover = graph.Add<AIGetCover>("cover");
  auto& place = graph.Add<VariableVector>("place");
  auto& begin = graph.Add<AIBegin>("begin");
  graph.Link(begin, 0, cover, 0);
  graph.LinkVar(cover, 0, place);
  // The graph runs from `begin` to `cover`, which puts its result into the linked `place`. The
  // values are read right after this run, without another game step.
  graph.QueueOp(begin);
  graph.ExcuteActiveOps();
  // Both ends of the line of sight are raised by 1.8 metres, so low cover that leaves the upper
  // part visible isn't enough.
  const Vec3 at{place.x, place.y, place.z}, roof{0, 1.8f, 0};
  EXPECT_LT(GameUtil::DistanceWithoutY(at, own->GetPosition()), 25);
  EXPECT_TRUE(engine::Linecast(target->GetPosition() + roof, at + roof,
                               engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN)));
  // A place straight behind is reached in reverse, so that the front stays towards the enemy.
  const float heading = own->Logic().angle;
  AIDriver::DriveTo(*own, own->Logic().position - GameUtil::GetAngleVector(heading) * 9);
  const Vec3 from = own->Logic().position;
  for (int i = 0; i < 120; ++i) game.Step();
  EXPECT_NEAR(GameUtil::DistanceWithoutY(own->Logic().position, from), 9, 3);
  // Distance alone would also accept a tank that turned round and drove forwards; the kept heading
  // rules that out.
  EXPECT_NEAR(GameUtil::DeltaAngle(own->Logic().angle, heading), 0, 5);
}

// Their rocket pods point ahead.
TEST(AIMove, HelicoptersTurnToTheirTargetWhileTheyHover) {
  constexpr int kHelicopter = 110038;
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  GameArenaManager& arena = *GameArenaManager::Manager();
  const auto add = [&](int id, Vec3 at) {
    arena.CreateRemoteVehicle({.VehicleID = id,
                               .StdVehicleID = kHelicopter,
                               .ResFinishedCallback = [=](Ref<VehicleBase> made) { made->SetLogicPosition(at); }});
    return arena.GetVehicle(id);
  };
  const Ref<VehicleBase> pilot = add(101, {178, 30, 160}), target = add(102, {178, 30, 100});
  LockStepManager::Instance().RegistCollideAI({101});
  pilot->InitAINode("nothing");
  // Turns each path message that is sent into driving at once, towards the first point of the
  // path.
  NetTap::Ins().sent = [&](SocketType, const MessageObject& message) {
    if (const auto way = message.Rec<PROTO_ARENA_LOGIC::TCM_AI_VEHICLE_PATH_MOVE>())
      AIDriver::DriveTo(*pilot, GameUtil::ToGamePos(way->posList.front()));
  };
  AIMainNode graph;
  graph.bEnabled = true;
  graph.AIVehicleBase = pilot.get();
  auto& move = graph.Add<AIMove>("move");
  auto& goal = graph.Add<VariableVector>("goal");
  auto& begin = graph.Add<AIBegin>("begin");
  graph.Link(begin, 0, move, 0);
  graph.LinkVar(move, 0, goal);
  std::tie(goal.x, goal.y, goal.z) = std::tuple(178.f, 30.f, 160.f);
  // Seen from the goal, the targets lie at headings of about 180, 90 and 278 degrees, so the
  // helicopter has to turn far each time. Each target gets 200 steps of 0.05, or 10 seconds.
  for (const Vec3 at : {Vec3{178, 30, 100}, Vec3{240, 30, 160}, Vec3{110, 30, 170}}) {
    target->SetLogicPosition(at);
    for (int i = 0; i < 200; ++i) {
      game.Step(0.05);
      pilot->SetAimedTarget(target);
      graph.QueueOp(begin);
      graph.ExcuteActiveOps();
    }
    const Vec3 now = pilot->Logic().position;
    EXPECT_LT(std::abs(GameUtil::DeltaAngle(pilot->Logic().angle, GameUtil::GetLineAngle(now, at))), 30) << at.x;
    EXPECT_LT(GameUtil::DistanceWithoutY(now, {178, 30, 160}), 6) << at.x;
  }
  // The tap holds a reference to the local `pilot` and must not outlast it.
  NetTap::Ins().sent = {};
}
