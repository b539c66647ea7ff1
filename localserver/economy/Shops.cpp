#include "localserver/economy/Shops.h"

#include "localserver/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

void Shops::Tell(const Player& player, PROTO_SHOP::ESHOP_TYPE type) const {
  const auto shop = std::ranges::find(all_, type, &Shop::type);
  if (shop == all_.end()) throw Refused(eRoom_NotForSale);
  shop->tell(player);
}

void Shops::Greet(const Player& player) const {
  for (const Shop& shop : all_)
    if (shop.greets) shop.tell(player);
}

FunctionType Shops::FunctionOf(std::uint32_t shop) {
  for (const StdShopRank& row : GetMetaDataMap<StdShopRank>())
    if (std::uint32_t(row.id) == shop) return FunctionType(row.FunctionOpen);
  return FunctionType::None;
}

}  // namespace localserver
