#pragma once

#include "social/share/ShareScreen.h"

#include <cstdint>
#include <string>

// A picture about the player for their friends: name, time since the first login, and favourite vehicle.
class PlayerInfoShareUILogic final : public ShareScreen {
public:
  void ReloadDatas() override;

  static std::string AccountAge(std::int64_t seconds);  // "10d", "1mo", "2y3mo"; empty before its beginning
};
