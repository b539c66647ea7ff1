#pragma once

#include "base/Enum.h"
#include "battle/lockstep/ControlEvent.h"

#include <cstdint>

// An order to a vehicle's movement is one number: the command in the low 16 bits and, while
// MoveSettings::s_bUseMutiplyGear is on, the gear in the high 16. Gears 1 to 5 allow that many fifths of the top speed.
constexpr ControlEvent GetRealEvent(int order) { return ControlEvent(order & 0xFFFF); }
int GetRealGear(int order);            // -1 without gears
int GetOrderEvt(int gear, int order);  // the order with this gear
inline int GetOrderEvt(int gear, ControlEvent order) { return GetOrderEvt(gear, Num(order)); }

// The three independent movements of a vehicle.
enum class MotionDir : std::int32_t { None, Forward, backward, Left, Right, ShiftLeft, ShiftRight };
enum class MotionStat : std::int32_t {
  None,
  MoveAcc,
  MoveFull,
  MoveDec,
  MoveEnd,
  RotAcc,
  RotFull,
  RotDec,
  RotEnd,
  ShiftAcc,
  ShiftFull,
  ShiftDec,
  ShiftEnd
};

// One value of each, packed into the bytes of a number, as reports carry them. The fourth byte of a list of orders is
// the gear.
constexpr int PackBytes(int a, int b, int c, int d = 0) {
  return int(std::uint32_t(a & 0xFF) | std::uint32_t(b & 0xFF) << 8 | std::uint32_t(c & 0xFF) << 16 |
             std::uint32_t(d & 0xFF) << 24);
}
constexpr int GetByteFromInt(int value, int offset) { return int(std::uint32_t(value) & 0xFFu << offset) >> offset; }
