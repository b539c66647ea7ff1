#pragma once

#include "economy/shop/ShopGoods.h"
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

// Why the player can't use the shop, or can't buy the goods; empty if they can.
std::string Locked(const StdShopCommon& shop);
std::string Locked(const StdShopCommonItem& goods);

// Asks how many to buy, or says why it isn't possible. Any other widget can offer goods this way.
void OfferToBuy(const GoodsOffer& offer);
// The same for an item of a shop. Returns false if the shop doesn't sell it to the player now.
bool OfferToBuy(std::uint32_t shop, std::uint32_t item);

class CommonItem : public Cell<GoodsOffer> {
public:
  using Offer = GoodsOffer;
  using Cell<GoodsOffer>::Cell;
  void LoadUI() override;
  void ReloadDatas(Offer offer) override;
  void ShowResetTime();  // once a second

private:
  std::shared_ptr<PublicItemUI> mItem;
};

}  // namespace ShopUI
