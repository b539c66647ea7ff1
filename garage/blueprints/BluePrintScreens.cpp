/*
 * Returns the blueprint screens as a span over a static table.
 */
#include "garage/blueprints/BluePrintUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> BluePrintScreens() {
  static constexpr ScreenRow kScreens[] = {Add<BluePrintUILogic>()};
  return kScreens;
}
