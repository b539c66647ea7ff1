/*
 * Lists the membership's screen in a static table that outlives the call.
 */
#include "economy/bluevip/BlueDiamondUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> BlueVipScreens() {
  static constexpr ScreenRow kScreens[] = {Add<BlueDiamondUILogic>()};
  return kScreens;
}
