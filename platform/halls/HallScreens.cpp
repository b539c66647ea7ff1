#include "platform/halls/SWRechargeUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> HallScreens() {
  static constexpr ScreenRow kScreens[] = {Add<SWRechargeUILogic>()};
  return kScreens;
}
