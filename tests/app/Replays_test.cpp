// Every battle in data/replays must lead to the same states when it is replayed: frame by frame as recorded, and with
// its orders alone at other frame rates. Record one with ./play --record data/replays/NAME.txt.
#include "battle/replay/Replay.h"
#include "tests/rig/WholeGame.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

struct Replays : testing::TestWithParam<int> {};  // frames per second; 0: as recorded

}  // namespace

TEST_P(Replays, LeadToTheSameStates) {
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator("data/replays")) {
    std::optional<Replay> replay;
    WholeGame game([&] {
      replay.emplace(Recording::Read(file.path().string()), GetParam());
      replay->Enter();
    });
    ASSERT_TRUE(game.StepUntil([&] { return replay.has_value(); })) << "the game doesn't start";
    game.StepUntil([&] { return replay->Done() || !replay->Difference().empty(); },
                   [&] { return replay->NextFrame(); });
    EXPECT_TRUE(replay->Done()) << file.path() << ": " << replay->Difference()
                                << ". If the change is intended, run tools/replays";
    ++count;
  }
  EXPECT_GT(count, 0) << "there are no recordings";
}

INSTANTIATE_TEST_SUITE_P(FrameRates, Replays, testing::Values(0, 10, 30, 144));
