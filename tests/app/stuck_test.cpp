// However a player drives, their tank must never get stuck.
#include "app/free_run.h"
#include "base/Format.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "core/util/Random.h"
#include "engine/input_script.h"
#include "engine/ui/touch.h"
#include "tests/rig/BattleRig.h"
#include "tests/rig/WholeGame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

namespace {

struct RandomDrive : testing::TestWithParam<int> {};

// DRIVES=50 runs that many drives, of five minutes each.
const char* More() { return std::getenv("DRIVES"); }
int Drives() { return More() ? std::atoi(More()) : 2; }
double Minutes() { return More() ? 5 : 1; }

}  // namespace

// Random gears and turns. A tank that has stood for 15 s, for example against a wall, must be able to leave backwards
// or forwards.
TEST_P(RandomDrive, NeverEndsInAStandstill) {
  WholeGame game([] { RunMapStageEvent::Enter(GetParam() % 2 ? "ProvingGround" : "Twinford"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  const Ref<VehicleBase> tank = GameArenaManager::Manager()->GetLocalVehicle();
  Rand random{GetParam()};
  const auto choose = [&random](int below) { return FRandom::RangedRandom(random, 0, below); };
  const auto play = [&](const char* event, double seconds) {
    engine::PlayInput(event);
    for (double passed = 0; passed < seconds; passed += 1 / 30.) game.Step();
  };
  engine::Vec3 last = tank->Logic().position;
  double since = Clock::Now();
  const auto stands = [&] {
    if (GameUtil::DistanceWithoutY(tank->Logic().position, last) >= 1) {
      last = tank->Logic().position;
      since = Clock::Now();
    }
    return Clock::Now() - since;
  };
  for (const double end = Clock::Now() + Minutes() * 60; Clock::Now() < end;) {
    const char* gear = choose(3) > 0 ? "key w tap" : "key s tap";
    for (int i = choose(3) + 1; i > 0; --i) play(gear, 0.2);
    const int turn = choose(3);
    if (turn > 0) {
      play(turn == 1 ? "key a down" : "key d down", 0.5 + 0.3 * choose(8));
      play(turn == 1 ? "key a up" : "key d up", 0.1);
    }
    play("key w up", 1 + choose(4));
    if (stands() < 15) continue;
    for (const char* away : {"key s tap", "key w tap"})
      for (int i = 0; i < 3 && stands() > 1; ++i) play(away, i < 2 ? 0.2 : 5);
    ASSERT_LT(stands(), 15) << "at " << last.x << ", " << last.z << ", heading " << tank->Logic().angle;
  }
}
INSTANTIATE_TEST_SUITE_P(, RandomDrive, testing::Range(1, Drives() + 1));

// Places by the river where tanks used to get stuck.
TEST(Standstill, EndsByTheRiver) {
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  const Ref<VehicleBase> tank = GameArenaManager::Manager()->GetLocalVehicle();
  const auto play = [&](const char* event, double seconds) {
    engine::PlayInput(event);
    for (double passed = 0; passed < seconds; passed += 1 / 30.) game.Step();
  };
  struct {
    engine::Vec3 at;
    float heading;
  } const places[] = {{{341.067f, 5.36f, 254.926f}, 345.8f},
                      {{329.794f, 5.35f, 253.91f}, 357.5f},
                      {{209.932f, 10.51f, 257.383f}, 195.2f}};
  for (const auto& [at, heading] : places) {
    tank->SetLogicPosition(at);
    tank->SetLogicAngle(heading);
    tank->SynVheicleStateImmediate(0);
    float away = 0;
    for (const char* gear : {"key s tap", "key s tap", "key s tap", "key w tap", "key w tap", "key w tap"}) {
      play(gear, 2);
      away = std::max(away, GameUtil::DistanceWithoutY(tank->Logic().position, at));
    }
    EXPECT_GT(away, 3) << at.x << ", " << at.z;
  }
}

// Game frames push the tank back and forth there. The visible tank mustn't tremble, and the speed display mustn't show
// the speed of its tracks.
TEST(Standstill, DoesntTrembleAtTheMapsEdge) {
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  const Ref<VehicleBase> tank = GameArenaManager::Manager()->GetLocalVehicle();
  tank->SetLogicPosition({205, 20, 26});
  tank->SetLogicAngle(180);
  tank->SynVheicleStateImmediate(0);
  for (int frame = 0; frame < 150; ++frame) {
    if (frame == 0 || frame == 10) engine::PlayInput("key w tap");
    game.Step();
  }
  float trembles = 0, moves = 0;
  for (int frame = 0; frame < 30; ++frame) {
    const engine::Vec3 shown = tank->GetVehicleVisual()->GetPosition(), at = tank->Logic().position;
    game.Step();
    trembles = std::max(trembles, GameUtil::DistanceWithoutY(tank->GetVehicleVisual()->GetPosition(), shown));
    moves = std::max(moves, GameUtil::DistanceWithoutY(tank->Logic().position, at));
  }
  EXPECT_GT(moves, 0.05f);  // otherwise the next check proves nothing
  EXPECT_LT(trembles, 0.01f);
  EXPECT_LT(tank->GetShownSpeed(), 1);
}

// The server puts back who is stuck. From a hill into a valley, vehicles used to rise into the sky instead, and died of
// the fall.
TEST(Standstill, WhoIsPutBackStandsOnTheGround) {
  BattleRig battle({.players = 2, .map = "Amberfell"});
  localserver::Seat& tank = *battle.Battle().Find(1);
  const engine::Vec3 hill{363, 21, 38}, valley{334.1f, 7.9f, 188.5f};
  for (const engine::Vec3 at : {hill, valley}) {
    battle.Battle().MoveTo(tank, {at.x, at.y, at.z});
    battle[0].Drive("w");
    battle.Run(1);
    EXPECT_NEAR(battle[0].Place(1).y, at.y, 1);
  }
}

// Whoever drives against an obstacle needn't brake first, and is freed as soon as the game offers the key.
TEST(Standstill, EndsByAKey) {
  BattleRig battle({.players = 2});
  localserver::Seat& tank = *battle.Battle().Find(1);
  battle.Battle().MoveTo(tank, {205, 20, 26, 180});  // the map's edge is ahead
  battle.Run(1);
  battle[0].Drive("w");
  battle.Run(5.5);
  const localserver::Place edge = tank.place;
  battle[0].Drive("p");
  battle.Run(1);
  battle[0].In([] {
    const Ref<engine::Node> yes = engine::Find("OKButton");
    ASSERT_TRUE(yes && yes->Active());
    const engine::Vec2 at = engine::ToScreen(*yes);
    for (const char* touch : {"down", "up"}) engine::PlayInput(Format("touch 0 {0} {1} {2}", touch, at.x, at.y));
  });
  battle.Run(1);
  EXPECT_GT(std::hypot(tank.place.x - edge.x, tank.place.z - edge.z), 10);
}
