#pragma once

#include "base/Callback.h"
#include "engine/math/types.h"

#include <vector>

// Moves the gun's aim over all targets that it hits, from one end of the board to the other. The next time it moves
// back.
class NewTurntableAnimation {
public:
  struct Target {
    int index;
    engine::Vec2 place;
  };
  static constexpr float kSpeed = 900;  // units a second

  void StartAnimation(std::vector<Target> targets, engine::Vec2 from, engine::Vec2 to);
  void Reset() { mWay.clear(); }  // stops immediately, without a callback
  bool IsRunning() const { return !mWay.empty(); }
  void Update(float seconds);

  TFunctionCallback<int> TargetOnShootHandler;             // called once for each target when the aim reaches it
  TFunctionCallback<engine::Vec2> AnimationOnMoveHandler;  // with the current aim
  VoidFunctionCallback AnimationOnStopHandler;

private:
  std::vector<Target> mWay;  // remaining targets; the last entry is the end of the board, with index -1
  engine::Vec2 mAim;
  bool mIsForward = true;  // direction of the next sweep
};
