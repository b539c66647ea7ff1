#pragma once

#include "engine/component.h"
#include "engine/math/curve.h"

// Turns and fills the ring of the waiting overlay. Each curve repeats by itself.
class WaitingUIAnimation : public engine::Component {
public:
  static constexpr std::string_view kName = "WaitingUIAnimation";
  float RotateZSpeed = 200;  // degrees a second
  float RotateYSpeed = -1;
  float FillAmountSpeed = 1;
  engine::Curve PositionYCurve{{{0, 1}, {1, 1}}};  // of the turn
  engine::Curve RoteteYCurve;                      // degrees around the upright axis
  engine::Curve FillCurve{{{0, 0.15f}, {0.8f, 0.75f}, {1.6f, 0.15f}}};

  void OnEnable() override { Timer = 0; }
  void OnUpdate() override;

private:
  float At(const engine::Curve& curve) const;
  float Timer = 0;
};
