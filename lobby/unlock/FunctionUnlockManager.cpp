#include "lobby/unlock/FunctionUnlockManager.h"

#include "core/state/GlobalDatas.h"
#include "tables/rows_guide.h"
#include "tables/store.h"

bool FunctionUnlockManager::FunctionSatisfyUnlockLevel(std::int32_t function, std::uint32_t roleLevel) {
  const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(function);
  return !row || std::int64_t(roleLevel) >= row->level;
}
bool FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t function) {
  return FunctionSatisfyUnlockLevel(function, GlobalDatas::Datas().Militaryrank());
}
