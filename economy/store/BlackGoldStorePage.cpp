#include "economy/shop/screens/CommonItem.h"
#include "economy/shop/screens/ShopCommonUILogic.h"
#include "economy/store/StorePage.h"
#include "state/economy/shop/ShopLocks.h"
#include "state/garage/vehicles/VehicleDatas.h"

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
  const StdShopCommon* Filters() const override { return nullptr; }  // the store has its own tabs
  // What is sold out or owned comes last. Otherwise the largest `sort` comes first, as everywhere in the store.
  Order OrderOf(const ShopUI::GoodsOffer& offer) const override {
    const bool needed = VehicleDatas::Ins().CheckAllBattleVehicleIsneedItem(std::uint32_t(offer.item->id));
    return {ShopUI::IsGone(offer), !ShopLocks::Of(*offer.row).empty(), !needed, -offer.row->sort};
  }

private:
  std::int32_t mTab = 0;
};

}  // namespace NewStoreNamespace

StorePage BlackGoldStorePage() {
  return {.type = ENewStoreType::BlackGoldShop,
          .name = "ID_BlackGoldShop",
          .panel = {"ShopCommonUILogic", ShopTab::Of<NewStoreNamespace::NewStoreBlackGoldUILogic>().create},
          .text = "ID_StoreDesc",
          .sells = [](std::int32_t) { return true; }};
}
