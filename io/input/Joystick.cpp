/*
 * Reads the shared Joystick record for its callers and turns it into a finger, a gear or a turn,
 * and resets it when the controls are let go.
 */
#include "io/input/Joystick.h"

#include "engine/input.h"
#include "ui/controls/CanvasEventListener.h"

int Joystick::GetTouchID() {
  const engine::Touch* newest = nullptr;
  for (const engine::Touch& touch : engine::Module<engine::Input>().Touches())
    if (Ins().drives && Ins().drives(touch) && touch.phase < engine::TouchPhase::Ended &&
        (!newest || touch.press > newest->press))
      newest = &touch;
  return newest ? newest->finger : -1;
}

int Joystick::GetMoveSpeedFlag() {
  const float value = Ins().MoveSpeedFlagValue;
  int gear = 0;
  // Each threshold reached adds a gear: 0.5 passes 0.01, 0.2 and 0.4, which gives 3.
  for (const float step : {0.01f, 0.2f, 0.4f, 0.6f, 0.8f}) gear += value >= step;
  return gear;
}

int Joystick::GetCachedRotateOp() {
  if (Ins().RotateState == 0) return 0;
  return Ins().RotateState < 0 ? 1 : 2;
}

void Joystick::ResetJoystick(bool bClearPosition) {
  CanvasEventListener::ClearFingerIDs();
  if (bClearPosition) Ins().JoystickPosition = {};
}
