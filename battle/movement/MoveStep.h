#pragma once

#include "engine/math/types.h"

// The planned movement of a vehicle in one game frame.
struct MoveStep {
  engine::Vec3 from, to;
  int fromRot = 0, toRot = 0;  // headings, thousandths of a degree
  engine::Vec3 Way() const { return to - from; }
};

// What stopped or moved a vehicle on its way: it becomes a SyncCollisionAction, which has the codes.
struct ColSendInfo {
  engine::Vec3 pos;
  int rot = 0;
  int moveSpeed = 0, rotSpeed = 0, shiftSpeed = 0;
  int colliderID = -2;
  engine::Vec3 hitNormal = {};
};

// Headings in thousandths of a degree: from 0 to below 360000.
constexpr int FitRotRange(int rot) {
  rot %= 360000;
  return rot < 0 ? rot + 360000 : rot;
}
