/*
 * Checks that the bar fills up before it enters a new level, and that it stays full at the highest
 * one.
 */
#include "widgets/growth/LevelBar.h"

#include <gtest/gtest.h>

TEST(LevelBar, RunsFullBeforeItBeginsTheNextLevel) {
  LevelBar bar;
  bar.To(3.4f, 10);
  bar.Jump();
  EXPECT_NEAR(bar.Share(), 0.4f, 0.001f);
  bar.To(4.25f, 10);
  // From 3.4 to 4.25 the share must pass 0.9 on its way; sliding straight from 0.4 to 0.25 it
  // never would.
  float fullest = 0;
  while (bar.Step(0.02f)) fullest = std::max(fullest, bar.Share());
  EXPECT_GT(fullest, 0.9f);
  EXPECT_NEAR(bar.Share(), 0.25f, 0.001f);
  bar.To(10, 10);
  bar.Jump();
  EXPECT_EQ(bar.Share(), 1) << "the highest level is full";
}
