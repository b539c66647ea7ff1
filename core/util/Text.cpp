/*
 * Measures, searches and splits texts, and writes numbers with the decimal sign of the player's
 * language. Localized puts in that sign, which is shared by everything here that shows decimals.
 * The short number texts go through Cached or CachedTenths, which make a text at its first use and
 * keep it in NumberTexts. SetDecimalSign empties that store.
 */
#include "core/util/Text.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "base/Utf16.h"
#include "base/Utf8.h"
#include "core/setting/GameSetting.h"
#include "core/state/RunDatas.h"

#include <clocale>
#include <cmath>
#include <cwctype>
#include <functional>
#include <map>
#include <unordered_map>
#include <utility>

namespace GameUtil {
namespace {

using Texts = std::unordered_map<int, std::string>;  // by number

char decimalSign = '.';

// One table for each kind, since the same number reads differently in each: 50 is "50ms" in one
// and "50%" in another.
struct NumberTexts : RunDatas<NumberTexts> {
  Texts fps, ping, percent, speed, time, countdown, degree;
  std::map<std::string, Texts, std::less<>> formatted;  // by format
};

// An empty text means that it wasn't made yet. The key and the shown value are separate because
// tenths are stored by their whole number: key 542 shows 54.2. Adding further numbers leaves
// returned references valid; emptying the store ends them.
template <class T> const std::string& Cached(Texts NumberTexts::* texts, int number, std::string_view format, T value) {
  std::string& text = (NumberTexts::Ins().*texts)[number];
  if (text.empty()) text = Localized(Format(format, value));
  return text;
}
float Tenths(int number) { return float(number) * 0.1f; }

const std::string& CachedTenths(int number, std::string_view format) {
  auto& formatted = NumberTexts::Ins().formatted;
  // Finds the format without making a string of it; only a new format is copied, as the key of its
  // own table.
  auto texts = formatted.find(format);
  if (texts == formatted.end()) texts = formatted.emplace(format, Texts()).first;
  std::string& text = texts->second[number];
  if (text.empty()) text = Localized(Format(format, Tenths(number)));
  return text;
}

}  // namespace

bool StringContainUpper(std::string_view text) {
  // Made once, and independent of the locale that the process has set. The loop below has no step
  // of its own because NextCharacter moves `i` on.
  static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  for (std::size_t i = 0; i < text.size();)
    if (iswupper_l(std::wint_t(NextCharacter(text, i)), unicode)) return true;
  return false;
}

std::string GetWordWithout(std::string_view text, std::string_view removed) {
  std::string out;
  for (const char c : text) {
    out += c;
    // Checking after each character also catches what a removal brings together: "aabb" without
    // "ab" shrinks from "aab" to "a", then from "ab" to nothing. An empty `removed` takes nothing
    // away.
    if (out.ends_with(removed)) out.resize(out.size() - removed.size());
  }
  return out;
}

std::size_t GetStringLength(std::string_view text, bool isCheckASCII) {
  const std::u16string units = Utf16(text);
  std::size_t length = units.size();
  if (isCheckASCII)
    for (const char16_t unit : units) length += unit >= 0x80 || unit == u'?';
  return length;
}

std::string HumanReadableFilesize(std::uint64_t bytes) {
  constexpr const char* kUnits[] = {"B", "KB", "MB", "GB", "TB", "PB"};
  double size = double(bytes), parts = 1;
  std::size_t unit = 0;
  // Stops at the last unit, so larger sizes stay in PB. 1572864 bytes become 1536 KB, then 1.5 MB
  // with `parts` at 10, which rounds 15 / 10 to "1.5MB".
  for (; size >= 1024 && unit + 1 < std::size(kUnits); ++unit) {
    size /= 1024;
    if (unit > 0) parts *= 10;  // megabytes have one decimal, gigabytes two…
  }
  return Localized(WriteNumber(std::nearbyint(size * parts) / parts)) + kUnits[unit];
}

std::string Localized(std::string text) {
  const auto digit = [&](std::size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
  // Only a point between two digits changes, so the end of a sentence keeps its own. It starts at
  // 1 because a digit must come before.
  for (std::size_t i = 1; decimalSign != '.' && i < text.size(); ++i)
    if (text[i] == '.' && digit(i - 1) && digit(i + 1)) text[i] = decimalSign;
  return text;
}
std::string Localized(float value) { return Localized(Format("{0}", value)); }
void SetDecimalSign(char sign) {
  // Cached texts still contain the old sign, so they all go. References from the getters below
  // must not be kept across this call.
  if (std::exchange(decimalSign, sign) != sign) NumberTexts::Ins() = {};
}
std::string PercentText(int tenths) {
  return tenths % 10 ? Localized(Format("{0}.{1}%", tenths / 10, tenths % 10)) : Format("{0}%", tenths / 10);
}

const std::string& GetFpsStr(int fps) {
  // The limits also bound the number of cached texts. Since the lower one is applied last, the
  // result is never negative.
  fps = std::max(0, std::min(fps, GameSetting::HighFps()));
  return Cached(&NumberTexts::fps, fps, "FPS {0}", fps);
}
const std::string& GetPingPongStr(int ping) { return Cached(&NumberTexts::ping, ping, "{0}ms", ping); }
const std::string& GetProcessingStr(int percent) {
  // Numbers outside of 0 to 100 appear without the percent sign: -1 gives "-1".
  return Cached(&NumberTexts::percent, percent, percent >= 0 && percent <= 100 ? "{0}%" : "{0}", percent);
}
// The format keeps one decimal even for whole numbers: 50 gives "5.0".
const std::string& GetSpeedStr(int speed) { return Cached(&NumberTexts::speed, speed, "{0:0.0}", Tenths(speed)); }
const std::string& GetSpeedStr(int speed, std::string_view format) { return CachedTenths(speed, format); }
const std::string& GetTimeStr(int part) { return Cached(&NumberTexts::time, part, "{0:00}", part); }
const std::string& GetCDStr(int countdown) {
  return Cached(&NumberTexts::countdown, countdown, "{0:0.0}", Tenths(countdown));
}
const std::string& GetCDFormatStr(int countdown, std::string_view format) { return CachedTenths(countdown, format); }
const std::string& GetDegreeStr(int degree) { return Cached(&NumberTexts::degree, degree, "{0}°", degree); }

}  // namespace GameUtil

namespace StringHelper {

std::vector<std::string_view> StringSplit(std::string_view text, char separator) {
  std::vector<std::string_view> parts = StringSplitLitter(text, separator);
  // "a,,b" gives "a" and "b" here, while StringSplitLitter keeps the empty part between them.
  std::erase(parts, "");
  return parts;
}

std::vector<std::string_view> StringSplitLitter(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  if (!text.empty()) ForEachPart(text, {&separator, 1}, [&](std::string_view part) { parts.push_back(part); });
  return parts;
}

}  // namespace StringHelper
