#pragma once

#include "economy/store/NewStoreBagPage.h"

#include <memory>
#include <string_view>

namespace NewStoreNamespace {

struct BagOfTab {
  std::string_view page;  // text id of its name
  BagList list = nullptr;
  std::int32_t tab = 0;
  std::uint32_t bag = 0;  // Offer::id
  BagsFollow follow = BagsFollow::No;
};

// One bag of the store with its whole content, and the button to buy it. It closes when the bag is no longer sold.
class NewStoreGiftBuyDisplayUILogic : public Dialog<BagOfTab> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  std::shared_ptr<OfferView> mBag;
};

}  // namespace NewStoreNamespace
