#pragma once

#include "battle/lockstep/FrameLogic.h"

// Moves a vehicle that is pushed and doesn't drive.
class BePushedLogic : public FrameLogic {
public:
  ControlEvent GetLogicType() const override { return ControlEvent::Push; }
  void OnTick(int /*deltaTime*/) override {}
  void Stop() {}
};
