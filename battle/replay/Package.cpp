/*
 * Writes a message as hexadecimal text that fits on one line of a recording, and reads it back.
 * The sender must be the same both ways.
 */
#include "battle/replay/Package.h"

#include "base/Bytes.h"
#include "net/codec/NetProtocolManager.h"

#include <charconv>

std::string PackageText(const MessageObject& message, proto::Sender sender) {
  std::string text;
  for (const std::uint8_t byte : NetProtocolManager::SerializeMessageObject(message, sender)) {
    constexpr char kDigits[] = "0123456789abcdef";
    // High digit first: byte 0x9f becomes "9f".
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
  }
  return text;
}

std::optional<MessageObject> ReadPackageText(std::string_view text, proto::Sender sender) {
  Bytes bytes(text.size() / 2);
  for (std::size_t i = 0; i < bytes.size(); ++i)
    std::from_chars(text.data() + 2 * i, text.data() + 2 * i + 2, bytes[i], 16);
  // Too short for even a head, so there is no message.
  if (bytes.size() < GameNetPackDefine::TPACK_HEAD_Length) return {};
  const ByteView package = bytes;
  // The first four bytes are the head, the rest is the body.
  return NetProtocolManager::DeserializeMessageObject(SerializeUtil::BytesToTPACK_HEAD(package.first<4>()),
                                                      package.subspan(4), sender);
}
