#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <array>
#include <optional>

// Controls that the tutorial disables, and whether it waits for the player. Only used in the tutorial.
struct DrivingGuide : RunDatas<DrivingGuide> {
  bool IsGuidePause = false;                                        // the battle is paused until they drive on
  bool IsForbidJoystickUp = false, IsForbidJoystickDown = false;    // throttle, by finger
  bool IsForbidKeyCodeDownW = false, IsForbidKeyCodeDownS = false;  // throttle, by keys
  bool IsForbidKeyCodeA = false, IsForbidKeyCodeD = false;          // turning and sliding to the left and right
  bool IsForbidKickOff = false;                                     // the scope
  std::array<bool, 3> IsForbidSkill{};                              // the weapons, by their slots
  static bool Forbids(bool DrivingGuide::* what);
  static bool ForbidsSkill(int slot);

  // How far to the right they may turn the view, from where they began: headings in degrees. Empty: all around.
  std::optional<float> RightSlideFireRotate;
  float CacheCameraFollowAngle = 0;

  VoidFunctionCallback OnStop;  // releases the driving controls
};
