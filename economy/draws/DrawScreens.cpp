#include "economy/draws/DrawOddsUILogic.h"
#include "economy/draws/JackpotPreviewUIlogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> DrawScreens() {
  static constexpr ScreenRow kScreens[] = {Add<DrawOddsUILogic>(), Add<JackpotPreviewUIlogic>()};
  return kScreens;
}
