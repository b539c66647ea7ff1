#pragma once

#include "base/Utf8.h"

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;

inline ByteView AsBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(ByteView bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

// Numbers as all our formats hold them: little-endian, read at a running offset.
namespace ByteUtil {

static_assert(std::endian::native == std::endian::little);

// The next `count` bytes; the offset moves behind them. Past the end: std::out_of_range, and the offset stays.
inline ByteView Take(ByteView bytes, std::size_t& offset, std::size_t count) {
  if (offset > bytes.size() || count > bytes.size() - offset) throw std::out_of_range("the data ends too early");
  offset += count;
  return bytes.subspan(offset - count, count);
}

template <class T> T Read(ByteView bytes, std::size_t& offset) {
  T value;
  std::memcpy(&value, Take(bytes, offset, sizeof value).data(), sizeof value);
  return value;
}

inline std::int32_t BytesToInt(ByteView bytes, std::size_t& offset) { return Read<std::int32_t>(bytes, offset); }
inline float BytesToFloat(ByteView bytes, std::size_t& offset) { return Read<float>(bytes, offset); }

// A text behind its length (int32). At the end of the bytes: empty text, and the offset stays.
inline std::string ToUTF8String(ByteView bytes, std::size_t& offset) {
  if (offset >= bytes.size()) return {};
  std::size_t next = offset;
  const std::int32_t length = BytesToInt(bytes, next);
  if (length < 0) throw std::out_of_range("a text of negative length");
  std::string text = Utf8Sanitize(AsText(Take(bytes, next, std::size_t(length))));
  offset = next;
  return text;
}

template <class T> std::array<std::uint8_t, sizeof(T)> Write(T value) {
  return std::bit_cast<std::array<std::uint8_t, sizeof(T)>>(value);
}

inline auto IntToBytes(std::int32_t value) { return Write(value); }

// ---- Nothing in the game calls what follows.
inline std::int16_t BytesToShort(ByteView bytes, std::size_t& offset) { return Read<std::int16_t>(bytes, offset); }
inline std::uint64_t BytesToUlong(ByteView bytes, std::size_t& offset) { return Read<std::uint64_t>(bytes, offset); }
inline auto ShortToBytes(std::int16_t value) { return Write(value); }
inline auto FloatToBytes(float value) { return Write(value); }
inline auto UlongToBytes(std::uint64_t value) { return Write(value); }

}  // namespace ByteUtil
