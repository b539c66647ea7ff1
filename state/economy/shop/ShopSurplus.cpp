#include "state/economy/shop/ShopSurplus.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "state/lobby/unlock/RedPointRank.h"

#include <algorithm>
#include <random>

void ShopSurplus::Receive(const Shop& told) {
  const auto [place, first] = mShops.try_emplace(told.shop_id, told);
  Shop& shop = place->second;
  auto goods = told.items_list.empty() ? std::move(shop.items_list) : told.items_list;
  shop = told;
  shop.items_list = std::move(goods);
  if (!told.items_list.empty()) std::ranges::shuffle(shop.items_list, std::minstd_rand(told.refresh_time));

  // The time of the next refresh is stored over restarts. If it has passed, there are new goods.
  const std::string key = Format("ShopRefreshTime{0}", told.shop_id);
  const std::int64_t due = ReadNumber<std::int64_t>(GamePrefs::GetStringValue(key, "")).value_or(0);
  if (due > 0 && GlobalDatas::Datas().CurServerTime() >= due) mNew.insert(told.shop_id);
  GamePrefs::SetStringValue(key, std::to_string(told.refresh_time));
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

bool ShopSurplus::IsRed(std::uint32_t shop) const {
  constexpr std::int32_t kSurplus = 42;  // FunctionType
  const Shop* told = Of(shop);
  return told && (mNew.contains(shop) || (told->free_count > 0 && HasRedPointRank(kSurplus)));
}
