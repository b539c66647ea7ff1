/*
 * Hands out a table with one row, the daily gift screen.
 */
#include "economy/recharge/DailyRechargeUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> DailyRechargeScreens() {
  static constexpr ScreenRow kScreens[] = {Add<DailyRechargeUILogic>()};
  return kScreens;
}
