#include "ui/controls/UIEventListener.h"

#include "base/Clock.h"
#include "core/state/RunDatas.h"
#include "engine/input.h"
#include "engine/ui/controls/spending_button.h"
#include "net/wait/AnswerWait.h"
#include "ui/Refreshing.h"
#include "ui/UISoundPlayer.h"
#include "ui/controls/GamePointEventListener.h"
#include "ui/controls/TipReading.h"

#include <algorithm>
#include <vector>

using engine::Pointer;

struct UIEventListener::All : RunDatas<All> {
  bool canTrigger = false;  // until the resources are ready
  double lastClick = -10;   // time of the last click on any listener
  std::vector<Ref<UIEventListener>> guided;
};

Ref<UIEventListener> UIEventListener::Get(const Ref<engine::Node>& object) {
  if (!object) return {};
  object->GetOrAdd<engine::TouchArea>();
  return object->GetOrAdd<UIEventListener>();
}

bool UIEventListener::CanTriggerEvent() { return All::Ins().canTrigger; }
void UIEventListener::SetCanTriggerEvent(bool on) { All::Ins().canTrigger = on; }
void UIEventListener::ResetClickSpaceTime(float seconds) { clickSpaceTime_ = engine::Clamp(seconds, 0.2f, 2.0f); }

// ---- function guide

void UIEventListener::SetGuideStepId(int step) {
  guideStepId_ = step;
  auto& guided = All::Ins().guided;
  std::erase(guided, Ref<UIEventListener>(this));
  if (step != -1) guided.push_back(this);
}

void UIEventListener::ClearAllListenerBindingGuideId() {
  for (const Ref<UIEventListener>& listener : std::exchange(All::Ins().guided, {}))
    if (listener) listener->guideStepId_ = -1;
}

std::string UIEventListener::GetHierarchyAllPath(const Ref<engine::Node>& object) {
  if (!object) return {};
  const Ref<engine::Node> above = object->Parent();
  return above ? GetHierarchyAllPath(above) + "/" + object->name : object->name;
}

// ---- events

bool UIEventListener::Listens() const {
  const Ref<engine::TouchArea> area = Node().Get<engine::TouchArea>();
  return All::Ins().canTrigger && area && area->Enabled() && !HeldButton::Is(Node());
}

// What a hover, a tooltip or a selection has begun also ends while a screen is on its way.
static constexpr bool IsEnd(bool begins) { return !begins; }
template <class... A> static constexpr bool IsEnd(const A&...) { return false; }

template <class... T, class... A>
void UIEventListener::Call(const Callback<void(Ref<engine::Node>, T...)>& handler, A&&... values) {
  if (handler && (IsEnd(values...) || Listens())) handler(&Node(), std::forward<A>(values)...);
}

void UIEventListener::OnClick(const Pointer&) {
  // Before the handlers: one that opens a screen blocks the input, and blocked clicks aren't reported.
  if (const auto reports = Node().Get<GamePointEventListener>()) reports->Report();
  if (TipReading::Ins().EndsNow()) return;
  auto& shared = All::Ins();
  const double now = Clock::Now();
  if (now - shared.lastClick < clickSpaceTime_ || !engine::SpendingButton::IsRead(Node())) return;
  shared.lastClick = now;  // even if this listener has no handler
  if ((onClick || onPress) && Listens()) UISoundPlayer::PlayClickSound(&Node());
  if (!onClick) return;
  Refreshing::Ins().returned = false;
  engine::SpendingButton::Tapped();
  Call(ReplaceClickHandler ? ReplaceClickHandler : onClick);
}

void UIEventListener::OnPress(const Pointer&, bool down) {
  // a handler that got the press also gets its end, even if the listener was disabled in the meantime
  const bool due = !down && pressed_ > 0;
  if (due) --pressed_;
  if (!onPress || (!due && !Listens())) return;
  if (ReplaceClickHandler && !due) {
    if (down && !onClick) ReplaceClickHandler(&Node());
    return;
  }
  if (down) {
    ++pressed_;
    Refreshing::Ins().returned = false;
  }
  onPress(&Node(), down);
}

bool UIEventListener::OnWheel(float steps) {
  Call(onScroll, steps);
  return bool(onScroll);
}

void UIEventListener::OnKey(int code) {
  if (code == engine::key::Return || code == engine::key::KeypadEnter) Call(onSubmit);
  Call(onKey, code);
}
