#include "net/wait/AnswerWait.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "engine/engine.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/touch.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

// ---- AnswerWait: a screen's own requests

void AnswerWait::Holds(const Ref<engine::Node>& button) {
  std::erase_if(mButtons, [](const auto& one) { return !one; });  // buttons of destroyed cells
  if (!button || std::ranges::find(mButtons, button) != mButtons.end()) return;
  mButtons.push_back(button);
  if (mRunning) button->GetOrAdd<HeldButton>()->Hold();
}

bool AnswerWait::SendMessage(const MessageObject& request) {
  if (Waits()) return false;
  Around([&] { NetSubsystem::Send(request); });
  if (!mRunning) throw std::logic_error(Format("{0}/{1} has no answers in commands.tsv", request.CmdType, request.Cmd));
  return true;
}

void AnswerWait::Around(const std::function<void()>& send) {
  End();
  mRunning = OpenRequests::Ins().During(send, [this] { End(); });
  if (!mRunning) return;
  mSince = Clock::Now();
  TimerSubsystem::After(kLongest, {*this, [this, wait = std::weak_ptr(mRunning)] {
                                     if (!wait.expired()) End();
                                   }});
  for (const Ref<engine::Node>& button : mButtons)
    if (button) button->GetOrAdd<HeldButton>()->Hold();
  changed();
}

// A change of the scene cancels timers, so stores that wait look at the time, too.
bool AnswerWait::Waits() const { return mRunning && Clock::Now() - mSince < kLongest; }

void AnswerWait::End() {
  if (!std::exchange(mRunning, nullptr)) return;
  for (const Ref<engine::Node>& button : mButtons)
    if (const auto held = button ? button->Get<HeldButton>() : nullptr) held->Release();
  changed();
}

// ---- HeldButton: a blocked button

bool HeldButton::Is(const engine::Node& button) {
  const auto held = button.Get<HeldButton>();
  return held && held->waits > 0;
}

void HeldButton::Hold() {
  if (++waits == 1) mSeconds = 0;
}
void HeldButton::Release() {
  if (waits == 0 || --waits > 0) return;
  Look(false);
  if (const auto spending = Node().Get<engine::SpendingButton>()) spending->Restart();
}

void HeldButton::OnStart() {
  if (!waits) Look(false);  // a copy of a blocked button
}

void HeldButton::OnUpdate() {
  constexpr float kLong = 0.3f;  // s; prevents flickering if the answer is quick
  if (waits && (mSeconds += engine::Time().delta) >= kLong) Look(true);
}

// Changes only the look. The touch area tells whether the screen has enabled the button, and isn't changed.
void HeldButton::Look(bool disabled) {
  const auto button = Node().Get<engine::Button>();
  const auto area = Node().Get<engine::TouchArea>();
  if (!button || !area || !area->Enabled()) return;
  const auto state = disabled ? engine::ButtonState::Disabled : engine::ButtonState::Normal;
  if ((button->State() == engine::ButtonState::Disabled) != disabled) button->SetState(state, false);
}
