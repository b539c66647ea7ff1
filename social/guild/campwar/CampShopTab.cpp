/*
 * Describes the camps' shop as a tab for EShopShowType::CampUI, the same place that the war
 * screen's armory button opens, with three currencies to pay in.
 */
#include "economy/shop/ShopTab.h"
#include "economy/shop/screens/ShopCommonUILogic.h"

// Where the money of the camps buys.
ShopTab CampShopTab() {
  using namespace PROTO_ITEMPACK;
  return {.shop = 1005,
          .name = "ID_Camp_ArmoryLabel",
          .panel = ShopTab::Of<ShopCommonUILogic>(),
          .function = FunctionType::Camp1,
          .place = EShopShowType::CampUI,
          .currencies = {CurrencyType_CampManeuver, CurrencyType_Silver, CurrencyType_Gold}};
}
