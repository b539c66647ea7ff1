/*
 * Describes the tab of kWeekShop: its panel is a ShopRecommendUILogic, and it is open while
 * ShopOffers::Sells accepts the shop.
 */
#include "economy/shop/ShopTab.h"
#include "economy/shop/screens/ShopRecommendUILogic.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/shop/ShopOffers.h"

// The tab with this week's offer.
ShopTab OfferShopTab() {
  return {.shop = OfferRules::kWeekShop, .panel = ShopTab::Of<ShopRecommendUILogic>(), .open = [](std::uint32_t shop) {
            return ShopOffers::Ins().Sells(shop);
          }};
}
