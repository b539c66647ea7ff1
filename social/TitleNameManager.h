#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>

// The player's titles.
struct TitleNameManager : LoginDatas<TitleNameManager> {
  std::set<std::int32_t> owned;  // ids of StdTitle

  bool IsGet(std::int32_t id) const { return owned.contains(id); }
};
