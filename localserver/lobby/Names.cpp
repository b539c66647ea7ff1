#include "localserver/lobby/Names.h"

#include "base/Files.h"
#include "base/Split.h"
#include "base/Utf8.h"
#include "localserver/lobby/Refused.h"
#include "rules/lobby/Errors.h"

#include <harfbuzz/hb.h>

#include <algorithm>
#include <cctype>
#include <iterator>
#include <utility>

namespace localserver {
namespace {

// Ranges (first, last) of control characters, invisible and zero-width ones, and blanks that look like a normal space.
constexpr std::pair<char32_t, char32_t> kInvisible[] = {
    {0x0, 0x1F},      {0x7F, 0xA0},     {0xAD, 0xAD},       {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},
    {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F},   {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x206F},
    {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},   {0xD800, 0xF8FF}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF},
    {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFF}, {0xE0000, 0x10FFFF}};

bool IsVisible(char32_t letter) {
  const auto within = [letter](const auto& range) { return letter >= range.first && letter <= range.second; };
  return std::ranges::none_of(kInvisible, within);  // kBadCharacter is one of these
}
bool CanBeInName(char32_t letter) { return letter != '[' && letter != ']' && IsVisible(letter); }

// Combining marks are drawn above or below the previous letter: with many of them they would cover other lines.
constexpr int kMostMarks = 2;  // per letter: Thai and Vietnamese need two
bool IsMark(char32_t letter) {
  const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), letter);
  return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
         category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

std::string Lowercase(std::string_view text) {
  std::string small;
  std::ranges::transform(text, std::back_inserter(small),
                         [](unsigned char c) { return c < 128 ? char(std::tolower(c)) : char(c); });
  return small;
}

}  // namespace

void CheckName(std::string_view name, int longest) {
  if (!IsUtf8(name)) throw Refused(eRoom_NameInvalid);
  int marks = kMostMarks;  // a name can't begin with a mark
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = NextCharacter(name, at);
    marks = IsMark(letter) ? marks + 1 : 0;
    if (!CanBeInName(letter) || marks > kMostMarks) throw Refused(eRoom_NameInvalid);
  }
  if (!HasNameLength(name, longest)) throw Refused(eRoom_NameLength);
  if (HasBadWord(name)) throw Refused(eRoom_NameInvalid);
}

bool HasNameLength(std::string_view name, int longest) {
  int units = 0;
  bool cyrillic = false;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = NextCharacter(name, at);
    units += letter > 127 || letter == '?' ? 2 : 1;
    cyrillic |= letter >= 0x400 && letter < 0x530;
  }
  return units > 0 && units <= (cyrillic ? 2 * longest : longest);
}

bool HasBadWord(std::string_view text) {
  const std::string small = Lowercase(text);
  bool found = false;
  ForEachPart(GameUtil::GetStringFromFile("data/texts/mask_words.txt"), "\r\n", [&](std::string_view line) {
    const std::string_view word = Trimmed(line);
    found |= !word.empty() && !word.starts_with("#") && small.find(word) != small.npos;
  });
  return found;
}

std::string WithoutCodes(std::string_view name) {
  std::string rest;
  for (std::size_t at = 0; at < name.size();) {
    const std::size_t end = name[at] == '[' ? name.find(']', at) : name.npos;
    if (end != name.npos) {
      at = end + 1;
      continue;
    }
    if (const char32_t letter = NextCharacter(name, at); CanBeInName(letter)) AppendCharacter(rest, letter);
  }
  return std::string(Trimmed(rest));
}

std::string VisiblePart(std::string_view text) {
  constexpr char32_t kWideBlank = 0x3000;  // between Chinese words
  std::string rest;
  int marks = kMostMarks;
  for (std::size_t at = 0; at < text.size();) {
    const char32_t letter = NextCharacter(text, at);
    if (letter != kWideBlank && !IsVisible(letter)) continue;  // doesn't reset `marks`
    marks = IsMark(letter) ? marks + 1 : 0;
    if (marks <= kMostMarks) AppendCharacter(rest, letter == kWideBlank ? U' ' : letter);
  }
  return rest;
}

}  // namespace localserver
