#include "localserver/lobby/Names.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "base/Utf8.h"
#include "localserver/lobby/Refused.h"
#include "rules/lobby/Errors.h"

#include <harfbuzz/hb.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <iterator>
#include <stdexcept>
#include <utility>

namespace localserver {
namespace {

// Ranges (first, last) of control characters, invisible and zero-width ones, and blanks that look like a normal space.
constexpr std::pair<char32_t, char32_t> kInvisible[] = {
    {0x0, 0x1F},      {0x7F, 0xA0},     {0xAD, 0xAD},       {0x34F, 0x34F},     {0x61C, 0x61C},   {0x115F, 0x1160},
    {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F},   {0x2000, 0x200F},   {0x2028, 0x202F}, {0x205F, 0x206F},
    {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},   {0xD800, 0xF8FF},   {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF},
    {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFF}, {0x1D173, 0x1D17A}, {0xE0000, 0x10FFFF}};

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

// Calls `take` for each line of a file in data/texts, without comments.
template <class F> void ForEachWord(const char* file, F&& take) {
  ForEachPart(GameUtil::GetStringFromFile(std::filesystem::path("data/texts") / file), "\r\n",
              [&](std::string_view line) {
                const std::string_view word = Trimmed(line);
                if (!word.empty() && !word.starts_with("#")) take(word);
              });
}

// ---- names that look alike

// Each of these, the second half of them Cyrillic, looks like the Latin letter at the same place.
constexpr std::u32string_view kAlike = U"013457l|авекмнорстухіѕј";
constexpr std::string_view kLatin = "oieastiiabekmhopctyxisj";

// Without accents, in lower case, and as the Latin letter that looks the same.
char32_t Plain(char32_t letter) {
  if (letter >= 0xFF01 && letter <= 0xFF5E) letter -= 0xFEE0;  // wide Latin letters
  hb_codepoint_t first = 0, mark = 0;
  while (hb_unicode_decompose(hb_unicode_funcs_get_default(), letter, &first, &mark)) letter = first;
  if (letter >= 0x400 && letter < 0x430) letter += letter < 0x410 ? 0x50 : 0x20;  // Cyrillic capitals
  if (letter < 128) letter = char32_t(std::tolower(int(letter)));
  const std::size_t alike = kAlike.find(letter);
  return alike == kAlike.npos ? letter : char32_t(kLatin[alike]);
}

// The same for names that look alike: "admin" for "Аdm1n_7". Signs between words become one blank.
std::string Outline(std::string_view name) {
  while (!name.empty() && std::isdigit(static_cast<unsigned char>(name.back()))) name.remove_suffix(1);
  std::string outline;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = Plain(NextCharacter(name, at));
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), letter);
    if (IsMark(letter)) continue;
    if (category <= HB_UNICODE_GENERAL_CATEGORY_OTHER_NUMBER)
      AppendCharacter(outline, letter);
    else if (!outline.empty() && outline.back() != ' ')
      outline += ' ';
  }
  return std::string(Trimmed(outline));
}

}  // namespace

std::string CheckName(std::string_view typed, int longest) {
  const std::string_view name = Trimmed(typed);
  if (!IsUtf8(name)) throw Refused(eRoom_NameInvalid);
  int marks = kMostMarks;  // a name can't begin with a mark
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = NextCharacter(name, at);
    marks = IsMark(letter) ? marks + 1 : 0;
    if (!CanBeInName(letter) || marks > kMostMarks) throw Refused(eRoom_NameInvalid);
  }
  if (!HasNameLength(name, longest)) throw Refused(eRoom_NameLength);
  if (HasBadWord(name)) throw Refused(eRoom_NameForbidden);
  return std::string(name);
}

std::string CheckPublicName(std::string_view typed) {
  std::string name = CheckName(typed);
  if (IsReserved(name)) throw Refused(eRoom_NameForbidden);
  return name;
}

bool IsReserved(std::string_view name) {
  const std::string outline = Outline(name);
  const std::array<std::string, 2> looks = LooksOf(outline);
  bool found = false;
  ForEachWord("reserved_names.txt", [&](std::string_view word) {
    const bool begins = word.ends_with('*'), ends = word.starts_with('*');
    word = word.substr(ends, word.size() - ends - begins);
    const std::string reserved =
        (word.starts_with(' ') ? " " : "") + Outline(word) + (word.ends_with(' ') ? " " : "");  // a word of its own
    const auto fits = [&](const std::string& text, const std::string& part) {
      return begins && ends ? text.find(part) != text.npos
             : begins       ? text.starts_with(part)
             : ends         ? text.ends_with(part)
                            : text == part;
    };
    const std::array<std::string, 2> alike = LooksOf(reserved);  // letters of other alphabets
    found |=
        fits(outline, reserved) || fits(looks[0], reserved) || fits(looks[0], alike[0]) || fits(looks[1], alike[1]);
  });
  return found;
}

std::array<std::string, 2> LooksOf(const std::string& name) {
  UErrorCode error = U_ZERO_ERROR;
  const icu::LocalUSpoofCheckerPointer checker(uspoof_open(&error));
  const auto look = [&](const icu::UnicodeString& text) {
    icu::UnicodeString skeleton;
    uspoof_getSkeletonUnicodeString(checker.getAlias(), 0, text, skeleton, &error);
    return skeleton;
  };
  // Capitals may look like another alphabet's where small letters don't, and the other way round.
  const icu::UnicodeString typed = icu::UnicodeString::fromUTF8(name);
  std::array<std::string, 2> looks;
  look(typed).foldCase().toUTF8String(looks[0]);
  look(icu::UnicodeString(typed).foldCase()).toUTF8String(looks[1]);
  if (U_FAILURE(error)) throw std::runtime_error(Format("names can't be compared: {0}", u_errorName(error)));
  return looks;
}

bool HasBadWord(std::string_view text) {
  const std::string small = Lowercase(text);
  bool found = false;
  ForEachWord("mask_words.txt", [&](std::string_view word) { found |= small.find(word) != small.npos; });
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
