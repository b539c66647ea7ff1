#include "economy/store/StorePage.h"
#include "lobby/main/ActivityPageUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "state/economy/shop/ShopOffers.h"

#include <algorithm>

namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

// The store's page also shows a vehicle that the player has bought in this fortnight.
static bool SellsVehicle() {
  return std::ranges::any_of(ShopOffers::Ins().GetShopRecommendInfos(OfferRules::kVehicleShop),
                             [](const ShopOffers::Group& group) {
                               const auto& bag = group.items_list.front();
                               return !bag.sum_count || bag.buy_count < bag.sum_count;
                             });
}

// The vehicle of the fortnight has its own button, and the bags for a limited time can have a page of the carousel.
// Players reach the rest of the store through the shop.
void StoreEntrance(MainEntrances& main) {
  constexpr int kVehiclePage = int(ENewStoreType::Vehicle) * 100000, kBagPage = int(ENewStoreType::XianShi) * 100000;
  constexpr int kBags = 37;
  main.Add({.name = "LimitedTimeGiftButton",
            .place = MainPlace::Events,
            .order = 146,
            .text = "ID_Limited_time_gift_button",
            .open = Opens<NewStoreNamespace::NewStoreLeftTabsUILogic>(kBagPage),
            .shown = [] { return ActivityPageUILogic::Has(kBags) && TimedBagDatas::Ins().EndsFirst(BagPlace::Store); },
            .page = kBags});
  main.Add({.name = "FortnightButton",
            .place = MainPlace::Events,
            .order = 145,
            .text = "ID_Offer_VehicleOfTheFortnight",
            .open = Opens<NewStoreNamespace::NewStoreLeftTabsUILogic>(kVehiclePage),
            .shown = SellsVehicle,
            .page = 38,
            .ends = [] {
              const auto vehicles = ShopOffers::Ins().GetShopRecommendInfos(OfferRules::kVehicleShop);
              return vehicles.empty() ? 0 : ShopOffers::EndOf(vehicles.front());
            }});
}
