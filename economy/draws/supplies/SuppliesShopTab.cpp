#include "economy/draws/supplies/ShopLotteryUI.h"
#include "economy/shop/ShopTab.h"
#include "tables/row_names.h"

ShopTab SuppliesShopTab() { return {.shop = DrawShopId::Supplies, .panel = ShopTab::Of<ShopUI::ShopLotteryUI>()}; }
