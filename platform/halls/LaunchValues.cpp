#include "platform/halls/LaunchValues.h"

#include "base/Base64.h"
#include "base/Files.h"
#include "base/Split.h"

#include <algorithm>

HallValues ReadHallValues(std::string_view text, std::string_view between, bool lastCounts) {
  HallValues values;
  ForEachPart(text, between, [&](std::string_view one) {
    const std::size_t sign = one.find('=');
    if (sign == one.npos) return;
    const auto [value, isNew] = values.try_emplace(std::string(Trimmed(one.substr(0, sign))));
    if (isNew || lastCounts) value->second = Trimmed(one.substr(sign + 1));
  });
  return values;
}

LaunchValues::LaunchValues() {
  std::string line = GameUtil::GetStringFromFile("/proc/self/cmdline");
  std::ranges::replace(line, '\0', ' ');
  values = ReadHallValues(line, " ");
}

std::string ValueOf(const HallValues& values, std::string_view name) {
  const auto found = values.find(name);
  return found == values.end() ? "" : found->second;
}

HallValues LaunchValues::LoginData() { return ReadHallValues(FromBase64(Of("LOGIN_DATA")), ","); }
