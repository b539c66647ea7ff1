#pragma once

#include "core/app/ISubsystem.h"
#include "core/event/MessageObject.h"
#include "core/event/MsgCommand.h"

#include <concepts>
#include <type_traits>

template <class T>
concept CommandNumber = std::integral<T> || std::is_enum_v<T>;

// Passes server messages and local events to the handlers that are registered for their command type and command.
class EventSubsystem final : public ISubsystem {
public:
  static constexpr std::int32_t EVENT_BASE_NUM = 10000;

  static constexpr std::int32_t Getkey(CommandNumber auto CmdType, CommandNumber auto Cmd) {
    return std::int32_t(std::uint32_t(Cmd) + std::uint32_t(CmdType) * EVENT_BASE_NUM);
  }

  // Handlers of one command run in the order of their registration, twice if registered twice.
  static void RegisterEventFunc(CommandNumber auto CmdType, CommandNumber auto Cmd,
                                const MessageObjectFunctionCallback& Func) {
    Register(Getkey(CmdType, Cmd), Func);
  }
  static void UnRegisterEventFunc(CommandNumber auto CmdType, CommandNumber auto Cmd,
                                  const MessageObjectFunctionCallback& Func) {
    UnRegister(Getkey(CmdType, Cmd), Func);
  }

  // Queues a message. The next frame step delivers it; the running one does when a handler posts it.
  static void ProcessMessage(MessageObject Msg);

  // Delivers a message at once. Exceptions of a handler are reported, and the other handlers still run.
  static void InnerProcessMessage(const MessageObject& Msg);

  void Update() override;

private:
  static void Register(std::int32_t key, const MessageObjectFunctionCallback& func);
  static void UnRegister(std::int32_t key, const MessageObjectFunctionCallback& func);
};
