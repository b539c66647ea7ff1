#pragma once

#include "battle/lockstep/FrameLogic.h"

// Moves a bullet in the battle's time, in whole steps of 5 ms. It is never set back.
class BulletUpdateLogic final : public FrameLogic {
public:
  ControlEvent GetLogicType() const override { return ControlEvent(-1); }
  void OnTick(int deltaTime) override {
    if (!IsStarted()) return;
    if (!Owner() || !Owner()->CanTickLogic(*this)) return OverLogic();
    if (const int steps = OnTickStep(deltaTime); steps > 0)
      Owner()->SetFrameLogicOwnerParamF(FrameParam::BulletUpdate, float(steps * m_nDoStepTickCount) / 1000);
  }
};
