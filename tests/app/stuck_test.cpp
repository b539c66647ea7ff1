// However a player drives, his tank must never stand for good.
#include "app/free_run.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "core/util/Random.h"
#include "engine/input_script.h"
#include "tests/rig/WholeGame.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

struct RandomDrive : testing::TestWithParam<int> {};

// DRIVES=50 looks longer: so many drives of five minutes.
const char* More() { return std::getenv("DRIVES"); }
int Drives() { return More() ? std::atoi(More()) : 2; }
double Minutes() { return More() ? 5 : 2; }

}  // namespace

// Gears, turns and changes of mind. Half a minute without a metre's way is a standstill.
TEST_P(RandomDrive, NeverEndsInAStandstill) {
  WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
  ASSERT_TRUE(game.StepUntil([] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); }));
  const Ref<VehicleBase> tank = GameArenaManager::Manager()->GetLocalVehicle();
  Rand random{GetParam()};
  const auto choose = [&random](int below) { return FRandom::RangedRandom(random, 0, below); };
  const auto play = [&](const char* event, double seconds) {
    engine::PlayInput(event);
    for (double passed = 0; passed < seconds; passed += 1 / 30.) game.Step();
  };
  engine::Vec3 last = tank->Logic().position;
  double stands = 0, begin = Clock::Now();
  while (Clock::Now() - begin < Minutes() * 60) {
    const double from = Clock::Now();
    const char* gear = choose(3) > 0 ? "key w tap" : "key s tap";
    for (int i = choose(3) + 1; i > 0; --i) play(gear, 0.2);
    const int turn = choose(3);
    if (turn > 0) {
      play(turn == 1 ? "key a down" : "key d down", 0.5 + 0.3 * choose(8));
      play(turn == 1 ? "key a up" : "key d up", 0.1);
    }
    play("key w up", 1 + choose(4));
    const engine::Vec3 place = tank->Logic().position;
    stands = GameUtil::DistanceWithoutY(place, last) < 1 ? stands + Clock::Now() - from : 0;
    if (stands == 0) last = place;
    ASSERT_LT(stands, 30) << "at " << place.x << ", " << place.z << ", heading " << tank->Logic().angle;
  }
}
INSTANTIATE_TEST_SUITE_P(, RandomDrive, testing::Range(1, Drives() + 1));
