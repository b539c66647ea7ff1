/*
 * Checks which stage the game enters at its start and which videos play before it. The fixture
 * replaces the video player with one that logs the file, lets 10 s pass and reports the end at
 * once, so the whole path runs inside Start.
 */
#include "core/app/GameStartEntrance.h"

#include "base/Clock.h"
#include "core/Services.h"
#include "core/stage/StageSubsystem.h"
#include "engine/video/film_screen.h"

#include <gtest/gtest.h>

namespace {

struct EntranceTest : testing::Test {
  EntranceTest() {
    Services::Ins().PlayVideo = [this](std::string_view file, const VoidFunctionCallback& onEnd) {
      videos += std::string(file) + " ";
      clock.Advance(10);
      // A video can start while the entrance is still being constructed. The optional is empty
      // then, so the engine is stepped directly.
      game ? game->Step() : engine.Step(0);
      engine::Module<engine::FilmScreen>().seen = watched;
      onEnd();
    };
  }
  StageType Start() {
    game.emplace(AppTable{.before = {}, .subsystems = kSubsystems, .managers = {}, .after = {}});
    return StageSubsystem::CurStateType();
  }
  static constexpr SubsystemRow kSubsystems[] = {Subsystem<StageSubsystem>("StageSubsystem")};
  Clock::Stepped clock;
  engine::Engine engine;
  std::string videos;
  bool watched = false;  // to the end
  std::optional<GameStartEntrance> game;
};

TEST_F(EntranceTest, LeadsThroughTheVideosToTheLogin) {
  EXPECT_EQ(Start(), StageType_Login);
  EXPECT_EQ(videos, "cg1_hw.mp4 ");
  // The 10 s of the video must not show up in the first normal frame.
  clock.Advance(0.04);
  game->Step();
  EXPECT_FLOAT_EQ(engine.time.delta, 0.04f);
}

TEST_F(EntranceTest, TheSecondVideoNeedsTheFirst) {
  watched = true;
  EXPECT_EQ(Start(), StageType_Login);
  EXPECT_EQ(videos, "cg1_hw.mp4 cg2_hw.mp4 ");
}

TEST_F(EntranceTest, NewPlayersFightFirst) {
  Services::Ins().CanSkipCGVideo = nullptr;
  EXPECT_EQ(Start(), StageType_Guide);
  game.reset();
  Services::Ins().SdkChannelId = [] { return 18; };
  EXPECT_EQ(Start(), StageType_Login);
  // The log covers both starts: neither plays a video.
  EXPECT_EQ(videos, "");
}

}  // namespace
