#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "economy/draws/material/ShopMaterielLotterylUI.h"
#include "economy/shop/ShopTab.h"

ShopTab MaterialShopTab() {
  return {.shop = std::uint32_t(kMaterialLottery), .panel = ShopTab::Of<ShopUI::ShopMaterielLotterylUI>()};
}
