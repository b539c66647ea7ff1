/*
 * Joins the server's gift packs with their table rows and answers questions about them by type.
 * Bonuses are kept in a list of their own. Each of the two messages replaces its list completely
 * and then calls ReLoadDataCallback, so listeners may run between the two.
 */
#include "state/economy/giftbags/GiftPackManager.h"

#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_GIFT_PACK;

void GiftPackManager::AddData(const TSM_GIFT_PACK_INFO& message) {
  mGiftPackList.clear();
  // Packs without a table row are dropped. This keeps `std` non-null, which the methods below rely
  // on when they read the type and the VIP level.
  for (const stGiftPack& pack : message.gift_pack_list)
    if (const auto* row = GetMetaData<StdDailyGift>(pack.std_id)) mGiftPackList.push_back({pack, row});
  ReLoadDataCallback();
}
void GiftPackManager::AddExtendData(const TSM_EXTEND_GIFT_PACK_INFO& message) {
  mGiftPackExtendList.assign(message.extend_list.begin(), message.extend_list.end());
  ReLoadDataCallback();
}

std::vector<GiftPackData> GiftPackManager::GetDataByType(GiftPackType type) const {
  std::vector<GiftPackData> packs;
  std::ranges::copy_if(mGiftPackList, std::back_inserter(packs),
                       [type](const GiftPackData& pack) { return pack.std->type == int(type); });
  return packs;
}

std::uint32_t GiftPackManager::GetMaxVipByType(GiftPackType type) const {
  // Stays 0 if there are no packs of this type.
  int level = 0;
  for (const GiftPackData& pack : GetDataByType(type)) level = std::max(level, pack.std->viplevel);
  return std::uint32_t(level);
}

bool GiftPackManager::CanOneKeyBuy(GiftPackType type) const {
  // A single purchase of the type rules it out, and monthly packs never qualify.
  return type != GiftPackType::GiftPack_Monthly &&
         std::ranges::none_of(GetDataByType(type), [](const GiftPackData& pack) { return pack.proto.buy_count > 0; });
}

bool GiftPackManager::HasBonus(emGiftPackType type) const {
  return std::ranges::count(mGiftPackExtendList, type, &stExtendGiftPack::gift_type) > 0;
}
emGiftPackStatus GiftPackManager::BonusOf(emGiftPackType type) const {
  const auto bonus = std::ranges::find(mGiftPackExtendList, type, &stExtendGiftPack::gift_type);
  // A missing bonus looks the same as one that wasn't bought; HasBonus tells them apart.
  return bonus == mGiftPackExtendList.end() ? emNotBuy : bonus->status;
}

int GiftPackManager::HasNotGet() const {
  // Packs and bonuses add up: two claimable packs and one claimable bonus give 3.
  return int(std::ranges::count(mGiftPackList, emNotGet, [](const GiftPackData& pack) { return pack.proto.status; }) +
             std::ranges::count(mGiftPackExtendList, emNotGet, &stExtendGiftPack::status));
}
bool GiftPackManager::HasNotGetByType(GiftPackType type) const {
  return BonusOf(emGiftPackType(type)) == emNotGet ||
         std::ranges::any_of(GetDataByType(type),
                             [](const GiftPackData& pack) { return pack.proto.status == emNotGet; });
}
