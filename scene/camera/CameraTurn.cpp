/*
 * Turns the camera at a steady rate around the upright axis through a point, once Start has set
 * the angle and time and for as long as Step is called.
 */
#include "scene/camera/CameraTurn.h"

#include <algorithm>

bool CameraTurn::Start(float RotateAngle, float Duration, VoidFunctionCallback OnFinishCallback, bool Loop,
                       float Delay) {
  if (RotateAngle <= 0.1f || Duration <= 0.1f) {
    OnFinishCallback();
    return false;
  }
  running_ = true;
  loop_ = Loop;
  angle_ = RotateAngle;
  duration_ = Duration;
  time_ = 0;
  delay_ = Delay;
  finished_ = std::move(OnFinishCallback);
  return true;
}

void CameraTurn::Stop() {
  running_ = loop_ = false;
  scripted.reset();
}

void CameraTurn::Step(float DeltaTime, engine::Node& camera, engine::Vec3 around) {
  if (!running_) return;
  if (DeltaTime >= 1000) DeltaTime = 0;
  delay_ -= DeltaTime;
  if (delay_ > 0) return;
  // The last step is cut short to end at the exact angle: 1.95 s into 2 s, a step of 0.1 counts as
  // 0.05.
  if (!loop_) DeltaTime = std::min(DeltaTime, duration_ - time_);
  time_ += DeltaTime;
  const engine::Quat turn = engine::AngleAxis(DeltaTime * angle_ / duration_, engine::kUp);
  camera.SetPose(around + turn * (camera.Position() - around), turn * camera.Rotation());
  if (loop_ || time_ < duration_) return;
  // Stopping comes before the callback, or it would end a turn that the callback starts.
  Stop();
  std::exchange(finished_, {})();  // it may begin the next one
}
