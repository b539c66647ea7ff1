/*
 * Keeps the latest record of each shop with changing goods and decides when its red dot shows. The
 * preferences hold the refresh time of the goods that the player last saw, while mShops has the
 * current ones. Once the server clock has passed the stored time, Receive puts the shop into mNew,
 * and only Look takes it out again and stores the new time.
 */
#include "state/economy/shop/ShopSurplus.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "state/lobby/unlock/RedPointRank.h"

#include <algorithm>
#include <random>

// The setting that holds when the goods that the player has seen are replaced.
static std::string RefreshKey(std::uint32_t shop) {
  // The Uid keeps accounts that share a device apart.
  return Format("{0}_ShopRefreshTime{1}", GlobalDatas::Datas().Uid, shop);
}

void ShopSurplus::Receive(const Shop& message) {
  const auto [place, first] = mShops.try_emplace(message.shop_id, message);
  Shop& shop = place->second;
  // The old goods have to be saved before the next line overwrites the whole record. For a shop
  // that is new here, try_emplace has already copied the message, so both cases work alike.
  auto goods = message.items_list.empty() ? std::move(shop.items_list) : message.items_list;
  shop = message;
  shop.items_list = std::move(goods);
  // With the refresh time as seed, the same list gets the same order whenever it is sent again,
  // until the next refresh.
  if (!message.items_list.empty()) std::ranges::shuffle(shop.items_list, std::minstd_rand(message.refresh_time));

  // If the stored time has passed, there are new goods. It stays until the player has seen them, also over restarts.
  const std::string stored = GamePrefs::GetStringValue(RefreshKey(message.shop_id), "");
  const std::int64_t due = ReadNumber<std::int64_t>(stored).value_or(0);
  // Stored 1000, clock 1200: the goods are new, and the message's own refresh time isn't stored
  // yet. If nothing readable is stored, due is 0 and the shop starts without a dot.
  if (due > 0 && GlobalDatas::Datas().CurServerTime() >= due)
    mNew.insert(message.shop_id);
  else
    StoreRefresh(message.shop_id);
}

void ShopSurplus::StoreRefresh(std::uint32_t shop) const {
  if (const Shop* known = Of(shop)) GamePrefs::SetStringValue(RefreshKey(shop), std::to_string(known->refresh_time));
}

void ShopSurplus::Look(std::uint32_t shop) {
  if (mNew.erase(shop)) StoreRefresh(shop);
}

void ShopSurplus::Update(const PROTO_SHOP::TSM_SHOP_ITEM_UPDATE& update) {
  const auto shop = mShops.find(update.shop_id);
  if (shop == mShops.end()) return;
  // Goods are replaced in place, which keeps their shuffled order. Ids that the shop doesn't have
  // are not added.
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
  // New goods show the dot regardless of Reminds; a free refresh needs it.
  return received && (mNew.contains(shop) || (HasFree(*received) && Reminds()));
}
