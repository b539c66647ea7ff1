#pragma once

#include "core/event/MessageObject.h"
#include "net/codec/PackHead.h"
#include "protocol/record.h"

#include <cstdint>
#include <optional>
#include <span>

// Converts packages to messages and back. It knows which record belongs to which command, in both directions, so the
// game and the local server share it. GameNetProtocolDefine.h fills it.
namespace NetProtocolManager {

using proto::Sender;

// The message of a record, under the command that carries it: SerializeMessageObject(MessageOf(TCM_READY{.slot = 2})).
MessageObject MessageOf(const proto::Record& type, Param record);
template <class T>
requires requires { &T::kRecord; }
MessageObject MessageOf(T record) {
  return MessageOf(T::kRecord, std::move(record));
}

// The package of a message; empty when its command isn't registered, its record is missing or of another class, or it
// can't be encoded. A client sends no record whose body is empty, a server then sends the head alone.
SerializeResult SerializeMessageObject(const MessageObject& message, Sender sender = Sender::Client);

// The message of a package cut from a connection; nothing when its command isn't registered (type 0, the gateway's,
// never is). Without body a server's record has its initial values, a client's is missing, as is one that can't be
// decoded. Any thread.
std::optional<MessageObject> DeserializeMessageObject(TPACK_HEAD head, std::span<const std::uint8_t> body,
                                                      Sender sender = Sender::Server);

// The same for a body that was kept apart from its package: an empty one gives a record of initial values.
std::optional<MessageObject> DeserializeMessageObject(std::uint8_t cmdType, std::uint8_t cmd,
                                                      std::span<const std::uint8_t> data,
                                                      Sender sender = Sender::Server);

// What travels under a command from now on; without a record, the head alone. 17/255 and 18/0 share their place.
void AddSndProtocol(std::uint8_t cmdType, std::uint8_t cmd, const proto::Record* type = nullptr);
void AddRcvProtocol(std::uint8_t cmdType, std::uint8_t cmd, const proto::Record* type = nullptr);
template <class T> void AddSndProtocol(std::uint8_t cmdType, std::uint8_t cmd) {
  AddSndProtocol(cmdType, cmd, &T::kRecord);
}
template <class T> void AddRcvProtocol(std::uint8_t cmdType, std::uint8_t cmd) {
  AddRcvProtocol(cmdType, cmd, &T::kRecord);
}

constexpr std::int32_t GetUniqueId(std::uint8_t typeId, std::uint8_t cmdId) { return typeId * 255 + cmdId; }

}  // namespace NetProtocolManager
