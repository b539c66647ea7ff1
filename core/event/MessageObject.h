#pragma once

#include "base/Callback.h"
#include "base/Param.h"

#include <cstdint>
#include <memory>

// One message from a server, or one local event: a command type, a command and a payload that all copies share.
struct MessageObject {
  std::uint32_t CmdType = 0;  // 1 to 255: an area of the protocol; from 10000 on: local events
  std::uint32_t Cmd = 0;
  Param Obj;

  template <class Type, class Command> static MessageObject New(Type type, Command command, Param payload = {}) {
    return {.CmdType = static_cast<std::uint32_t>(type),
            .Cmd = static_cast<std::uint32_t>(command),
            .Obj = std::move(payload)};
  }

  template <class Type, class Command> bool Is(Type type, Command command) const {
    return CmdType == static_cast<std::uint32_t>(type) && Cmd == static_cast<std::uint32_t>(command);
  }

  // The payload if it is a T, shared; null for any other payload or none.
  template <class T> std::shared_ptr<T> Rec() const { return Obj.As<T>(); }

  static const MessageObject Empty;
};

inline const MessageObject MessageObject::Empty{};

using MessageObjectFunctionCallback = Callback<void(const MessageObject&)>;
