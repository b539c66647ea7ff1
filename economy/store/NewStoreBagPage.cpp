#include "economy/store/NewStoreBagPage.h"

#include "base/KeepOrder.h"
#include "economy/store/NewStoreGiftBuyDisplayUILogic.h"
#include "economy/store/StorePage.h"
#include "ui/UISubsystem.h"

#include <algorithm>

namespace NewStoreNamespace {

// A tap opens the gift bag's window, whatever the bag contains.
class NewStoreBagPage::Tile : public OfferView {
public:
  using OfferView::OfferView;
  TFunctionCallback<std::uint32_t> OnOpen;
  void LoadUI() override {
    OfferView::LoadUI();
    need("OpenButton").click({*this, [this](const Ref<engine::Node>&) { OnOpen(mOffer.id); }});
  }
  void Show(const Offer& bag) {
    ShowOffer(bag);
    UpdateActive("Items", bag.icon.empty());
    UpdateActive("BagIcon", !bag.icon.empty());
    if (!bag.icon.empty()) UpdateTexture("BagIcon", bag.icon);
  }
};

void NewStoreBagPage::LoadResource() {
  mBags.OnNew([this](Tile& tile) {
    tile.OnOpen = {*this, [this](std::uint32_t bag) {
                     UISubsystem::PushUIPlugin<NewStoreGiftBuyDisplayUILogic>(
                         nullptr, BagOfTab{mName, mList, mTab, bag, mFollow});
                   }};
    // The page may be empty now. If new bags follow, the store stays on it until the server's list comes.
    tile.OnEnd = {*this, [this] { mFollow == BagsFollow::Yes ? ReloadDatas() : StoreEvents::Ins().changed(); }};
  });
  need("BagView", mBags);
}

void NewStoreBagPage::ShowUI(const Param& tab) {
  const bool returns = GetRootOwner()->IsCovered();  // to the bags as they were
  if (!returns) mOrder.clear();
  mTab = std::int32_t(tab.Int().value_or(0));
  Listen(StoreEvents::Ins().changed, &NewStoreBagPage::ReloadDatas);
  Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &NewStoreBagPage::ReloadDatas);
  Screen::ShowUI(tab);
  if (!returns) UpdateScrollViewReposition("BagView");  // all tabs share this page
}

void NewStoreBagPage::ReloadDatas() {
  std::vector<Offer> bags = mList(mTab);
  // Sold ones last, unless they bring rewards.
  std::ranges::stable_partition(bags, [](const Offer& bag) { return bag.goods.done.empty() || bag.rewards; });
  KeepOrder(bags, mOrder, &Offer::id);
  UpdateActive("NoBags", bags.empty());
  mBags.Show(std::move(bags), &Tile::Show, kKeepPlace);
}

}  // namespace NewStoreNamespace
