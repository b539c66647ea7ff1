#include "economy/draws/blueprint/BlueprintLotteryUI.h"
#include "economy/shop/ShopTab.h"

ShopTab BlueprintShopTab() {
  return {.shop = BlueprintLotteryUI::mBlueprintLotteryID,
          .panel = ShopTab::Of<BlueprintLotteryUI>(),
          .draw = "53",
          .currencies = {PROTO_ITEMPACK::CurrencyType_BluePrint, PROTO_ITEMPACK::CurrencyType_Gold}};
}
