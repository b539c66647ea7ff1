#pragma once

#include "engine/component.h"
#include "engine/math/curve.h"

// Curves over time for vehicles that rock and recoil, shared by all of them. Without an instance there are no such
// movements.
class VehicleBattleCurve : public engine::Component {
public:
  static constexpr std::string_view kName = "VehicleBattleCurve";

  engine::Curve sFireTurretOffsetCurve, sFireBodyRotateCurve, sMoveForwardRotateCurve, sMoveBackwardRotateCurve,
      sHelicopterWaveCurve, sHitGroundCurve;
  float sFireTurretOffsetTime = 0, sFireBodyRotateTime = 0, sMoveForwardRotateTime = 0, sMoveBackwardRotateTime = 0,
        sHelicopterWaveCurveTime = 0, sHitGroundCurveTime = 0;
  static void Describe(auto& v) {
    using C = VehicleBattleCurve;
    v("sFireTurretOffsetCurve", &C::sFireTurretOffsetCurve);
    v("sFireTurretOffsetTime", &C::sFireTurretOffsetTime);
    v("sFireBodyRotateCurve", &C::sFireBodyRotateCurve);
    v("sFireBodyRotateTime", &C::sFireBodyRotateTime);
    v("sMoveForwardRotateCurve", &C::sMoveForwardRotateCurve);
    v("sMoveForwardRotateTime", &C::sMoveForwardRotateTime);
    v("sMoveBackwardRotateCurve", &C::sMoveBackwardRotateCurve);
    v("sMoveBackwardRotateTime", &C::sMoveBackwardRotateTime);
    v("sHelicopterWaveCurve", &C::sHelicopterWaveCurve);
    v("sHelicopterWaveCurveTime", &C::sHelicopterWaveCurveTime);
    v("sHitGroundCurve", &C::sHitGroundCurve);
    v("sHitGroundCurveTime", &C::sHitGroundCurveTime);
  }

  // The running battle's; the first request puts it into the scene.
  static Ref<VehicleBattleCurve> Instance();
};

// An animation that plays such a curve once.
class RockAnimation {
public:
  using Curve = engine::Curve VehicleBattleCurve::*;
  using Length = float VehicleBattleCurve::*;
  constexpr RockAnimation(Curve curve, Length length) : curve_(curve), length_(length) {}

  void Restart() {  // not when it has only just begun
    if (time_ > 1) time_ = 0;
  }
  void Begin() { time_ = 0; }
  float Advance(float seconds);  // the curve's value now
  bool Running() const;

private:
  Curve curve_;
  Length length_;
  float time_ = 10;
};
