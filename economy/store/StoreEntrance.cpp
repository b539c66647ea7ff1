#include "economy/store/StorePage.h"
#include "lobby/main/MainEntrances.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/shop/ShopOffers.h"

namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

// The vehicle of the fortnight has its own button; players reach the rest of the store through the shop.
void StoreEntrance(MainEntrances& main) {
  constexpr int kVehiclePage = int(ENewStoreType::Vehicle) * 100000;
  main.Add({.name = "FortnightButton",
            .place = MainPlace::Events,
            .order = 145,
            .text = "ID_Offer_VehicleOfTheFortnight",
            .open = Opens<NewStoreNamespace::NewStoreLeftTabsUILogic>(kVehiclePage),
            .shown = [] { return ShopOffers::Ins().Sells(OfferRules::kVehicleShop); },
            .page = 37,
            .ends =
                [] {
                  const auto vehicles = ShopOffers::Ins().GetShopRecommendInfos(OfferRules::kVehicleShop);
                  return vehicles.empty() ? 0 : ShopOffers::EndOf(vehicles.front());
                }});
}
