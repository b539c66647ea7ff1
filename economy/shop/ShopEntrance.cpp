#include "economy/shop/ShopTab.h"
#include "economy/store/StorePage.h"
#include "lobby/main/MainEntrances.h"
#include "state/economy/shop/ShopSurplus.h"

#include <algorithm>

class ShopMainUILogic;

// One button leads to all shops and to the store: each screen has tabs to the others.
// New goods count by themselves, since their shop may be red already because of a free refresh.
static int RedTabs() {
  const ShopSurplus& surplus = ShopSurplus::Ins();
  const bool reminds = ShopSurplus::Reminds();
  int red = IsStoreRed() + (reminds ? surplus.CountNew() : 0);
  for (const EShopShowType place : {EShopShowType::ShopUI, EShopShowType::SupplyShopUI})
    red += int(std::ranges::count_if(
        OpenShopTabs(place), [&](const ShopTab& tab) { return tab.IsRed() && (reminds || !surplus.Of(tab.shop)); }));
  return red;
}

void ShopEntrance(MainEntrances& main) {
  main.Add({.name = "OldShopButton",
            .place = MainPlace::Options,
            .order = 20,
            .text = "ID_Store",
            .open = Opens<ShopMainUILogic>(EShopShowType::ShopUI),
            .event = "点击商城",
            .shown = HasShopTabs<EShopShowType::ShopUI>,
            .red = RedTabs,
            .reminds = true});
  main.Add({.name = "SupplyButton",
            .place = MainPlace::Options,
            .order = 30,
            .text = "ID_Welfare",
            .open = Opens<ShopMainUILogic>(EShopShowType::SupplyShopUI),
            .event = "点击补给",
            .shown = [] { return !HasShopTabs<EShopShowType::ShopUI>() && HasShopTabs<EShopShowType::SupplyShopUI>(); },
            .red = RedTabs});
}
