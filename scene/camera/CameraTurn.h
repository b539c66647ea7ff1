#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <optional>

// Carries the camera around a point: openings and ends of battles, showrooms.
class CameraTurn {
public:
  // False, with the callback called at once, when there is nothing to turn; a turn under way then goes on.
  // Degrees and seconds.
  bool Start(float RotateAngle, float Duration, VoidFunctionCallback OnFinishCallback, bool Loop, float Delay = 0);
  void Stop();  // nobody is called
  bool Running() const { return running_; }

  // Looping turns never end and never call back. A step of 1000 s or more only places cameras, and turns nothing.
  void Step(float DeltaTime, engine::Node& camera, engine::Vec3 around);

  std::optional<engine::Vec3> scripted;  // a script's turn: its point. Otherwise it is what the camera looks at

private:
  bool running_ = false, loop_ = false;
  float angle_ = 0, duration_ = 0, time_ = 0, delay_ = 0;
  VoidFunctionCallback finished_;
};
