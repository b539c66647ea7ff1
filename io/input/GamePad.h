#pragma once

#include "engine/engine.h"
#include "engine/input.h"

// A button of the first game pad: `GetJoystickLT()` is true while it is held, `.Down()` in the frame in which it was
// pressed.
struct PadButton {
  int KeyCode;
  bool operator()() const { return engine::Module<engine::Input>().Held(KeyCode); }
  bool Down() const { return engine::Module<engine::Input>().Pressed(KeyCode); }
};

inline constexpr PadButton GetJoystickLeftBtn{engine::key::Pad}, GetJoystickDownBtn{351}, GetJoystickRightBtn{352},
    GetJoystickUpBtn{353};                                          // on the right side
inline constexpr PadButton GetJoystickLT{354}, GetJoystickRT{355};  // triggers
inline constexpr PadButton GetJoystickLB{356}, GetJoystickRB{357};  // bumpers
inline constexpr PadButton GetJoystickOption{359};
inline constexpr PadButton GetJoystickLeftAxis{360}, GetJoystickRightAxis{361};  // sticks, pressed
// The cross. All four are one key, so a registry of keys has room for one of them.
inline constexpr PadButton GetJoystickUp{369}, GetJoystickLeft{369}, GetJoystickDown{369}, GetJoystickRight{369};
