/*
 * Lists the screen of the boxes in a static table.
 */
#include "economy/draws/boxes/LotteryUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> BoxScreens() {
  static constexpr ScreenRow kScreens[] = {Add<LotteryUILogic>()};
  return kScreens;
}
