#include "io/input/BattleCover.h"

#include "core/Services.h"
#include "io/input/CameraInput.h"

namespace {

struct Covers : RunDatas<Covers> {
  int all = 0, stopCamera = 0, hideControls = 0;
};

}  // namespace

bool BattleCover::Any() { return Covers::Ins().all > 0; }

BattleCover::BattleCover(Effects effects) : effects_(effects) {
  Covers& covers = Covers::Ins();
  ++covers.all;
  if (effects & kStopsCamera && covers.stopCamera++ == 0) CameraInput::Ins().BlockCameraAxis = true;
  if (effects & kHidesControls && covers.hideControls++ == 0) Services::Ins().ShowBattleControls(false);
}

BattleCover::~BattleCover() {
  Covers& covers = Covers::Ins();
  --covers.all;
  if (effects_ & kStopsCamera && --covers.stopCamera == 0) CameraInput::Ins().BlockCameraAxis = false;
  if (effects_ & kHidesControls && --covers.hideControls == 0) Services::Ins().ShowBattleControls(true);
}
