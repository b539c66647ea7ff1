#include "localserver/lobby/Names.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "base/Utf8.h"
#include "localserver/lobby/Refused.h"
#include "rules/lobby/Errors.h"

#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <iterator>
#include <ranges>
#include <stdexcept>
#include <utility>
#include <vector>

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
bool IsMark(char32_t letter) { return U_GET_GC_MASK(UChar32(letter)) & (U_GC_MN_MASK | U_GC_ME_MASK); }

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

// ICU knows which letters look the same, in all alphabets.
class Looks {
public:
  icu::UnicodeString Of(const icu::UnicodeString& text) {
    icu::UnicodeString skeleton;
    uspoof_getSkeletonUnicodeString(checker_.getAlias(), 0, text, skeleton, &error_);
    if (U_FAILURE(error_)) throw std::runtime_error(Format("names can't be compared: {0}", u_errorName(error_)));
    return skeleton;
  }

private:
  UErrorCode error_ = U_ZERO_ERROR;
  const icu::LocalUSpoofCheckerPointer checker_{uspoof_open(&error_)};
};

// Digits and signs that are read as a letter of the word that goes on behind them, as in "4dmin 7". ICU only knows
// those that look the same.
std::string AsRead(std::string name) {
  constexpr std::string_view kSigns = "34578@$!", kLetters = "eastbasi";
  bool inWord = false;
  for (char& one : name | std::views::reverse) {
    const std::size_t sign = kSigns.find(one);
    if (sign == kSigns.npos)
      inWord = (inWord && std::isdigit(static_cast<unsigned char>(one))) ||
               std::isalpha(static_cast<unsigned char>(one)) || static_cast<unsigned char>(one) >= 128;
    else if (inWord)
      one = kLetters[sign];
  }
  return name;
}

// Without numbers at its end, and without accents unless these count; signs between words become one blank.
icu::UnicodeString Outline(std::string_view name, bool accents) {
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* split = icu::Normalizer2::getNFKDInstance(error);
  if (U_FAILURE(error)) throw std::runtime_error(Format("names can't be compared: {0}", u_errorName(error)));
  const icu::UnicodeString typed = split->normalize(icu::UnicodeString::fromUTF8(std::string(name)), error);
  icu::UnicodeString outline;
  for (int at = 0; at < typed.length(); at = typed.moveIndex32(at, 1)) {
    const UChar32 letter = typed.char32At(at);
    const bool mark = IsMark(char32_t(letter));
    if (mark && (!accents || outline.endsWith(letter))) continue;  // a mark on itself isn't seen
    if (mark || U_GET_GC_MASK(letter) & (U_GC_L_MASK | U_GC_N_MASK | U_GC_MC_MASK))
      outline.append(letter);
    else if (!outline.endsWith(u' '))
      outline.append(u' ');
  }
  while (!outline.isEmpty() && (outline.endsWith(u' ') || u_isdigit(outline[outline.length() - 1])))
    outline.truncate(outline.length() - 1);
  return outline.trim();
}

// How it looks in small letters and in capitals: "1" only looks like a capital "I", for example.
std::array<icu::UnicodeString, 2> OutlinesOf(std::string_view name, Looks& looks, bool accents) {
  const icu::UnicodeString outline = Outline(name, accents);
  return {looks.Of(icu::UnicodeString(outline).toLower(icu::Locale::getRoot())),
          looks.Of(icu::UnicodeString(outline).toUpper(icu::Locale::getRoot()))};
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
  Looks looks;
  const std::string read = AsRead(std::string(name));
  const auto outlines = [&](bool accents) {
    return std::array{OutlinesOf(name, looks, accents), OutlinesOf(read, looks, accents)};
  };
  const auto plain = outlines(false), accented = outlines(true);
  bool found = false;
  ForEachWord("reserved_names.txt", [&](std::string_view word) {
    const bool accents = word.starts_with('=');
    word.remove_prefix(accents);
    const bool begins = word.ends_with('*'), ends = word.starts_with('*');
    word = word.substr(ends, word.size() - ends - begins);
    const auto reserved = OutlinesOf(word, looks, accents);
    for (std::size_t i = 0; i < reserved.size(); ++i) {
      icu::UnicodeString part = reserved[i];
      if (word.starts_with(' ')) part.insert(0, u' ');  // a word of its own
      if (word.ends_with(' ')) part.append(u' ');
      for (const auto& written : accents ? accented : plain)
        found |= begins && ends ? written[i].indexOf(part) >= 0
                 : begins       ? bool(written[i].startsWith(part))
                 : ends         ? bool(written[i].endsWith(part))
                                : written[i] == part;
    }
  });
  return found;
}

std::array<std::string, 2> LooksOf(const std::string& name) {
  // Capitals may look like another alphabet's where small letters don't, and the other way round.
  Looks looks;
  const icu::UnicodeString typed = icu::UnicodeString::fromUTF8(name);
  std::array<std::string, 2> all;
  looks.Of(typed).foldCase().toUTF8String(all[0]);
  looks.Of(icu::UnicodeString(typed).foldCase()).toUTF8String(all[1]);
  return all;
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
