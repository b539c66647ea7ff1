/*
 * Plays curves from one shared set, which Instance loads when first asked. If loading fails
 * nothing is stored, so the next call tries again.
 */
#include "battle/visual/VehicleBattleCurve.h"

#include "core/state/RunDatas.h"
#include "resources/ResourceSubsystem.h"
#include "scene/BattleRoot.h"

namespace {
struct Current : RunDatas<Current> {
  Ref<VehicleBattleCurve> curve;
};
}  // namespace

Ref<VehicleBattleCurve> VehicleBattleCurve::Instance() {
  Current& current = Current::Ins();
  if (current.curve) return current.curve;
  if (const auto curves =
          ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>("Vehicles/Common/VehicleBattleCurve"))
    current.curve = engine::Clone(*curves->Root(), BattleRoot())->Get<VehicleBattleCurve>();
  return current.curve;
}

bool RockAnimation::Running() const {
  const auto curves = VehicleBattleCurve::Instance();
  // Runs 0.1 s beyond the stated length, so that a long frame doesn't cut off the curve's end.
  return curves && time_ < curves.get()->*length_ + 0.1f;
}

float RockAnimation::Advance(float seconds) {
  // A finished animation adds nothing, and its time stands still.
  if (!Running()) return 0;
  time_ += seconds;
  return (VehicleBattleCurve::Instance().get()->*curve_).At(time_);
}
