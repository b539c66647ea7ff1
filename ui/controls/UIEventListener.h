#pragma once

#include "base/Param.h"
#include "engine/ui/touch_router.h"

#include <string>

// Turns what the player does to a widget into calls of the handlers that screens attach:
//
//   UIEventListener::Get(mButton)->onClick += {this, &MyUILogic::OnClickButton};
//
// All listeners share a switch, which is off while a screen is on its way, and the time of the last click.
class UIEventListener : public engine::Component, public engine::TouchHandler {
public:
  static constexpr std::string_view kName = "UIEventListener";
  using VoidDelegate = Callback<void(Ref<engine::Node>)>;
  using BoolDelegate = Callback<void(Ref<engine::Node>, bool)>;
  using FloatDelegate = Callback<void(Ref<engine::Node>, float)>;
  using VectorDelegate = Callback<void(Ref<engine::Node>, engine::Vec2)>;
  using ObjectDelegate = Callback<void(Ref<engine::Node>, Ref<engine::Node>)>;
  using KeyCodeDelegate = Callback<void(Ref<engine::Node>, int)>;

  // The object's listener; added when it has none, with a touch area as large as its widget.
  static Ref<UIEventListener> Get(const Ref<engine::Node>& object);

  VoidDelegate onSubmit, onClick, onDoubleClick;
  BoolDelegate onHover, onPress, onSelect, onTooltip;
  FloatDelegate onScroll;  // steps of the wheel
  VoidDelegate onDragStart, onDragEnd;
  VectorDelegate onDrag;               // units since the last frame
  VoidDelegate onDragOver, onDragOut;  // a dragged object enters or leaves this one
  ObjectDelegate onDrop;               // the second argument is the dropped object
  KeyCodeDelegate onKey;
  VoidDelegate ReplaceClickHandler;  // of a feature that is locked: takes the clicks instead
  Param parameter;                   // any data that the screen wants to attach

  static bool CanTriggerEvent();
  static void SetCanTriggerEvent(bool on);

  // The step of the function guide that waits for this widget; -1: none.
  int GuideStepId() const { return guideStepId_; }
  void SetGuideStepId(int step);
  static void ClearAllListenerBindingGuideId();

  static std::string GetHierarchyAllPath(const Ref<engine::Node>& object);  // "Camera/EmailFrame/CloseButton"

  // ---- Nothing in the game calls what follows.
  void ResetClickSpaceTime(float seconds);  // minimum time between two clicks: 0.2 … 2

private:
  struct All;  // data that all listeners share
  bool Listens() const;
  template <class... T, class... A> void Call(const Callback<void(Ref<engine::Node>, T...)>& handler, A&&... values);

  void OnPress(const engine::Pointer&, bool down) override;
  void OnClick(const engine::Pointer&) override;
  void OnDoubleClick(const engine::Pointer&) override { Call(onDoubleClick); }
  void OnHover(bool over) override { Call(onHover, over); }
  bool OnTooltip(bool show) override {
    Call(onTooltip, show);
    return bool(onTooltip);
  }
  bool OnWheel(float steps) override;
  bool TakesDrag(engine::Vec2) const override { return onDragStart || onDrag || onDragEnd; }
  void OnDragStart(const engine::Pointer&) override { onDragStart(&Node()); }
  void OnDrag(const engine::Pointer& pointer) override { onDrag(&Node(), pointer.delta); }
  void OnDragEnd(const engine::Pointer&) override { onDragEnd(&Node()); }
  void OnDragOver(engine::Node&) override { Call(onDragOver); }
  void OnDragOut(engine::Node&) override { Call(onDragOut); }
  void OnDrop(engine::Node& held) override { Call(onDrop, &held); }
  void OnSelect(bool selected) override { Call(onSelect, selected); }
  void OnKey(int code) override;

  float clickSpaceTime_ = 0.333f;
  int guideStepId_ = -1;
  int pressed_ = 0;  // fingers whose release hasn't been reported yet
};
