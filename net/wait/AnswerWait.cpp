#include "net/wait/AnswerWait.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/state/RunDatas.h"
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
#include <utility>

namespace {

constexpr double kLongest = 10;  // s

bool IsLogin(const MessageObject& message) {
  return message.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END);
}

}  // namespace

// ---- the requests without an answer

// Servers answer in the order of the requests. So an answer belongs to the oldest request that it can answer, even if
// the screen that sent it is closed: the next one, which may have sent the same again, goes on waiting.
struct OpenRequests : RunDatas<OpenRequests> {
  using Wait = std::shared_ptr<AnswerWait::Running>;
  struct Request {
    proto::CommandId id;
    double sent;                                            // of Clock::Now
    std::vector<std::weak_ptr<AnswerWait::Running>> waits;  // all expired: nobody waits for the answer any more
  };
  std::vector<Request> all;    // the oldest first
  std::vector<Wait> sendsFor;  // a wait may surround the one of a store

  void Add(const MessageObject& request) {
    const proto::CommandId id{request.CmdType, request.Cmd};
    const proto::Command* row = proto::FindCommand(proto::Sender::Client, id);
    if (!row || row->answers.empty()) return;
    all.push_back({id, Clock::Now(), {sendsFor.begin(), sendsFor.end()}});
    for (const Wait& wait : sendsFor) ++wait->open;
    for (const proto::CommandId& answer : row->answers) {
      Listen(answer);
      Listen(RefusalOf(answer.type));
    }
    Listen(RefusalOf(id.type));
    // A new login ends the wait as well: the server has forgotten earlier requests, and has sent all of their effects.
    Listen({PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END});
  }

private:
  static proto::CommandId RefusalOf(std::uint32_t area) {
    const proto::Command& refusal = proto::RefusalOf(area);
    return {refusal.type, refusal.command};
  }
  static bool Answers(proto::CommandId message, proto::CommandId request) {
    const proto::Command& row = *proto::FindCommand(proto::Sender::Client, request);
    return message == RefusalOf(request.type) || std::ranges::any_of(row.answers, [&](const proto::CommandId& answer) {
             return message == answer || message == RefusalOf(answer.type);
           });
  }

  // Always as the last listener, so that the stores know the answer when the wait ends.
  void Listen(proto::CommandId message) {
    const MessageObjectFunctionCallback handler{this, &OpenRequests::OnMessage};
    EventSubsystem::UnRegisterEventFunc(message.type, message.command, handler);
    EventSubsystem::RegisterEventFunc(message.type, message.command, handler);
  }

  void OnMessage(const MessageObject& message) {
    std::erase_if(all, [](const Request& one) { return Clock::Now() - one.sent >= kLongest; });
    if (IsLogin(message)) {
      for (const Request& one : std::exchange(all, {}))
        for (const auto& held : one.waits)
          if (const Wait wait = held.lock()) wait->wait.End();
      return;
    }
    const auto answered = std::ranges::find_if(all, [&](const Request& one) {
      return Answers({message.CmdType, message.Cmd}, one.id);
    });
    if (answered == all.end()) return;
    const auto waits = std::move(answered->waits);
    all.erase(answered);
    for (const auto& held : waits)
      if (const Wait wait = held.lock(); wait && --wait->open == 0) wait->wait.End();
  }
};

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
  const auto running = std::make_shared<Running>(*this, Clock::Now());
  OpenRequests& requests = OpenRequests::Ins();
  {
    const Tracked life;  // of the listener
    if (requests.sendsFor.empty())
      NetTap::Ins().sent += {life, [&](SocketType, const MessageObject& request) { requests.Add(request); }};
    requests.sendsFor.push_back(running);
    const std::shared_ptr<void> last(nullptr, [&](void*) { requests.sendsFor.pop_back(); });
    send();
  }
  if (!running->open) return;
  mRunning = running;
  TimerSubsystem::After(kLongest, {*this, [this, wait = std::weak_ptr(running)] {
                                     if (!wait.expired()) End();
                                   }});
  for (const Ref<engine::Node>& button : mButtons)
    if (button) button->GetOrAdd<HeldButton>()->Hold();
  changed();
}

// A change of the scene cancels timers, so stores that wait look at the time, too.
bool AnswerWait::Waits() const { return mRunning && Clock::Now() - mRunning->since < kLongest; }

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
