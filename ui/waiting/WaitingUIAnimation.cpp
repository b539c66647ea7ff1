/*
 * Advances the waiting ring each frame from curves read at a shared Timer.
 */
#include "ui/waiting/WaitingUIAnimation.h"

#include "engine/engine.h"
#include "engine/ui/widget.h"

#include <cmath>

// For a length of 1.6, a Timer of 2 reads the curve at 0.4. A length of 0 reads at 0, as fmod
// would give NaN.
float WaitingUIAnimation::At(const engine::Curve& curve) const {
  return curve.At(curve.Length() > 0 ? std::fmod(Timer, curve.Length()) : 0);
}

void WaitingUIAnimation::OnUpdate() {
  const float delta = engine::Time().smoothDelta;
  Timer += delta;
  engine::Vec3 angles = Node().LocalEuler();
  if (PositionYCurve) angles.z -= At(PositionYCurve) * RotateZSpeed * delta;
  if (RoteteYCurve) angles.y = At(RoteteYCurve) * RotateYSpeed;
  Node().SetLocalEuler(angles);
  const Ref<engine::Sprite> ring = FillCurve ? Node().Get<engine::Sprite>() : nullptr;
  if (!ring) return;
  ring->fillMode = engine::FillMode::Clockwise;
  ring->fillAmount = At(FillCurve) * FillAmountSpeed;
}
