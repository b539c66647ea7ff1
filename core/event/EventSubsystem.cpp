#include "core/event/EventSubsystem.h"

#include "base/Guard.h"
#include "core/state/RunDatas.h"

#include <unordered_map>
#include <vector>

namespace {

struct Events : RunDatas<Events> {
  std::unordered_map<std::int32_t, MessageObjectFunctionCallback> handlers;
  std::vector<MessageObject> queue;  // keeps the room of the busiest frame
};

}  // namespace

void EventSubsystem::Register(std::int32_t key, const MessageObjectFunctionCallback& func) {
  Events::Ins().handlers[key] += func;
}

void EventSubsystem::UnRegister(std::int32_t key, const MessageObjectFunctionCallback& func) {
  auto& handlers = Events::Ins().handlers;
  const auto found = handlers.find(key);
  if (found != handlers.end()) found->second -= func;
}

void EventSubsystem::ProcessMessage(MessageObject Msg) { Events::Ins().queue.push_back(std::move(Msg)); }

void EventSubsystem::InnerProcessMessage(const MessageObject& Msg) {
  const auto& handlers = Events::Ins().handlers;
  const auto found = handlers.find(Getkey(Msg.CmdType, Msg.Cmd));
  if (found == handlers.end()) return;
  Guard("EventSubsystem.ProcessMessage", [&] { found->second(Msg); });
}

void EventSubsystem::Update() {
  auto& queue = Events::Ins().queue;
  for (std::size_t i = 0; i < queue.size(); ++i) {  // handlers may add to it
    const MessageObject message = std::move(queue[i]);
    InnerProcessMessage(message);
  }
  queue.clear();
}
