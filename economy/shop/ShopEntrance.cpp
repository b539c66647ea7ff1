#include "economy/shop/ShopLotteries.h"
#include "economy/shop/ShopTab.h"
#include "lobby/main/MainEntrances.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>

class ShopMainUILogic;
namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

// One button leads to all shops: each screen has tabs to the others.
static bool AnyFreeDraw() {
  const auto free = [](const ShopTab& tab) { return tab.IsRed(); };
  return std::ranges::any_of(OpenShopTabs(), free) ||
         std::ranges::any_of(OpenShopTabs(EShopShowType::SupplyShopUI), free);
}

void ShopEntrance(MainEntrances& main) {
  main.Add({.name = "ShopBuildButton",
            .place = MainPlace::Options,
            .order = 10,
            .text = "ID_Trade",
            .open = OpensBy<NewStoreNamespace::NewStoreLeftTabsUILogic>([] { UICommon::ShowQuickUI({QUI_TradeShop}); }),
            .event = "点击贸易"});
  main.Add({.name = "OldShopButton",
            .place = MainPlace::Options,
            .order = 20,
            .text = "ID_Store",
            .open = Opens<ShopMainUILogic>(EShopShowType::ShopUI),
            .event = "点击商城",
            .shown = HasShopTabs<EShopShowType::ShopUI>,
            .red = AnyFreeDraw,
            .reminds = true});
  main.Add({.name = "SupplyButton",
            .place = MainPlace::Options,
            .order = 30,
            .text = "ID_Welfare",
            .open = Opens<ShopMainUILogic>(EShopShowType::SupplyShopUI),
            .event = "点击补给",
            .shown = [] { return !HasShopTabs<EShopShowType::ShopUI>() && HasShopTabs<EShopShowType::SupplyShopUI>(); },
            .red = AnyFreeDraw});
}
