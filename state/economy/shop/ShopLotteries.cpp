#include "state/economy/shop/ShopLotteries.h"

#include "core/Services.h"
#include "net/session/NetSubsystem.h"
#include "state/match/MatchDatas.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

std::span<const ShopLotteries::Offer> ShopLotteries::GetShopLottery(std::uint32_t shop) const {
  const auto found = mTLotteryInfos.find(shop);
  return found == mTLotteryInfos.end() ? std::span<const Offer>() : found->second;
}

const ShopLotteries::Offer* ShopLotteries::GetShopLottery(std::uint32_t shop, std::uint32_t id) const {
  const auto offers = GetShopLottery(shop);
  const auto found = std::ranges::find(offers, id, &Offer::id);
  return found == offers.end() ? nullptr : &*found;
}

void ShopLotteries::UpdateShopLottery(const PROTO_SHOP::TSM_LOTTERY_UPDATE& update) {
  IsLucky = update.is_lucky;
  const auto shop = mTLotteryInfos.find(update.shop_id);
  if (shop == mTLotteryInfos.end()) return;
  for (const Offer& changed : update.update_list)
    for (Offer& offer : shop->second)
      if (offer.id == changed.id) offer = changed;
}

bool ShopLotteries::IsFree(const Offer& offer) {
  return offer.free_count && std::int64_t(offer.recovry_time) <= GlobalDatas::Datas().CurServerTime();
}
bool ShopLotteries::HasFree(std::uint32_t shop) const { return std::ranges::any_of(GetShopLottery(shop), &IsFree); }

bool ShopLotteries::SendToServerShopLotteryRequest(std::uint32_t shop, std::uint32_t id) {
  const TeamRecord& team = MatchDatas::Ins().mTeamInfodata;
  if (team && team.OwnerisReady() && !team.OwnerisCaptain()) {
    Services::Ins().Warn(L("ID_Shop_LotteryTeamErrorTip"));
    return false;
  }
  if (Ins().mDrawing.Waits()) return false;
  if (const Offer* offer = Ins().GetShopLottery(shop, id)) Ins().LotteryOldLuckValue = offer->luck;
  return Ins().mDrawing.Send(PROTO_SHOP::TCM_LOTTERY_REQUEST{.shop_id = shop, .item_id = id});
}

void ShopLotteries::SendToServerDesireUpdate(std::uint32_t shop, std::uint32_t drop, std::uint32_t id) {
  NetSubsystem::Send(PROTO_SHOP::TCM_DESIRE_UPDATE{.item_id = id, .unDropID = drop, .shop_id = shop});
}

void ShopLotteries::UpdateDesire(const PROTO_SHOP::TSM_DESIRE_UPDATE& wanted) {
  for (Offer& offer : mTLotteryInfos[wanted.shop_id])
    if (offer.id == wanted.id) offer.stDesire = wanted.stDesire;
}
