#pragma once

#include "base/Clock.h"
#include "core/state/RunDatas.h"

// The game's clocks, read through GameManager, in seconds. They don't change within a frame.
class FrameClock : public RunDatas<FrameClock> {
public:
  void Wake();  // when the program continues after a pause
  void NextFrame();
  double Realtime() const { return realtime_ > 0 ? realtime_ : Clock::Now() - start_; }
  float RealDelta() const { return realDelta_; }

  void UpdateShaders();
  float shaderTime = 0, shaderTime01 = 0;
  double StageTime() const { return Realtime() - stageBegan; }  // since the battle's scene, or the hall's, was loaded
  double stageBegan = 0;

private:
  double start_ = Clock::Now(), realtime_ = 0, previous_ = 0;
  float realDelta_ = 0;
};
