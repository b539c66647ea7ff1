#include "economy/shop/ShopTab.h"
#include "lobby/unlock/FunctionUnlockManager.h"

#include <algorithm>

std::vector<ShopTab> OpenShopTabs(EShopShowType place) {
  std::vector<ShopTab> tabs;
  for (ShopTabRecord* const record : AllShopTabs()) {
    ShopTab tab = record();
    if (tab.place == place && FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(tab.function)))
      tabs.push_back(std::move(tab));
  }
  std::ranges::stable_sort(tabs, {}, &ShopTab::order);
  return tabs;
}

bool IsShopOpen(std::uint32_t shop) {
  return std::ranges::any_of(AllShopTabs(), [shop](ShopTabRecord* const record) {
    const ShopTab tab = record();
    return tab.shop == shop && FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(tab.function));
  });
}
