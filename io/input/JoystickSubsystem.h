#pragma once

#include "core/app/ISubsystem.h"
#include "core/stage/StageType.h"
#include "engine/math/types.h"
#include "engine/node.h"

namespace engine {
class ScrollView;
class Widget;
}  // namespace engine

// Leads screens with a game pad: the left stick moves a cursor, which taps with the lower button; the triggers scroll
// the list below it, and the right bumper goes back.
//
// This edition doesn't support game pads: they never count as connected, and keys can't be assigned.
class JoystickSubsystem : public ISubsystem {
public:
  bool IsConnected() const { return connected; }
  bool IsCanUseJoystick() const { return false; }

  void SwitchStage(StageType stage);             // battles and the tutorial have no cursor
  void ShowMouse(const Ref<engine::Node>& Obj);  // unless a screen over them needs it
  void HideMouse(const Ref<engine::Node>& Obj);

  void Update() override;

protected:
  bool connected = false;

private:
  void CreateMouse();
  void MouseMove();
  void Tap() const;
  void Scroll();
  void PopHelp();
  engine::Vec2 MousePosition() const;  // pixels from the bottom left

  StageType mStageTyp = StageType_None;
  bool mIsShowMouse = true, mIsPopHelp = false;
  Ref<engine::Node> mMouseRoot, mMouseTrans, mJoystickHelpBG;
  Ref<engine::ScrollView> mSelectUIScroll;
  float mSpeed = 0, mScrollMoveSpeed = 0;
};
