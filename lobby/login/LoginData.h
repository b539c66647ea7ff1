#pragma once

#include "core/state/RunDatas.h"

#include <string>

// What the launcher service answered to the login.
struct LoginData : RunDatas<LoginData> {
  std::string EnableScanCode;  // "1": a player who is logged in lets another device in by scanning its code
};
