#pragma once

#include "core/state/GlobalDatas.h"

// For pages that show what others do, in `EverySecond`: whether to ask the server for it again, every ten seconds.
inline bool IsTimeToAsk() {
  constexpr std::int64_t kEvery = 10;  // s
  return GlobalDatas::Datas().CurServerTime() % kEvery == 0;
}
