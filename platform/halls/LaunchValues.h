#pragma once

#include "core/state/RunDatas.h"

#include <map>
#include <string>
#include <string_view>

// Values by names, as game halls write them: "uid=7,auth_key=ab". Of several with the same name, the first counts.
using HallValues = std::map<std::string, std::string, std::less<>>;
HallValues ReadHallValues(std::string_view text, std::string_view between, bool lastCounts = false);
std::string ValueOf(const HallValues& values, std::string_view name);  // empty when it isn't there

// Values on the command line from the hall or launcher that has started the game: LOGIN_DATA=… DEVICE_ID=…
struct LaunchValues : RunDatas<LaunchValues> {
  LaunchValues();
  static std::string Of(std::string_view name) { return ValueOf(Ins().values, name); }
  static HallValues LoginData();  // its Base64, read

  HallValues values;
};
