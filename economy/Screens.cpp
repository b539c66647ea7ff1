/*
 * Offers one screen as a static row, which the returned span borrows.
 */
#include "economy/Screens.h"

#include "economy/shop/GoodsSourceUILogic.h"

std::span<const ScreenRow> EconomyScreens() {
  static constexpr ScreenRow kScreens[] = {Add<GoodsSourceUILogic>()};
  return kScreens;
}
