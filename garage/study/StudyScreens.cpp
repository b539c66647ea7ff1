/*
 * Hands out the study screen's row from a static array, which outlives the returned span.
 */
#include "garage/study/VehicleStudyUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> StudyScreens() {
  static constexpr ScreenRow kScreens[] = {Add<VehicleStudyUILogic>()};
  return kScreens;
}
