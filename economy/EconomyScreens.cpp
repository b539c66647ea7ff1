#include "economy/BuyEnergyUILogic.h"
#include "economy/RechargeUILogic.h"
#include "economy/shop/GoodsSourceUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> EconomyScreens() {
  static constexpr ScreenRow kScreens[] = {Add<BuyEnergyUILogic>(), Add<GoodsSourceUILogic>(), Add<RechargeUILogic>()};
  return kScreens;
}
