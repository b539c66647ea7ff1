#include "net/wait/AnswerWait.h"

#include "core/event/EventSubsystem.h"
#include "engine/engine.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/touch.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"

#include <algorithm>
#include <stdexcept>

// ---- AnswerWait: a request

void AnswerWait::Holds(const Ref<engine::Node>& button) {
  std::erase_if(mButtons, [](const auto& one) { return !one; });  // buttons of destroyed cells
  if (!button || std::ranges::find(mButtons, button) != mButtons.end()) return;
  mButtons.push_back(button);
  if (mWaits) button->GetOrAdd<HeldButton>()->Hold();
}

void AnswerWait::Begin(const std::vector<const proto::Record*>& answers) {
  End();
  for (const proto::Record* answer : answers)
    if (!answer->cmdType) throw std::logic_error(std::string(answer->name) + " never comes: no command carries it");
  mWaits = true;
  for (const proto::Record* answer : answers) {
    EndOn(answer->cmdType, answer->cmd);
    EndOnRefusal(*answer);
  }
  // A new login ends the wait as well: the server has forgotten earlier requests, and has sent all of their effects.
  EndOn(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END);
  for (const Ref<engine::Node>& button : mButtons)
    if (button) button->GetOrAdd<HeldButton>()->Hold();
  changed();
}

void AnswerWait::EndOn(std::uint32_t type, std::uint32_t command) {
  if (std::ranges::find(mAnswers, std::pair(type, command)) != mAnswers.end()) return;
  mAnswers.emplace_back(type, command);
  EventSubsystem::RegisterEventFunc(type, command, {this, &AnswerWait::OnAnswer});
}

void AnswerWait::EndOnRefusal(const proto::Record& record) {
  const proto::Command& refusal = proto::RefusalOf(record.cmdType);
  EndOn(refusal.type, refusal.command);
}

void AnswerWait::End() {
  if (!std::exchange(mWaits, false)) return;
  for (const auto& [type, command] : std::exchange(mAnswers, {}))
    EventSubsystem::UnRegisterEventFunc(type, command, {this, &AnswerWait::OnAnswer});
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
