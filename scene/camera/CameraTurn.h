#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <optional>

// Moves the camera around a point: at the start and end of battles, in showrooms.
class CameraTurn {
public:
  // False, with the callback called at once, if there is nothing to turn; a running turn then continues. Degrees and
  // seconds.
  bool Start(float RotateAngle, float Duration, VoidFunctionCallback OnFinishCallback, bool Loop, float Delay = 0);
  void Stop();  // without a callback
  bool Running() const { return running_; }

  // Looping turns never end and never call back. A step of 1000 s or more only places cameras, and turns nothing.
  void Step(float DeltaTime, engine::Node& camera, engine::Vec3 around);

  std::optional<engine::Vec3> scripted;  // a script's turn: its point. Otherwise it is what the camera looks at

private:
  bool running_ = false, loop_ = false;
  float angle_ = 0, duration_ = 0, time_ = 0, delay_ = 0;
  VoidFunctionCallback finished_;
};
