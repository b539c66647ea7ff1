/*
 * Hands out the funds' screen table, static so the span stays valid.
 */
#include "economy/funds/GrowFundLogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> FundScreens() {
  static constexpr ScreenRow kScreens[] = {Add<GrowFundLogic>()};
  return kScreens;
}
