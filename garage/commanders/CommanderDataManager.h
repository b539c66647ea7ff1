#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>

// The player's commanders.
struct CommanderDataManager : LoginDatas<CommanderDataManager> {
  std::set<std::int32_t> owned;  // their table ids

  bool GetIsHave(std::int32_t id) const { return owned.contains(id); }
};
