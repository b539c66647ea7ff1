/*
 * Checks the order of the start and end callbacks when Play reports at once, when it waits for
 * Update, and after Exit, where the end alone comes immediately. The received string grows through
 * the whole test.
 */
#include "io/video/VideoPlayerSubSystem.h"

#include "engine/engine.h"
#include "engine/video/film_screen.h"

#include <gtest/gtest.h>

using enum EFullScreenMovieControlMode;

// These videos don't exist, so each ends immediately.
TEST(VideoPlayerSubSystem, ReportsTheEndImmediatelyOrInTheThirdFrame) {
  engine::Engine engine;
  engine::Module<engine::FilmScreen>().watched = true;
  testing::internal::CaptureStderr();
  VideoPlayerSubSystem videos;
  std::string received;
  const VoidFunctionCallback start = [&] { received += "start "; }, end = [&] { received += "end "; };
  videos.Play("none1.mp4", CancelOnInput, start, end, false);
  EXPECT_EQ(received, "start end ");
  videos.Play("none1.mp4", CancelOnInput, start, [&] { videos.Play("none2.mp4", CancelOnInput, {}, end, true); }, true);
  videos.Update();
  videos.Update();
  EXPECT_EQ(received, "start end start ");
  // The first of these is the third update for none1, whose end callback starts none2; the other
  // two are none2's first and second.
  for (int i = 0; i < 3; ++i) videos.Update();
  EXPECT_EQ(received, "start end start ") << "the second video waits for its own frames";
  videos.Update();
  EXPECT_EQ(received, "start end start end ");
  videos.Exit();
  videos.Play("none1.mp4", CancelOnInput, start, end, true);
  EXPECT_EQ(received, "start end start end end ");
  testing::internal::GetCapturedStderr();
}
