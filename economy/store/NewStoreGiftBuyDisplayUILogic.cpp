/*
 * Shows one bag in a window of its own. Each reload builds the tab's list again and finds the bag
 * by its id, so the window follows purchases and updates from the server. A bag that has gone
 * closes the window, unless new ones are awaited.
 */
#include "economy/store/NewStoreGiftBuyDisplayUILogic.h"

#include "economy/store/StorePage.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/shop/ShopOffers.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace NewStoreNamespace {

void NewStoreGiftBuyDisplayUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Bag", mBag);
  mBag->OnEnd = {*this, [this] {
                   // If new bags follow, the end alone changes nothing here; the window waits for
                   // the next update event.
                   if (mData && mData->follow == BagsFollow::No) ReloadDatas();
                 }};
}

void NewStoreGiftBuyDisplayUILogic::ShowUI(const Param& param) {
  Listen(StoreEvents::Ins().changed, &NewStoreGiftBuyDisplayUILogic::ReloadDatas);
  Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &NewStoreGiftBuyDisplayUILogic::ReloadDatas);
  Dialog<BagOfTab>::ShowUI(param);
}

void NewStoreGiftBuyDisplayUILogic::ReloadDatas() {
  if (!mData) return;
  UpdateLabel("Title", L(mData->page));
  const std::vector<Offer> bags = mData->list(mData->tab);
  const auto bag = std::ranges::find(bags, mData->bag, &Offer::id);
  if (bag == bags.end()) {
    // While the list is awaited, the old bag stays visible.
    const bool follows = mData->follow == BagsFollow::Yes && ShopOffers::Ins().Awaits(OfferRules::kBagShop);
    return follows ? void() : void(NamedUI::Close(this));
  }
  Offer offer = *bag;
  offer.goods.price.question.clear();  // this window is the confirmation
  mBag->ShowOffer(offer);
}

}  // namespace NewStoreNamespace
