/*
 * Turns touches on a control into guarded handler calls and keeps the state that these listeners
 * share: whether events may trigger, and which fingers touch a control. A reported press enters
 * its finger in the listener's own down_ and in the shared set; release or destruction removes it.
 */
#include "ui/controls/CanvasEventListener.h"

#include "base/Guard.h"
#include "core/state/RunDatas.h"

#include <string>

using engine::Pointer;

namespace {

struct AllRelays : RunDatas<AllRelays> {
  bool bCanTriggerEvent = true;
  std::set<int> sTouchPointerIDs;
};

// Without an object the Ref is empty, which UIBinding checks before it adds handlers.
template <class L> Ref<L> ListenerOf(const Ref<engine::Node>& object) {
  if (!object) return {};
  object->GetOrAdd<engine::TouchArea>();
  return object->GetOrAdd<L>();
}

}  // namespace

Ref<CanvasSimpleEventListener> CanvasSimpleEventListener::Get(const Ref<engine::Node>& object) {
  return ListenerOf<CanvasSimpleEventListener>(object);
}
Ref<CanvasEventListener> CanvasEventListener::Get(const Ref<engine::Node>& object) {
  return ListenerOf<CanvasEventListener>(object);
}

void CanvasSimpleEventListener::Call(const IntDelegate& handler, const Pointer& pointer, std::string_view event,
                                     bool always) {
  if (!always && !AllRelays::Ins().bCanTriggerEvent) return;
  Guard(std::string(Type().name).append(event), [&] { handler(&Node(), pointer.finger, pointer.position); });
}

void CanvasSimpleEventListener::OnPress(const Pointer& pointer, bool down) {
  if (down) {
    // A press that is not reported must not enter down_, or its release would be forced through.
    if (!onDown || !AllRelays::Ins().bCanTriggerEvent) return;
    // Both sets are filled before the handler runs, so that OnDestroy knows the finger if the
    // handler removes the control.
    down_.insert(pointer.finger);
    CanvasEventListener::AddTouchFingerID(pointer.finger);
    return Call(onDown, pointer, ".OnPointerDown");
  }
  // A lifted finger is released even without a handler, and a press that was reported always gets its end.
  CanvasEventListener::RemoveTouchFingerID(pointer.finger);
  // If events are switched off while the finger is down, erase still returns 1, and `always`
  // carries onUp past the switch.
  Call(onUp, pointer, ".OnPointerUp", down_.erase(pointer.finger) > 0);
}

// Clears the shared marks without calling onUp.
void CanvasSimpleEventListener::OnDestroy() {
  for (int finger : down_) CanvasEventListener::RemoveTouchFingerID(finger);
}

bool CanvasEventListener::CanTriggerEvent() { return AllRelays::Ins().bCanTriggerEvent; }
void CanvasEventListener::SetCanTriggerEvent(bool on) { AllRelays::Ins().bCanTriggerEvent = on; }
bool CanvasEventListener::IsFingerIDTouch(int id) { return AllRelays::Ins().sTouchPointerIDs.contains(id); }
void CanvasEventListener::AddTouchFingerID(int id) { AllRelays::Ins().sTouchPointerIDs.insert(id); }
void CanvasEventListener::RemoveTouchFingerID(int id) { AllRelays::Ins().sTouchPointerIDs.erase(id); }
// Leaves each listener's down_ alone, so releases that are due are still reported.
void CanvasEventListener::ClearFingerIDs() { AllRelays::Ins().sTouchPointerIDs.clear(); }
