#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

// Stands before every package, as four little-endian bytes. Client and server commands are numbered separately.
struct TPACK_HEAD {
  std::uint16_t usLen = 4;  // bytes of the whole package with this head
  std::uint8_t btCmdType = 0;
  std::uint8_t btCommand = 0;
  friend bool operator==(const TPACK_HEAD&, const TPACK_HEAD&) = default;
};

namespace GameNetPackDefine {
inline constexpr std::size_t TPACK_HEAD_Length = 4;
inline constexpr std::size_t MaxBodyLength = 0xFFFF - TPACK_HEAD_Length;
}  // namespace GameNetPackDefine

namespace SerializeUtil {

constexpr std::array<std::uint8_t, 4> TPACK_HEADToBytes(TPACK_HEAD head) {
  return {static_cast<std::uint8_t>(head.usLen), static_cast<std::uint8_t>(head.usLen >> 8), head.btCmdType,
          head.btCommand};
}

constexpr TPACK_HEAD BytesToTPACK_HEAD(std::span<const std::uint8_t, 4> bytes) {
  return {static_cast<std::uint16_t>(bytes[0] | bytes[1] << 8), bytes[2], bytes[3]};
}

}  // namespace SerializeUtil

// A package ready to send, header first; empty when there is nothing to send. The bytes are in a buffer of the thread
// that encoded them: encrypt them in place and write them before that thread encodes again.
using SerializeResult = std::span<std::uint8_t>;
