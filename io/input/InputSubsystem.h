#pragma once

#include "base/Callback.h"
#include "core/app/ISubsystem.h"
#include "engine/node.h"

#include <cstdint>
#include <string>

using GameObjectFunctionCallback = Callback<void(Ref<engine::Node>)>;

// Key handlers. Screens register their keys when they are created, and the next scene switch removes them all:
//
//   InputSubsystem::RegisteKeycodeFunc('q', {this, &Pad::OnShiftLeftDown}, {this, &Pad::OnShiftLeftUp});
//
// Codes are those of engine/input.h. What turns the camera is in CameraInput.h, the game pad's buttons are in
// GamePad.h.
class InputSubsystem final : public ISubsystem {
public:
  // ---- keys. The first handler that is registered for a key keeps it as long as its owner exists. The callbacks get
  // no object.
  static void RegisteKeycodeFunc(int Key, GameObjectFunctionCallback Down, GameObjectFunctionCallback Up = {},
                                 GameObjectFunctionCallback Press = {});  // Press: each frame while it is held
  static void ClearKeycodeFunctions();

  // While any key is registered here, only these are served: a chat or guide keeps the others from the battle. A
  // handler that was called for pressing a key is still called for its release.
  static void RegisteDisableAllKeycodeFunc(int IgnoreKey);
  static void UnRegisteDisableAllKeycodeFunc();
  static bool IsExistIgnoreFuncsing(int Key);

  // ---- the game pad's stick
  enum class EAxis : std::int32_t {
    AxisTrun,  // the whole stick, each frame while it is off its centre
    L_HorizontalLeft,
    L_HorizontalRight,
    L_VerticalUp,
    L_VerticalDown,  // the start and end of one direction
  };
  using OnAxisCallback = Callback<void(Ref<engine::Node>, float h, float v)>;
  // They get the object, and only while it is active.
  static void RegisteAxisFunc(EAxis Axis, Ref<engine::Node> Obj, OnAxisCallback Down, OnAxisCallback Up);
  static void RegisteAxisFunc(EAxis Axis, Ref<engine::Node> Obj, GameObjectFunctionCallback Down,
                              GameObjectFunctionCallback Up);

  // ---- the state of this frame
  static bool GetKeyDown(int Key);
  // The press that holds a key (engine/input.h), or 0 while none does or the key isn't served.
  static std::uint32_t PressOf(int Key);

  // ---- the mouse. A battle captures it for aiming unless the cursor is needed: by a screen or BattleCover over the
  // battle, while the player holds Alt, or by another program.
  static void LockCursor(bool lock);
  static bool IsVisibleCursor();

  void Init() override;
  void Update() override;

  // ---- Nothing in the game calls what follows.
  static void ExecuteKeyEvent(int Key, bool Down, bool Up);  // as if the key had been pressed or released now
  static std::string DebugPrintRegisteKeycodeFunc();         // for people: the keys, the exceptions, the screen's size
};
