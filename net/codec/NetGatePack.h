#pragma once

#include "net/codec/PackHead.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

// The gateway before every game server speaks command type 0. Its bodies aren't records but little-endian 32-bit numbers.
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
  const auto head = SerializeUtil::TPACK_HEADToBytes({package.size(), PROTO_GATEWAY::CMD_TYPE_GATE, command});
  auto to = std::copy(head.begin(), head.end(), package.begin());
  for (std::uint32_t number : {std::uint32_t(numbers)...})
    for (int shift = 0; shift < 32; shift += 8) *to++ = static_cast<std::uint8_t>(number >> shift);
  return package;
}

// The first numbers of a body; nothing when it is too short. What follows them is ignored.
template <std::size_t Count>
std::optional<std::array<std::uint32_t, Count>> DeserializeGate(std::span<const std::uint8_t> body) {
  if (body.size() < 4 * Count) return std::nullopt;
  std::array<std::uint32_t, Count> numbers{};
  for (std::size_t i = 0; i < 4 * Count; ++i) numbers[i / 4] |= std::uint32_t(body[i]) << 8 * (i % 4);
  return numbers;
}

}  // namespace NetGatePack
