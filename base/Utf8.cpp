/*
 * Reads, writes, checks and repairs UTF-8. Decode does all the reading: NextCharacter passes its
 * character on, while IsUtf8 looks at its verdict, since a valid text may itself contain U+FFFD.
 * Utf8Sanitize reads each character and writes it back, which turns broken sequences into U+FFFD.
 */
#include "base/Utf8.h"

#include <cstdint>
#include <cstring>

namespace {

// Length of the plain ASCII start of a text, eight bytes at a time.
std::size_t AsciiLength(std::string_view text, std::size_t from) {
  std::size_t i = from;
  for (std::uint64_t word; i + sizeof word <= text.size(); i += sizeof word) {
    std::memcpy(&word, text.data() + i, sizeof word);
    // A set top bit means that some byte of the word isn't ASCII; the loop below then finds its
    // exact place.
    if (word & 0x8080808080808080u) break;
  }
  while (i < text.size() && static_cast<unsigned char>(text[i]) < 0x80) ++i;
  return i;
}

// Like NextCharacter, and sets `whole` to whether the sequence is valid.
char32_t Decode(std::string_view text, std::size_t& position, bool& whole) {
  const auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const unsigned lead = byte(position++);
  whole = true;
  if (lead < 0x80) return lead;
  const int more = lead >= 0xC2 && lead < 0xE0   ? 1
                   : lead >= 0xE0 && lead < 0xF0 ? 2
                   : lead >= 0xF0 && lead < 0xF5 ? 3
                                                 : 0;
  // The second byte rules out overlong forms, surrogates and what lies beyond U+10FFFF.
  const unsigned low = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
  const unsigned high = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
  // Keeps the payload bits of the lead. For E2 82 AC, `more` is 2 and the mask 0x0F, so this gives
  // 2, then 0x82, then 0x20AC.
  char32_t character = lead & (0x3Fu >> more);
  for (int i = 0; i < more; ++i) {
    const unsigned next = byte(position);
    // A byte that doesn't fit isn't consumed, so the next call reads it as a lead: E2 41 gives
    // U+FFFD, then A. Past the end, `byte` yields 0, which fails here too.
    if (next < (i ? 0x80 : low) || next > (i ? 0xBF : high)) {
      whole = false;
      return kBadCharacter;
    }
    character = character << 6 | (next & 0x3F);
    ++position;
  }
  if (more) return character;
  whole = false;
  return kBadCharacter;
}

}  // namespace

char32_t NextCharacter(std::string_view text, std::size_t& position) {
  bool whole;
  return Decode(text, position, whole);
}

void AppendCharacter(std::string& text, char32_t c) {
  const auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
  if (c < 0x80) return add(c);
  if (c < 0x800) {
    add(0xC0 | c >> 6);
  } else {
    if (c < 0x10000) {
      add(0xE0 | c >> 12);
    } else {
      add(0xF0 | c >> 18);
      add(0x80 | (c >> 12 & 0x3F));
    }
    add(0x80 | (c >> 6 & 0x3F));
  }
  add(0x80 | (c & 0x3F));
}

bool IsUtf8(std::string_view text) {
  for (std::size_t i = AsciiLength(text, 0); i < text.size(); i = AsciiLength(text, i)) {
    bool whole;
    Decode(text, i, whole);
    if (!whole) return false;
  }
  return true;
}

std::string Utf8Sanitize(std::string_view text) {
  if (IsUtf8(text)) return std::string(text);
  std::string out;
  for (std::size_t i = 0; i < text.size();) AppendCharacter(out, NextCharacter(text, i));
  return out;
}
