#include "economy/draws/supplies/ShopLotteryUI.h"
#include "economy/shop/ShopTab.h"

ShopTab SuppliesShopTab() {
  return {.shop = ShopUI::ShopLotteryUI::kShop, .panel = ShopTab::Of<ShopUI::ShopLotteryUI>()};
}
