#pragma once

#include "tables/constants.h"
#include "tables/rows_activity.h"

// How long players must hold out on a floor of the tower whose task that is, in seconds.
inline int TowerHoldTime(const StdClimbingTower& floor) {
  constexpr int kUsual = 300;
  return floor.UItypePar > 999 ? int(floor.UItypePar / 1000) : kUsual;
}

// The price in gold to continue after being destroyed in the tower.
inline std::uint32_t TowerReturnPrice() { return std::uint32_t(Constant(OtherRow::TowerReturnPrice, 100)); }
