/*
 * Turns records into packages and package bodies back into records. A record is encoded into the
 * thread's buffer, then PutHead writes the header directly in front of it, so the body isn't
 * moved. Errors are reported here, and callers see just an empty result or null.
 */
#include "net/codec/SerializeUtil.h"

#include "base/Guard.h"
#include "protocol/codec.h"
#include "protocol/tables.h"

#include <algorithm>

namespace SerializeUtil {
namespace {

// Results point into this buffer, so a package must be used or copied before the same thread
// serializes another.
thread_local std::array<std::uint8_t, proto::kHeadroom + GameNetPackDefine::MaxBodyLength> tBuffer;

SerializeResult PutHead(std::uint8_t cmdType, std::uint8_t cmd, std::span<std::uint8_t> body) {
  const std::size_t length = GameNetPackDefine::TPACK_HEAD_Length + body.size();
  // The caller must leave at least TPACK_HEAD_Length writable bytes before the body.
  std::uint8_t* start = body.data() - GameNetPackDefine::TPACK_HEAD_Length;
  std::ranges::copy(TPACK_HEADToBytes({static_cast<std::uint16_t>(length), cmdType, cmd}), start);
  return {start, length};
}

}  // namespace

SerializeResult Serialize(std::uint8_t cmdType, std::uint8_t cmd) {
  // The empty span at the buffer's end leaves room before it for the header.
  return PutHead(cmdType, cmd, std::span(tBuffer).last(0));
}

SerializeResult Serialize(std::uint8_t cmdType, std::uint8_t cmd, const proto::Record& type, const void* record) {
  const auto [body, error] = proto::Encode(type, record, tBuffer);
  if (error.empty()) return PutHead(cmdType, cmd, body);
  ReportException(std::string("[PROTO ERROR] SerializeUtil.Serialize<T> Failed --- ") + type.name, error);
  return {};
}

std::shared_ptr<void> Deserialize(const proto::Record& type, std::span<const std::uint8_t> body) {
  auto record = proto::MakeRecord(type);
  const std::string error = proto::Decode(type, record.get(), body);
  if (error.empty()) return record;
  ReportException(std::string("[PROTO ERROR] SerializeUtil.Deserialize<T> Failed --- ") + type.name, error);
  return nullptr;
}

}  // namespace SerializeUtil
