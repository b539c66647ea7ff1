/*
 * Lists the screens of the economy folder, from fuel and shops to recharge, VIP and the store. The
 * rows are built at compile time from the screen classes and handed out as a span, without copying
 * or registering anything at run time.
 */
#include "economy/BuyEnergyUILogic.h"
#include "economy/recharge/RechargeUILogic.h"
#include "economy/shop/GoodsSourceUILogic.h"
#include "economy/shop/ShopMainUILogic.h"
#include "economy/shop/screens/BuyConfirmShopMaterialsBuyUILogic.h"
#include "economy/shop/screens/BuyConfirmUILogic.h"
#include "economy/shop/screens/ShopRecomRwardUILogic.h"
#include "economy/shop/screens/ShopRecommendUILogic.h"
#include "economy/store/NewStoreGiftBuyDisplayUILogic.h"
#include "economy/store/NewStoreLeftTabsUILogic.h"
#include "economy/vip/VipUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> EconomyScreens() {
  // Static, because the span refers to this array after the function has returned. A further
  // screen needs its header above and a row here; the size follows from the list.
  static constexpr ScreenRow kScreens[] = {Add<BuyEnergyUILogic>(),
                                           Add<GoodsSourceUILogic>(),
                                           Add<RechargeUILogic>(),
                                           Add<VipUILogic>(),
                                           Add<ShopMainUILogic>(),
                                           Add<BuyConfirmShopMaterialsBuyUILogic>(),
                                           Add<BuyConfirmUILogic>(),
                                           Add<ShopRecommendUILogic>(),
                                           Add<ShopRecommend::ShopRecomRwardUILogic>(),
                                           Add<NewStoreNamespace::NewStoreLeftTabsUILogic>(),
                                           Add<NewStoreNamespace::NewStoreGiftBuyDisplayUILogic>()};
  return kScreens;
}
