/*
 * Describes the shop's tab for supplies: it names the panel to show and counts as open while
 * ShopLotteries lists at least one offer.
 */
#include "economy/draws/supplies/ShopLotteryUI.h"
#include "economy/shop/ShopTab.h"
#include "state/economy/shop/ShopLotteries.h"
#include "tables/row_names.h"

// Other servers needn't have these draws.
ShopTab SuppliesShopTab() {
  return {.shop = DrawShopId::Supplies, .panel = ShopTab::Of<ShopUI::ShopLotteryUI>(), .open = [](std::uint32_t shop) {
            return !ShopLotteries::Ins().GetShopLottery(shop).empty();
          }};
}
