#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Small operations on texts.
namespace GameUtil {

// How long a name is. With `isCheckASCII` whatever isn't plain ASCII counts double, and so does a question mark.
std::size_t GetStringLength(std::string_view text, bool isCheckASCII);

std::string HumanReadableFilesize(std::uint64_t bytes);  // "1.5MB"

// Numbers as players write them: "54.2 km/h" becomes "54,2 km/h" in languages with a decimal comma. Everything that
// shows decimals uses it; the language sets the sign.
std::string Localized(std::string text);
std::string Localized(float value);  // at full precision
void SetDecimalSign(char sign);
std::string PercentText(int tenths);  // "52.3%", or "52%" if there are no tenths

// Texts of numbers that the battle shows again every frame; each is made once. Speed and countdown count in tenths. A
// number keeps the format with which it was first made.
const std::string& GetFpsStr(int fps);  // at most the player's own limit
const std::string& GetPingPongStr(int ping);
const std::string& GetProcessingStr(int percent);
const std::string& GetSpeedStr(int speed);
const std::string& GetSpeedStr(int speed, std::string_view format);
const std::string& GetTimeStr(int part);  // of a clock: two digits
const std::string& GetCDStr(int countdown);

// ---- Nothing in the game calls what follows.
bool StringContainUpper(std::string_view text);                               // a capital letter of any alphabet
std::string GetWordWithout(std::string_view text, std::string_view removed);  // also where removing it made it again
const std::string& GetCDFormatStr(int countdown, std::string_view format);
const std::string& GetDegreeStr(int degree);

}  // namespace GameUtil

// The parts of a text, which must outlive them. An empty text has none.
namespace StringHelper {

std::vector<std::string_view> StringSplit(std::string_view text, char separator);        // without the empty ones
std::vector<std::string_view> StringSplitLitter(std::string_view text, char separator);  // all
template <std::same_as<std::string> Passing> void StringSplit(Passing&& text, char separator) = delete;
template <std::same_as<std::string> Passing> void StringSplitLitter(Passing&& text, char separator) = delete;

}  // namespace StringHelper
