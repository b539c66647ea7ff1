#pragma once

#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <cstdint>

// A constant from the tables, the number in a row of StdOther: `Constant(OtherRow::LeaseOrderLimit)`.
inline std::int32_t Constant(std::int64_t row, std::int32_t fallback = 0) {
  const StdOther* found = GetMetaData<StdOther>(row);
  return found ? found->type_int : fallback;
}
