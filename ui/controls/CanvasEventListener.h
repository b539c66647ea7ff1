#pragma once

#include "engine/ui/touch_router.h"

#include <set>

// Listeners of the controls over a battle. Their handlers get the finger and its position, in pixels from the bottom
// left. Together they know which fingers touch a control, so that these don't turn the camera.
class CanvasSimpleEventListener : public engine::Component, public engine::TouchHandler {
public:
  static constexpr std::string_view kName = "CanvasSimpleEventListener";
  using IntDelegate = Callback<void(Ref<engine::Node>, int finger, engine::Vec2 position)>;

  // The object's listener; added when it has none, with a touch area as large as its widget.
  static Ref<CanvasSimpleEventListener> Get(const Ref<engine::Node>& object);

  IntDelegate onClick, onDown, onUp;

  void OnDestroy() override;

protected:
  void Call(const IntDelegate& handler, const engine::Pointer& pointer, std::string_view event, bool always = false);

private:
  void OnPress(const engine::Pointer& pointer, bool down) override;
  void OnClick(const engine::Pointer& pointer) override { Call(onClick, pointer, ".OnPointerClick"); }

  std::set<int> down_;  // fingers whose release is still due
};

class CanvasEventListener : public CanvasSimpleEventListener {
public:
  static constexpr std::string_view kName = "CanvasEventListener";
  static Ref<CanvasEventListener> Get(const Ref<engine::Node>& object);

  IntDelegate onBeginDrag, onDrag, onEndDrag;

  static bool CanTriggerEvent();
  static void SetCanTriggerEvent(bool on);

  // Fingers that touch a control with a press handler.
  static bool IsFingerIDTouch(int id);
  static void AddTouchFingerID(int id);
  static void RemoveTouchFingerID(int id);
  static void ClearFingerIDs();

private:
  bool TakesDrag(engine::Vec2) const override { return onBeginDrag || onDrag || onEndDrag; }
  void OnDragStart(const engine::Pointer& pointer) override { Call(onBeginDrag, pointer, ".onBeginDrag"); }
  void OnDrag(const engine::Pointer& pointer) override { Call(onDrag, pointer, ".OnDrag"); }
  void OnDragEnd(const engine::Pointer& pointer) override { Call(onEndDrag, pointer, ".onEndDrag"); }
};
