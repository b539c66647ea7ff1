/*
 * Keeps handlers by command key, and a queue of messages that Update delivers in the order of
 * posting. Both live in Events rather than in the subsystem, so the static methods need no
 * instance.
 */
#include "core/event/EventSubsystem.h"

#include "base/Guard.h"
#include "core/state/RunDatas.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace {

struct Events : RunDatas<Events> {
  std::unordered_map<std::int32_t, std::vector<MessageObjectFunctionCallback>>
      handlers;                      // in the order of registration
  std::vector<MessageObject> queue;  // keeps its memory between frames
};

}  // namespace

void EventSubsystem::Register(std::int32_t key, const MessageObjectFunctionCallback& func) {
  auto& handlers = Events::Ins().handlers[key];
  std::erase_if(handlers, [](const auto& handler) { return !handler; });  // their owners are gone
  if (func) handlers.push_back(func);
}

void EventSubsystem::UnRegister(std::int32_t key, const MessageObjectFunctionCallback& func) {
  auto& handlers = Events::Ins().handlers;
  const auto found = handlers.find(key);
  if (found == handlers.end()) return;
  // Searched from the back, so the latest registration goes first: removing A from A, B, A leaves
  // A, B. The base of the next reverse iterator points at the found element itself.
  const auto last = std::ranges::find(found->second.rbegin(), found->second.rend(), func);
  if (last != found->second.rend()) found->second.erase(std::next(last).base());
}

void EventSubsystem::ProcessMessage(MessageObject Msg) { Events::Ins().queue.push_back(std::move(Msg)); }

void EventSubsystem::InnerProcessMessage(const MessageObject& Msg) {
  const auto& handlers = Events::Ins().handlers;
  const auto found = handlers.find(Getkey(Msg.CmdType, Msg.Cmd));
  if (found == handlers.end()) return;
  const auto now = found->second;  // copied, since handlers may register and remove handlers
  // The copy fixes this round: a handler that is unregistered during it still gets its call, and
  // an added one waits for the next message.
  for (const auto& handler : now) Guard("EventSubsystem.ProcessMessage", [&] { handler(Msg); });
}

void EventSubsystem::Update() {
  auto& queue = Events::Ins().queue;
  for (std::size_t i = 0; i < queue.size(); ++i) {  // handlers may add to it
    // Moved out before delivery, because a handler that posts may make the queue reallocate and
    // leave a reference dangling.
    const MessageObject message = std::move(queue[i]);
    InnerProcessMessage(message);
  }
  queue.clear();
}
