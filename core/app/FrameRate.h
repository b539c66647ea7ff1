#pragma once

#include "core/state/RunDatas.h"

// How fast the game runs, sampled in windows of 0.1 s while recording is on. Read through GameManager.
class FrameRate : public RunDatas<FrameRate> {
public:
  void NextFrame();
  void Reset();

  bool record = false;
  float last = 0, average = 0;  // frames a second: of the last window, and since the last reset

private:
  float windowLeft_ = 0;  // seconds
  double windowSum_ = 0, samplesSum_ = 0;
  int windowFrames_ = 0, samples_ = 0;
};
