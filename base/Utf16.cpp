/*
 * Converts text between UTF-8 and UTF-16 character by character, and leaves the reading and
 * writing of UTF-8 bytes to base/Utf8.
 */
#include "base/Utf16.h"

#include "base/Utf8.h"

std::u16string Utf16(std::string_view utf8) {
  std::u16string out;
  out.reserve(utf8.size());
  for (std::size_t i = 0; i < utf8.size();) {
    const char32_t c = NextCharacter(utf8, i);
    if (c >= 0x10000) {
      // 0xD7C0 is 0xD800 less 0x10000 >> 10, so nothing has to be subtracted first: U+1F600 gives
      // 0xD83D and 0xDE00.
      out += char16_t(0xD7C0 + (c >> 10));
      out += char16_t(0xDC00 + (c & 0x3FF));
    } else {
      out += char16_t(c);
    }
  }
  return out;
}

std::string Utf8(std::u16string_view utf16) {
  const auto isLow = [](char32_t c) { return c >= 0xDC00 && c < 0xE000; };
  std::string out;
  out.reserve(utf16.size());
  for (std::size_t i = 0; i < utf16.size(); ++i) {
    char32_t c = utf16[i];
    if (c >= 0xD800 && c < 0xDC00 && i + 1 < utf16.size() && isLow(utf16[i + 1]))
      c = 0x10000 + ((c - 0xD800) << 10) + (utf16[++i] - 0xDC00);
    else if (c >= 0xD800 && c < 0xE000)
      c = kBadCharacter;
    AppendCharacter(out, c);
  }
  return out;
}
