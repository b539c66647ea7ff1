/*
 * Plays a film through FilmScreen and checks what it draws, what ends it and what happens if it
 * can't be played. The tests step the screen itself rather than the engine, so game time stands
 * still. Play counts the calls of the end callback, and the time that Watch returns tells whether
 * the film ended early.
 */
#include "engine/video/film_screen.h"

#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/render/build_list.h"
#include "tests/engine/assets/files.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

constexpr const char* kFilm = "Videos/cg2_hw";  // of the game itself

struct Films : testing::Test {
  Engine engine;
  FilmScreen& screen = Module<FilmScreen>();
  int ended = 0;

  // Without this, Play would end each film at once, as the last test shows.
  Films() { screen.watched = true; }
  void Play(const std::string& path = kFilm, FilmEnd endedBy = FilmEnd::ByInput) {
    screen.Play(path, endedBy, 1, [this] { ++ended; });
  }
  // Returns the time until the film ended, or about the given limit if it still runs. This is why
  // a result above 1.9 of 2 seconds means that nothing stopped it.
  double Watch(double most = 120) {
    double time = 0;
    for (; time < most && screen.Step(0.1); time += 0.1) {
    }
    return time;
  }
};

TEST_F(Films, FillTheScreenWhileTheGameIsPaused) {
  Module<FrameBuilder>().frame.ui.vertices.resize(4);  // widgets that the film covers
  Module<FrameBuilder>().frame.ui.commands.resize(2);
  Play();
  ASSERT_TRUE(screen.Step(0.1));
  const FrameList& frame = CurrentFrame();
  ASSERT_EQ(frame.ui.commands.size(), 1u);
  const auto picture = frame.ui.commands[0].texture;
  // A copy of the pixels, since later pictures are written into the same texture.
  const auto first = picture->pixels;
  // No corner may lie between -1 and 1 on either axis, so the film leaves no uncovered edge.
  for (const std::uint32_t corner : frame.ui.indices) {
    EXPECT_GE(std::fabs(frame.ui.vertices[corner].position.x), 1);
    EXPECT_GE(std::fabs(frame.ui.vertices[corner].position.y), 1);
  }
  for (int i = 0; i < 30; ++i) screen.Step(0.1);
  EXPECT_NE(picture->pixels, first);
  EXPECT_EQ(engine.time.frame, 0u);
  EXPECT_EQ(ended, 0);
}

TEST_F(Films, EndByThemselvesOrByAnyKey) {
  Play();
  const double length = Watch();
  EXPECT_EQ(ended, 1);
  EXPECT_TRUE(screen.seen);
  EXPECT_GT(length, 5);
  const auto film = assets::Load<Film>(kFilm);
  EXPECT_NEAR(FilmReader(*film).Sound()->Length(), length, 0.5) << "sound and pictures have the same length";

  Play();
  Module<Input>().FeedKey(key::Space, true);  // pressed before the film started
  EXPECT_GT(Watch(2), 1.9);
  Module<Input>().FeedKey(key::LeftAlt, true);
  EXPECT_GT(Watch(2), 1.9);
  // The same key that was ignored above now ends the film, because it is fed while the film runs.
  Module<Input>().FeedKey(key::Space, true);
  EXPECT_LT(Watch(2), 0.2);
  EXPECT_EQ(ended, 2);
  EXPECT_FALSE(screen.seen);
  engine.Step(0.1);
  EXPECT_FALSE(Module<Input>().Pressed(key::Space)) << "the key only ends the film";

  Play(kFilm, FilmEnd::Alone);
  Watch(1);
  Module<Input>().FeedTouch(0, TouchPhase::Began, {10, 10});
  EXPECT_GT(Watch(2), 1.9);
}

TEST_F(Films, EndImmediatelyIfTheyCantBePlayed) {
  testing::internal::CaptureStderr();
  Play("Videos/none");
  // The callback runs within Play, before any step.
  EXPECT_EQ(ended, 1);
  Film damaged;
  damaged.bytes.assign(2000, 7);
  EXPECT_THROW(FilmReader{damaged}, std::runtime_error);
  damaged.bytes = assets::Load<Film>(kFilm)->bytes;
  damaged.bytes.resize(damaged.bytes.size() / 2);  // only the first half of a film
  FilmReader half(damaged);
  EXPECT_FALSE(half.PictureAt(0)->pixels.empty());
  // A time far beyond the remaining data has to finish the film instead of failing.
  half.PictureAt(1000);
  EXPECT_TRUE(half.Over());
  testing::internal::GetCapturedStderr();
  screen.watched = false;
  Play();
  EXPECT_EQ(ended, 2);
  EXPECT_FALSE(screen.Plays());
}

}  // namespace
}  // namespace engine
