/*
 * Records one panel, shared by shops of the same kind.
 */
#include "economy/shop/ShopTab.h"
#include "economy/shop/screens/ShopRefreshUILogic.h"

ShopTab SurplusShopTab() { return {.shop = 3001, .panel = ShopTab::Of<ShopRefreshUILogic>()}; }
