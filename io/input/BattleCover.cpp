/*
 * Counts the living BattleCover objects, in total and for each effect. The constructor raises the
 * counters and the destructor lowers the same ones. Camera and controls are switched only when
 * their counter leaves or reaches zero, while the static queries read the counts on demand.
 */
#include "io/input/BattleCover.h"

#include "core/Services.h"
#include "io/input/CameraInput.h"

namespace {

struct Covers : RunDatas<Covers> {
  int all = 0, stopCamera = 0, hideControls = 0, stopKeys = 0;
};

}  // namespace

bool BattleCover::Any() { return Covers::Ins().all > 0; }
bool BattleCover::StopsKeys() { return Covers::Ins().stopKeys > 0; }
bool BattleCover::HidesControls() { return Covers::Ins().hideControls > 0; }

BattleCover::BattleCover(int effects) : effects_(effects) {
  Covers& covers = Covers::Ins();
  ++covers.all;
  // The masked value is 4 or 0; the comparison makes it 1 or 0, so that each holder counts once.
  covers.stopKeys += (effects & kStopsKeys) > 0;
  if (effects & kStopsCamera && covers.stopCamera++ == 0) CameraInput::Ins().BlockCameraAxis = true;
  if (effects & kHidesControls && covers.hideControls++ == 0) Services::Ins().ShowBattleControls(false);
}

BattleCover::~BattleCover() {
  Covers& covers = Covers::Ins();
  --covers.all;
  covers.stopKeys -= (effects_ & kStopsKeys) > 0;
  if (effects_ & kStopsCamera && --covers.stopCamera == 0) CameraInput::Ins().BlockCameraAxis = false;
  if (effects_ & kHidesControls && --covers.hideControls == 0) Services::Ins().ShowBattleControls(true);
}
