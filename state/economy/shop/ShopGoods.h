#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SHOP.h"

#include <cstdint>
#include <map>
#include <span>
#include <vector>

// The goods of shops with fixed prices, from the server (ShopMessages.cpp). The id of goods is their row of
// StdShopCommonItem. ShopCommonUILogic shows a shop; any screen can have one.
struct ShopGoods : LoginDatas<ShopGoods> {
  using Goods = PROTO_SHOP::TShopItemInfo;

  void AddShopCommons(std::uint32_t shop, std::vector<Goods> goods) { mShopCommonInfos[shop] = std::move(goods); }
  void Update(const PROTO_SHOP::TSM_SHOP_ITEM_UPDATE& update);  // ignores unknown goods

  std::span<const Goods> GetShopCommonItems(std::uint32_t shop) const;  // empty until the server has sent the goods
  const Goods* GetShopItemInfoByID(std::uint32_t goods) const;          // null if no shop has these goods

private:
  std::map<std::uint32_t, std::vector<Goods>> mShopCommonInfos;  // by shop
};

// Takes what a sale or a new price changes. The server may leave out the rest.
void UpdateGoods(PROTO_SHOP::TShopItemInfo& goods, const PROTO_SHOP::TShopItemInfo& changed);

struct ShopGoodsEvents : RunDatas<ShopGoodsEvents> {
  TFunctionCallback<std::uint32_t> OnReceiveShopItemUpdate;  // with the number of the shop that has changed
  Callback<void(const std::vector<PROTO_SHOP::TItemInfo>& bought)>
      OnReceiveBuyResult;  // the player has bought something
};

namespace DepotStageEvent {
void SendToServerShopCommonBuy(std::uint32_t shop, std::uint32_t goods, std::uint32_t count);
}
