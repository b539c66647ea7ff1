#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>

// The player's paints.
struct PaintDataManager : LoginDatas<PaintDataManager> {
  std::set<std::int32_t> forever;  // ids of StdPaint, without those that expire

  bool CheckIsForeveryHave(std::int32_t id) const { return forever.contains(id); }
};
