#pragma once

#include "core/state/GlobalDatas.h"
#include "tables/rows_guide.h"
#include "tables/store.h"

#include <cstdint>

// Red dots of some functions wait for a later rank than the functions themselves (StdFunctionOpen::redpoint_contrl).
inline bool HasRedPointRank(std::int32_t function) {
  const auto* row = GetMetaData<StdFunctionOpen>(function);
  return !row || std::int64_t(GlobalDatas::Datas().Militaryrank()) >= row->redpoint_contrl;
}
