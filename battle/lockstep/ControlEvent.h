#pragma once

#include <cstdint>

namespace ControlDefine {

// The orders that drive a vehicle. One travels as an int: the event in the low 16 bits, the gear in the high 16.
enum class ControlEvent : std::int32_t {
  None,
  ForwardBegin,
  ForwardEnd,
  BackwardBegin,
  BackwardEnd,
  LeftBegin,
  LeftEnd,
  RightBegin,
  RightEnd,
  ShiftLeftBegin,
  ShiftLeftEnd,
  ShiftRightBegin,
  ShiftRightEnd,
  HalfForwardBegin,
  // From here on they name kinds of actions and logics.
  MoveAndRot,
  HeadRot,
  SkillCast,
  AimedTarget,
  PathMove,
  MoveControl,
  Push,
  Count
};

}  // namespace ControlDefine

using ControlDefine::ControlEvent;
