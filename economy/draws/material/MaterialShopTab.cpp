/*
 * Describes the shop's tab for material draws by joining the shop's ID, its panel and gold as its
 * currency.
 */
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "economy/draws/material/ShopMaterielLotterylUI.h"
#include "economy/shop/ShopTab.h"
#include "tables/row_names.h"

ShopTab MaterialShopTab() {
  return {.shop = DrawShopId::Materials,
          .panel = ShopTab::Of<ShopUI::ShopMaterielLotterylUI>(),
          .currencies = {PROTO_ITEMPACK::CurrencyType_Gold}};
}
