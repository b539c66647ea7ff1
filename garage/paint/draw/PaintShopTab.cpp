/*
 * Describes the shop's tab for paint draws: its panel, help and currencies, and a check that
 * reports it as busy while the wheel turns.
 */
#include "economy/shop/ShopTab.h"
#include "garage/paint/draw/PaintingLotteryUILogic.h"
#include "tables/row_names.h"

ShopTab PaintShopTab() {
  return {.shop = DrawShopId::Paints,
          .panel = ShopTab::Of<PaintingLotteryUILogic>(),
          .draw = "31",
          .help = "ID_Help_Explain40",
          .busy = [] { return PaintingLotteryManager::Ins().IsTurntableing; },
          .currencies = {PROTO_ITEMPACK::CurrencyType_Paint, PROTO_ITEMPACK::CurrencyType_Silver,
                         PROTO_ITEMPACK::CurrencyType_Gold}};
}
