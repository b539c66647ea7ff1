#pragma once

#include "localserver/lobby/Refused.h"
#include "rules/lobby/Errors.h"
#include "tables/store.h"

#include <cstdint>

namespace localserver {

// A row of a table, for ids that clients send: refuses those that don't exist.
template <class T> const T& NeedRow(std::int64_t id) {
  const T* row = GetMetaData<T>(id);
  if (!row) throw Refused(eRoom_NotForSale);
  return *row;
}

}  // namespace localserver
