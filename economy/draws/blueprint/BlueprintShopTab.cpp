/*
 * Describes the shop's tab for blueprint draws: its panel, the name of the draw, the help text and
 * two currencies.
 */
#include "economy/draws/blueprint/BlueprintLotteryUI.h"
#include "economy/shop/ShopTab.h"
#include "tables/row_names.h"

ShopTab BlueprintShopTab() {
  return {.shop = DrawShopId::Blueprints,
          .panel = ShopTab::Of<BlueprintLotteryUI>(),
          .draw = "53",
          .help = "ID_Draw_PlansHelp",
          .currencies = {PROTO_ITEMPACK::CurrencyType_BluePrint, PROTO_ITEMPACK::CurrencyType_Gold}};
}
