#pragma once

#include "core/state/GlobalDatas.h"

// For pages that show what others do, in `EverySecond`: whether to ask the server for it again. `every`: s.
inline bool IsTimeToAsk(std::int64_t every = 10) { return GlobalDatas::Datas().CurServerTime() % every == 0; }
