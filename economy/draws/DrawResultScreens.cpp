/*
 * Lists the screen of the shop's draw results in a static table.
 */
#include "economy/draws/result/ShopLotteryResultUI.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> DrawResultScreens() {
  static constexpr ScreenRow kScreens[] = {Add<ShopLotteryResultUI>()};
  return kScreens;
}
