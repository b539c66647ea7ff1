#include "economy/shop/screens/CommonItem.h"
#include "economy/shop/screens/ShopCommonUILogic.h"
#include "economy/store/StorePage.h"

namespace NewStoreNamespace {

// The goods that are sold for black gold, filtered by tab.
class NewStoreBlackGoldUILogic : public ShopCommonUILogic {
public:
  static constexpr std::int32_t kShop = 1018;
  void ShowUI(const Param& tab) override {
    mTab = std::int32_t(tab.Int().value_or(0));
    ShopCommonUILogic::ShowUI(kShop);
  }

protected:
  std::vector<ShopUI::GoodsOffer> Offers() const override {
    auto offers = ShopCommonUILogic::Offers();
    std::erase_if(offers, [this](const ShopUI::GoodsOffer& one) { return one.row->labelNumber != mTab; });
    return offers;
  }
  bool PutsGoneLast() const override { return true; }

private:
  std::int32_t mTab = 0;
};

}  // namespace NewStoreNamespace

StorePage BlackGoldStorePage() {
  return {.type = ENewStoreType::BlackGoldShop,
          .name = "ID_BlackGoldShop",
          .panel = {"ShopCommonUILogic", ShopTab::Of<NewStoreNamespace::NewStoreBlackGoldUILogic>().create},
          .text = "ID_StoreDesc"};
}
