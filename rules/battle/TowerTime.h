#pragma once

#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/store.h"

// How long players must hold out on a floor of the tower whose task that is, in seconds.
inline int TowerHoldTime(const StdClimbingTower& floor) {
  constexpr int kUsual = 300;
  return floor.UItypePar > 999 ? int(floor.UItypePar / 1000) : kUsual;
}

// The price in gold to continue after being destroyed in the tower.
inline std::uint32_t TowerReturnPrice() {
  constexpr std::uint32_t kUsual = 100;
  const auto* row = GetMetaData<StdOther>(OtherRow::TowerReturnPrice);
  return row ? std::uint32_t(row->type_int) : kUsual;
}
