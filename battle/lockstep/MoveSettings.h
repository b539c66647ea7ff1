#pragma once

#include "core/state/RunDatas.h"

// Rules of movement that the battle server, or an offline battle, turns on and off. Speeds are thousandths of a unit a
// second.
struct MoveSettings : RunDatas<MoveSettings> {
  bool s_bUseTerrainPhysics = true;
  bool s_bUseJump = true;
  bool s_bUseMutiplyGear = false;  // orders carry gears
  bool s_bUsePush = false;         // vehicles push each other
  bool s_bUseDrift = false;        // turning doesn't brake
  int s_iCanPushMinSpeed = 1500;
  int s_iMaxPushSpeedPercent = 600;  // thousandths
  int s_iInitDesc = 16000;           // by which a pushed vehicle slows down, a second
  int GRAVITY = 5000;                // a second
  bool tracesOrders = false;         // logs where other players' vehicles are when they get their orders
};
