/*
 * Describes the store page of the regular gift bags and its panel. DailyBags selects the bags of
 * one tab, both for the panel's list and for deciding whether the tab sells anything. The red dots
 * come from the rewards of the same shop's groups.
 */
#include "economy/store/NewStoreBagPage.h"
#include "economy/store/StorePage.h"
#include "rules/economy/OfferRules.h"

#include <algorithm>

namespace NewStoreNamespace {
namespace {

// A group gives at most one bag, and none if OfferOf finds no offer for it.
std::vector<Offer> DailyBags(std::int32_t tab) {
  std::vector<Offer> bags;
  for (const ShopOffers::Group& group : ShopOffers::Ins().GetShopRecommendInfos(OfferRules::kBagShop))
    if (GetMetaData<StdShopRecommendGroup>(group.shop_group)->ShopSortLabelNumber == tab)
      if (auto bag = OfferOf(OfferRules::kBagShop, group)) bags.push_back(std::move(*bag));
  return bags;
}

// Asks the groups directly, without building their offers.
bool HasRewards(std::int32_t tab) {
  return std::ranges::any_of(
      ShopOffers::Ins().GetShopRecommendInfos(OfferRules::kBagShop), [tab](const ShopOffers::Group& group) {
        return GetMetaData<StdShopRecommendGroup>(group.shop_group)->ShopSortLabelNumber == tab &&
               ShopOffers::RewardsOf(group) > 0;
      });
}

}  // namespace

// Gift bags of the day, the week and payday.
class NewStoreDailyBagUILogic : public NewStoreBagPage {
public:
  // With BagsFollow::Yes the panel reloads itself when a bag ends, instead of announcing a change
  // to the whole store.
  NewStoreDailyBagUILogic() : NewStoreBagPage("ID_RiChang", &DailyBags, BagsFollow::Yes) {}
};

}  // namespace NewStoreNamespace

StorePage DailyStorePage() {
  using namespace NewStoreNamespace;
  // `open`, `red` and `awaits` concern the whole shop, while `redIn` and `sells` concern a single
  // tab.
  return {.type = ENewStoreType::RiChang,
          .name = "ID_RiChang",
          .panel = {"NewStoreBagPage", ShopTab::Of<NewStoreDailyBagUILogic>().create},
          .text = "ID_StoreDescBags",
          .open = [] { return ShopOffers::Ins().Sells(OfferRules::kBagShop); },
          .red = [] { return ShopOffers::Ins().RewardsIn(OfferRules::kBagShop) > 0; },
          .redIn = HasRewards,
          .sells = [](std::int32_t tab) { return !DailyBags(tab).empty(); },
          .awaits = [] { return ShopOffers::Ins().Awaits(OfferRules::kBagShop); }};
}
