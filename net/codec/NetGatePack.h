#pragma once

#include "base/Bytes.h"
#include "net/codec/PackHead.h"

#include <algorithm>
#include <optional>

// The gateway in front of every game server uses command type 0. Its bodies aren't records but little-endian 32-bit
// numbers.
namespace PROTO_GATEWAY {
inline constexpr std::uint8_t CMD_TYPE_GATE = 0;

// Client and gateway number their commands alike.
enum CMD : std::uint8_t {
  GATE_INIT_CRYPTO = 0,       // gateway: {unDecode, unEncode}; client echoes them: {unDecode, unEncode, version 0}
  GATE_KEEPACTIVE = 1,        // either side: {time}; the client's is Unix time in seconds
  GATE_KEEPACTIVE_RESULT = 2  // the other side echoes it: {time}
};
}  // namespace PROTO_GATEWAY

namespace NetGatePack {

template <class... N>
std::array<std::uint8_t, 4 + 4 * sizeof...(N)> SerializeGate(PROTO_GATEWAY::CMD command, N... numbers) {
  std::array<std::uint8_t, 4 + 4 * sizeof...(N)> package;
  std::ranges::copy(SerializeUtil::TPACK_HEADToBytes({package.size(), PROTO_GATEWAY::CMD_TYPE_GATE, command}),
                    package.begin());
  const std::array body{std::uint32_t(numbers)...};
  std::memcpy(package.data() + 4, body.data(), sizeof body);
  return package;
}

// The first numbers of a body; nothing when it is too short. What follows them is ignored.
template <std::size_t Count> std::optional<std::array<std::uint32_t, Count>> DeserializeGate(ByteView body) {
  std::array<std::uint32_t, Count> numbers;
  if (body.size() < sizeof numbers) return std::nullopt;
  std::memcpy(numbers.data(), body.data(), sizeof numbers);
  return numbers;
}

}  // namespace NetGatePack
