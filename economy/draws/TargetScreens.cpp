/*
 * Lists the screen of the turntable in a static table.
 */
#include "economy/draws/targets/TurntableUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> TargetScreens() {
  static constexpr ScreenRow kScreens[] = {Add<TurntableUILogic>()};
  return kScreens;
}
