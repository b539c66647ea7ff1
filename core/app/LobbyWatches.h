#pragma once

#include "core/state/RunDatas.h"

// Lowers the graphics quality, once on each device, when the lobby runs slowly for 15 s: at most 20 frames a second on
// average.
class SlowFrameWatch : public RunDatas<SlowFrameWatch> {
public:
  void Start(bool on);
  void NextFrame();

private:
  void Begin(double at);
  bool on_ = false, asking_ = false;
  double begin_ = 0;  // of the 15 s; ahead of now during a pause
  double sum_ = 0;
  int frames_ = 0;
};

// Looks every 20 s for new resources on the server, while the player is in the lobby, and starts their download once
// the main screen is in sight.
class ResourceUpdateWatch : public RunDatas<ResourceUpdateWatch> {
public:
  void NextFrame();

private:
  bool checking_ = false, found_ = false;
  double next_ = 20;
};
