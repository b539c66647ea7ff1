/*
 * Hands out the table of both first-recharge screens, the single page and the tabbed one.
 */
#include "economy/recharge/SimpleFirstRechargeUILogic.h"
#include "economy/recharge/SingleFirstRechargeUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> FirstRechargeScreens() {
  static constexpr ScreenRow kScreens[] = {Add<SimpleFirstRechargeUILogic>(), Add<SingleFirstRechargeUILogic>()};
  return kScreens;
}
