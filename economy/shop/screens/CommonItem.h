#pragma once

#include "state/economy/shop/ShopGoods.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemUI.h"

#include <memory>
#include <string>

namespace ShopUI {

// Goods with their price, stock and conditions. A tap asks how many to buy.
struct GoodsOffer {
  ShopGoods::Goods goods;
  const StdShopCommonItem* row = nullptr;
  const StdItem* item = nullptr;
};

std::uint32_t OwnCount(const StdItem& item);  // how many the player has, whatever the item turns into; 0 for members
bool IsGone(const GoodsOffer& offer);         // sold out, or owned and had only once

// Asks how many to buy, or shows why a purchase isn't possible. Any widget can use it to sell goods.
void OfferToBuy(const GoodsOffer& offer);
// The same for an item of a shop. Returns false if the shop doesn't sell it to the player now.
bool OfferToBuy(std::uint32_t shop, std::uint32_t item);

class CommonItem : public Cell<GoodsOffer> {
public:
  using Offer = GoodsOffer;
  using Cell<GoodsOffer>::Cell;
  void LoadUI() override;
  void ReloadDatas(Offer offer) override;
  void ShowResetTime();  // updates the remaining time until the stock is reset; called once a second

private:
  std::shared_ptr<PublicItemUI> mItem;
};

}  // namespace ShopUI
