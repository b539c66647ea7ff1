// Whole games fight each other, over good lines and bad ones.
#include "core/util/Random.h"
#include "tests/rig/BattleRig.h"

namespace {

using localserver::LineOptions;

// All drive, turn, change their minds and shoot.
void Fight(BattleRig& battle, double seconds, int seed = 1) {
  Rand random{seed};
  const auto choose = [&random](int below) { return FRandom::RangedRandom(random, 0, below); };
  for (const double end = Clock::Now() + seconds; Clock::Now() < end;) {
    for (BattleRig::Game& game : battle.games) {
      if (!game.Running()) continue;
      game.Drive(choose(3) ? "w" : "s");
      if (choose(2)) game.Play(choose(2) ? "key a down" : "key d down");
      if (choose(2)) game.Play("look " + std::to_string(choose(200) - 100) + " " + std::to_string(choose(20) - 10));
      if (choose(3) == 0) game.Play("touch 0 down 600 400");
    }
    battle.Run(0.4 + 0.2 * choose(4));
    for (BattleRig::Game& game : battle.games)
      if (game.Running())
        for (const char* release : {"key a up", "key d up", "touch 0 up 600 400"}) game.Play(release);
    battle.Run(0.2);
  }
}

// All stop; then nothing is on its way any more.
void Rest(BattleRig& battle) {
  for (int i = 0; i < 8; ++i) {
    for (BattleRig::Game& game : battle.games)
      if (game.Running()) game.Drive(i < 4 ? "s" : "w");  // out of each gear, into none
    battle.Run(0.2);
  }
  battle.Run(15);
}

void ExpectAgreement(BattleRig& battle) {
  const int vehicles = int(battle.options.players + battle.options.targets);
  for (BattleRig::Game& game : battle.games)
    for (int id = 1; id <= vehicles; ++id) {
      const engine::Vec3 here = game.Place(id), there = battle.games.front().Place(id);
      EXPECT_EQ(Distance(here, there), 0) << "vehicle " << id << " at " << here.x << ", " << here.z << " for player "
                                          << game.role << ", at " << there.x << ", " << there.z << " for the first";
    }
}

struct Lines {
  const char* name;
  std::size_t players, targets;
  std::vector<LineOptions> lines;
};
void PrintTo(const Lines& lines, std::ostream* out) { *out << lines.name; }

struct OnlineBattle : testing::TestWithParam<Lines> {};

// Everybody gets the same actions, and at rest all have the same places.
TEST_P(OnlineBattle, AllAgree) {
  const Lines& lines = GetParam();
  BattleRig battle({.players = lines.players, .targets = lines.targets, .lines = lines.lines});
  Fight(battle, 30);
  Rest(battle);
  for (BattleRig::Game& game : battle.games) EXPECT_EQ(game.stream, battle.Battle().stream) << game.role;
  ExpectAgreement(battle);
  for (const auto& [why, count] : battle.Battle().Refusals()) ADD_FAILURE() << why << ": " << count;
}
INSTANTIATE_TEST_SUITE_P(, OnlineBattle,
                         testing::Values(Lines{"Steady", 2, 2, {}}, Lines{"OneFar", 2, 1, {{}, {.delay = 0.3}}},
                                         Lines{"Stalls", 2, 1, {{.delay = 0.1}, {.delay = 0.1, .stall = 1}}}),
                         [](const auto& test) { return test.param.name; });

}  // namespace
