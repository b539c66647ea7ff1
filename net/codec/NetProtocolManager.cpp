/*
 * Keeps two tables, one for each sender, that tell which record travels under a command, and uses
 * them to turn messages into packages and back. Encoding and decoding look the command up first
 * and give nothing for one that isn't there, so registration has to come before traffic. The
 * tables are shared by all threads without a lock.
 */
#include "net/codec/NetProtocolManager.h"

#include "base/Guard.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/tables.h"

#include <array>
#include <atomic>
#include <stdexcept>
#include <string>

namespace NetProtocolManager {
namespace {

// Its address marks a command that is registered without a record, so that null can keep meaning
// "not registered".
constexpr proto::Record kWithoutBody{};

// The record of every command, null where none is registered. Atomic, because the lobby registers some of its commands
// again while connections receive.
using Registry = std::array<std::atomic<const proto::Record*>, GetUniqueId(255, 255) + 1>;
constinit Registry sSndProtocol, sRcvProtocol;

Registry& Of(Sender sender) { return sender == Sender::Client ? sSndProtocol : sRcvProtocol; }

void Add(Sender sender, std::uint8_t cmdType, std::uint8_t cmd, const proto::Record* type) {
  // Command 2/3 lands at 2 * 255 + 3 = 513; a later registration at the same place replaces the
  // earlier one. Relaxed order publishes just the pointer, so the record behind it must be
  // complete before it is added.
  Of(sender)[GetUniqueId(cmdType, cmd)].store(type ? type : &kWithoutBody, std::memory_order_relaxed);
}

const proto::Record* Find(Sender sender, std::uint8_t cmdType, std::uint8_t cmd) {
  return Of(sender)[GetUniqueId(cmdType, cmd)].load(std::memory_order_relaxed);
}

}  // namespace

void AddSndProtocol(std::uint8_t cmdType, std::uint8_t cmd, const proto::Record* type) {
  Add(Sender::Client, cmdType, cmd, type);
}

void AddRcvProtocol(std::uint8_t cmdType, std::uint8_t cmd, const proto::Record* type) {
  Add(Sender::Server, cmdType, cmd, type);
}

MessageObject MessageOf(const proto::Record& type, Param record) {
  // Type 0 belongs to the gateway, so here it means that no command carries the record.
  if (!type.cmdType) throw std::logic_error(std::string(type.name) + " has no row in protocol/schema/commands.tsv");
  return MessageObject::New(type.cmdType, type.cmd, std::move(record));
}

SerializeResult SerializeMessageObject(const MessageObject& message, Sender sender) {
  const auto cmdType = static_cast<std::uint8_t>(message.CmdType);
  const auto cmd = static_cast<std::uint8_t>(message.Cmd);
  const proto::Record* type = Find(sender, cmdType, cmd);
  if (!type) return {};
  if (type == &kWithoutBody) return SerializeUtil::Serialize(cmdType, cmd);
  const void* record = message.Obj.Record(type);
  if (!record) return {};
  const SerializeResult package = SerializeUtil::Serialize(cmdType, cmd, *type, record);
  // A package as long as its head has no body. From a server that is valid, since the receiver
  // restores the initial values; from a client it is reported and dropped.
  if (sender == Sender::Server || package.size() != GameNetPackDefine::TPACK_HEAD_Length) return package;
  ReportException("a request isn't sent", std::string(type->name) + " has only empty lists and initial values");
  return {};
}

std::optional<MessageObject> DeserializeMessageObject(TPACK_HEAD head, std::span<const std::uint8_t> body,
                                                      Sender sender) {
  // A server's record with only initial values, such as an empty list, is sent as a header without a body.
  if (!body.empty() || sender == Sender::Server)
    return DeserializeMessageObject(head.btCmdType, head.btCommand, body, sender);
  // Only a client's empty body gets here, and its message carries no record even if one is
  // registered.
  if (!Find(sender, head.btCmdType, head.btCommand)) return std::nullopt;
  return MessageObject::New(head.btCmdType, head.btCommand);
}

std::optional<MessageObject> DeserializeMessageObject(std::uint8_t cmdType, std::uint8_t cmd,
                                                      std::span<const std::uint8_t> data, Sender sender) {
  const proto::Record* type = Find(sender, cmdType, cmd);
  if (!type) return std::nullopt;
  MessageObject message = MessageObject::New(cmdType, cmd);
  // For a command without a record, bytes in the body are ignored.
  if (type != &kWithoutBody) message.Obj = Param(SerializeUtil::Deserialize(*type, data), type);
  return message;
}

}  // namespace NetProtocolManager
