#include "io/input/Joystick.h"

#include "ui/controls/CanvasEventListener.h"

int Joystick::GetMoveSpeedFlag() {
  const float value = Ins().MoveSpeedFlagValue;
  int gear = 0;
  for (const float step : {0.01f, 0.2f, 0.4f, 0.6f, 0.8f}) gear += value >= step;
  return gear;
}

int Joystick::GetCachedRotateOp() {
  if (Ins().RotateState == 0) return 0;
  return Ins().RotateState < 0 ? 1 : 2;
}

void Joystick::ResetJoystick(bool bClearPosition) {
  Ins().JoystickTouchID = -1;
  CanvasEventListener::ClearFingerIDs();
  if (bClearPosition) Ins().JoystickPosition = {};
}
