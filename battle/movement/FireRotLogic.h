#pragma once

#include "battle/lockstep/FrameLogic.h"

// Turns the turret of another player's vehicle, in fixed steps, while the vehicle has a target.
class FireRotLogic final : public FrameLogic {
public:
  void Init(FrameLogicOwner& owner, int predectTurn) override {
    FrameLogic::Init(owner, predectTurn);
    owner.OnFrameLogicStateChange(*this, FrameLogicState::Begin);
  }
  ControlEvent GetLogicType() const override { return ControlEvent::HeadRot; }
  void OnTick(int deltaTime) override {
    FrameLogicOwner* owner = Owner();
    if (!IsStarted()) return;
    if (!owner || !owner->CanTickLogic(*this)) return OverLogic();
    if (const int steps = OnTickStep(deltaTime))
      owner->SetFrameLogicOwnerParamF(FrameParam::AimTargetUpdate, float(steps * m_nDoStepTickCount) / 1000);
  }
};
