/*
 * Stores the goods of each shop as the server sends them, applies later changes to them and sends
 * purchases. Lookups return views into the stored vectors, so don't keep them across a new list
 * for the shop. A purchase changes nothing here; counts and prices wait for the server's update.
 */
#include "state/economy/shop/ShopGoods.h"

#include "net/session/NetSubsystem.h"

#include <algorithm>

void UpdateGoods(PROTO_SHOP::TShopItemInfo& goods, const PROTO_SHOP::TShopItemInfo& changed) {
  goods.buy_count = changed.buy_count;
  goods.sum_count = changed.sum_count;
  goods.currency_type = changed.currency_type;
  goods.discount = changed.discount;
  goods.price = changed.price;
}

void ShopGoods::Update(const PROTO_SHOP::TSM_SHOP_ITEM_UPDATE& update) {
  const auto shop = mShopCommonInfos.find(update.shop_id);
  if (shop == mShopCommonInfos.end()) return;
  for (const Goods& changed : update.update_list)
    for (Goods& one : shop->second)
      if (one.id == changed.id) {
        UpdateGoods(one, changed);
        // Copied here and not in UpdateGoods, whose other callers have to deal with this time
        // themselves.
        one.recover_time = changed.recover_time;
      }
}

std::span<const ShopGoods::Goods> ShopGoods::GetShopCommonItems(std::uint32_t shop) const {
  const auto found = mShopCommonInfos.find(shop);
  return found == mShopCommonInfos.end() ? std::span<const Goods>() : found->second;
}

const ShopGoods::Goods* ShopGoods::GetShopItemInfoByID(std::uint32_t goods) const {
  // Goes through the shops by ascending number; the first one that has the goods wins.
  for (const auto& [shop, all] : mShopCommonInfos)
    if (const auto found = std::ranges::find(all, goods, &Goods::id); found != all.end()) return &*found;
  return nullptr;
}

void DepotStageEvent::SendToServerShopCommonBuy(std::uint32_t shop, std::uint32_t goods, std::uint32_t count) {
  NetSubsystem::Send(PROTO_SHOP::TCM_SHOP_COMMON_BUY{.shop_id = shop, .item_id = goods, .count = count});
}
