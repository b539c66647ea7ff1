#pragma once

#include "social/share/ShareScreen.h"

#include <cstdint>
#include <string>

// A picture of the player themselves for their friends: who they are, how long they have been here, and what they drive
// most.
class PlayerInfoShareUILogic final : public ShareScreen {
public:
  void ReloadDatas() override;

  static std::string AccountAge(std::int64_t seconds);  // "10d", "1mo", "2y3mo"; empty before its beginning
};
