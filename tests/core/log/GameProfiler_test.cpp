/*
 * Values added between BeginProfiler and EndProfiler become one line per key in a file, with a
 * column for each sample that EndSample closes.
 */
#include "core/log/GameProfiler.h"

#include "base/Files.h"
#include "engine/engine.h"

#include <gtest/gtest.h>

TEST(GameProfiler, WritesALineForEachKey) {
  engine::Engine engine;
  GameProfiler& profiler = GameProfiler::Ins();
  profiler.AddProfiler("early", 1);
  profiler.BeginProfiler();
  profiler.AddProfiler("frame", 1.5f);
  profiler.EndSample();
  profiler.AddProfiler("frame", 9);
  // Within a sample the last value wins, so 9 is not written.
  profiler.AddProfiler("frame", 2);
  profiler.AddProfiler("load", 3);
  profiler.EndSample();
  EXPECT_EQ(GameUtil::GetStringFromFile(profiler.EndProfiler()), "frame,1.5,2,\nload,3,\n");
  profiler.AddProfiler("late", 1);
  profiler.EndSample();
  profiler.BeginProfiler();
  EXPECT_EQ(GameUtil::GetStringFromFile(profiler.EndProfiler()), "");
}
