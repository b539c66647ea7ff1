#pragma once

#include "base/Bytes.h"

#include <string>

namespace ByteUtil {

// A text after its length, which takes seven bits per byte, lowest first; the highest bit means that more follow.
inline std::string ReadPackedText(ByteView file, std::size_t& offset) {
  constexpr int kMostBits = 35;
  std::uint64_t length = 0;
  for (int shift = 0;; shift += 7) {
    if (shift == kMostBits) throw std::out_of_range("the length of a text has no end");
    const std::uint8_t byte = Take(file, offset, 1)[0];
    length |= std::uint64_t(byte & 0x7F) << shift;
    if (byte < 0x80) break;
  }
  return Utf8Sanitize(AsText(Take(file, offset, length)));
}

}  // namespace ByteUtil
