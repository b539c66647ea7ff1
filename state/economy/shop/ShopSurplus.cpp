#include "state/economy/shop/ShopSurplus.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "state/lobby/unlock/RedPointRank.h"

#include <algorithm>
#include <random>

void ShopSurplus::Receive(const Shop& message) {
  const auto [place, first] = mShops.try_emplace(message.shop_id, message);
  Shop& shop = place->second;
  auto goods = message.items_list.empty() ? std::move(shop.items_list) : message.items_list;
  shop = message;
  shop.items_list = std::move(goods);
  if (!message.items_list.empty()) std::ranges::shuffle(shop.items_list, std::minstd_rand(message.refresh_time));

  // The time of the next refresh is stored over restarts. If it has passed, there are new goods.
  const std::string key = Format("{0}_ShopRefreshTime{1}", GlobalDatas::Datas().Uid, message.shop_id);
  const std::int64_t due = ReadNumber<std::int64_t>(GamePrefs::GetStringValue(key, "")).value_or(0);
  if (due > 0 && GlobalDatas::Datas().CurServerTime() >= due) mNew.insert(message.shop_id);
  GamePrefs::SetStringValue(key, std::to_string(message.refresh_time));
}

void ShopSurplus::Update(const PROTO_SHOP::TSM_SHOP_ITEM_UPDATE& update) {
  const auto shop = mShops.find(update.shop_id);
  if (shop == mShops.end()) return;
  for (const PROTO_SHOP::TShopItemInfo& changed : update.update_list)
    for (PROTO_SHOP::TShopItemInfo& one : shop->second.items_list)
      if (one.id == changed.id) one = changed;
}

const ShopSurplus::Shop* ShopSurplus::Of(std::uint32_t shop) const {
  const auto found = mShops.find(shop);
  return found == mShops.end() ? nullptr : &found->second;
}

bool ShopSurplus::Reminds() {
  constexpr std::int32_t kSurplus = 42;  // FunctionType
  return HasRedPointRank(kSurplus);
}

bool ShopSurplus::IsRed(std::uint32_t shop) const {
  const Shop* received = Of(shop);
  return received && (mNew.contains(shop) || (received->free_count > 0 && Reminds()));
}
