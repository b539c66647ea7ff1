/*
 * Converts text to and from the form used in query strings. Encoding works byte by byte, so a
 * UTF-8 character may become several escapes. Decoding tries "%uXXXX", then "%XX", and otherwise
 * takes one character as it is; the joined bytes are checked as UTF-8 at the end.
 */
#include "net/http/UrlHelper.h"

#include "base/Utf8.h"

#include <charconv>
#include <optional>

namespace {

constexpr std::string_view kSafeMarks = "!()*-._", kDigits = "0123456789abcdef";

bool IsUrlSafeChar(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
         kSafeMarks.find(c) != std::string_view::npos;
}

// Reads exactly `count` hexadecimal digits after a mark ("%" or "%u") at `at`.
std::optional<char32_t> Number(std::string_view text, std::size_t at, std::string_view mark, std::size_t count) {
  // `at` may equal the text's length, which gives an empty view and no match; beyond it `substr`
  // would throw.
  if (text.substr(at, mark.size()) != mark) return std::nullopt;
  const std::string_view digits = text.substr(at + mark.size(), count);
  std::uint32_t number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
  // `from_chars` stops quietly at the first character that isn't a digit, so "4g" is caught by
  // comparing `end`.
  if (error != std::errc() || digits.size() != count || end != digits.data() + count) return std::nullopt;
  return number;
}

bool IsHighUnit(char32_t unit) { return unit >> 10 == 0xD800 >> 10; }
bool IsLowUnit(char32_t unit) { return unit >> 10 == 0xDC00 >> 10; }

}  // namespace

std::string UrlHelper::UrlEncode(std::string_view text) {
  std::string out;
  for (char c : text) {
    // A plain `char` may be negative, and the shift below would then give a bad index.
    const auto byte = static_cast<unsigned char>(c);
    if (IsUrlSafeChar(c))
      out += c;
    else if (c == ' ')
      out += '+';
    else
      (out += '%') += {kDigits[byte >> 4], kDigits[byte & 15]};
  }
  return out;
}

std::string UrlHelper::UrlDecode(std::string_view text) {
  std::string out;
  for (std::size_t at = 0; at < text.size();) {
    if (const auto unit = Number(text, at, "%u", 4)) {
      at += 6;
      // Characters beyond U+FFFF consist of two units; a single one of them is invalid.
      const auto low = IsHighUnit(*unit) ? Number(text, at, "%u", 4) : std::nullopt;
      const bool pair = low && IsLowUnit(*low);
      // Without a matching low unit only the first escape is consumed, and what follows is read
      // anew in the next round.
      if (pair) at += 6;
      const bool broken = !pair && (IsHighUnit(*unit) || IsLowUnit(*unit));
      // For "%uD83D%uDE00" the low ten bits are 0x3D and 0x200, which gives 0x10000 + 0xF600 =
      // 0x1F600.
      AppendCharacter(out, pair ? 0x10000 + ((*unit & 0x3FF) << 10 | (*low & 0x3FF)) : broken ? kBadCharacter : *unit);
    } else if (const auto byte = Number(text, at, "%", 2)) {
      out += static_cast<char>(*byte);
      at += 3;
    } else {
      out += text[at] == '+' ? ' ' : text[at];
      ++at;
    }
  }
  // This has to wait for the whole text, since the bytes of one character can come from several
  // "%XX".
  return Utf8Sanitize(out);
}
