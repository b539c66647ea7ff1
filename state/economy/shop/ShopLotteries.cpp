/*
 * Keeps the draws that each shop offers, decides how the next one is paid and sends the request.
 * Offers from the server pass through CompleteOffer before anyone reads them, both when they are
 * added and when they are updated. IsFree and TicketsFor work on such completed offers. A request
 * first checks the team and whether a draw is still waiting, then remembers the luck, and only
 * then sends.
 */
#include "state/economy/shop/ShopLotteries.h"

#include "core/Services.h"
#include "net/session/NetSubsystem.h"
#include "state/economy/shop/ShopLocks.h"
#include "state/garage/items/ItemManager.h"
#include "state/match/MatchDatas.h"
#include "tables/row_names.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cstdint>

std::span<const ShopLotteries::Offer> ShopLotteries::GetShopLottery(std::uint32_t shop) const {
  const auto found = mTLotteryInfos.find(shop);
  return found == mTLotteryInfos.end() ? std::span<const Offer>() : found->second;
}

const ShopLotteries::Offer* ShopLotteries::GetShopLottery(std::uint32_t shop, std::uint32_t id) const {
  const auto offers = GetShopLottery(shop);
  const auto found = std::ranges::find(offers, id, &Offer::id);
  return found == offers.end() ? nullptr : &*found;
}

// For blueprints and the command room the table has the prices: the server only says which share of them is paid. Free
// draws never wait there: the time is that of the next one.
static void CompleteOffer(ShopLotteries::Offer& offer) {
  const auto* row = GetMetaData<StdShopLotteryDrop>(offer.id);
  // Offers of other shops, and those without a row, keep the price and the time from the server.
  if (!row || !(offer.shop_id == DrawShopId::CommandRoom || offer.shop_id == DrawShopId::Blueprints)) return;
  // The cap keeps the price from rising above the table's if the server sends more than the whole
  // share.
  offer.price = std::uint32_t(Share(row->price, std::min<std::int64_t>(offer.discount, kWholeShare)));
  // IsFree compares this time with the clock, so a time left here would hide the free draw.
  if (offer.free_count) offer.recovry_time = 0;
}

void ShopLotteries::AddShopLottery(std::uint32_t shop, Offers offers) {
  std::ranges::for_each(offers, CompleteOffer);
  mTLotteryInfos[shop] = std::move(offers);
}

// The server may leave out what a draw doesn't change.
static void UpdateOffer(ShopLotteries::Offer& offer, const ShopLotteries::Offer& changed) {
  offer.last_count = changed.last_count;
  offer.price = changed.price;
  offer.recovry_time = changed.recovry_time;
  offer.vip_count = changed.vip_count;
  offer.free_count = changed.free_count;
  offer.discount = changed.discount;
  offer.luck = changed.luck;
  offer.drop_circle = changed.drop_circle;
  offer.discount_itemid = changed.discount_itemid;
  offer.stDesire = changed.stDesire;
  // An empty list means that the server left it out, so the old one stays.
  if (!changed.must_get_info.empty()) offer.must_get_info = changed.must_get_info;
  // Must come last: the lines above have put back the server's own price and time, which this
  // corrects again.
  CompleteOffer(offer);
}

void ShopLotteries::UpdateShopLottery(const PROTO_SHOP::TSM_LOTTERY_UPDATE& update) {
  // Set before the shop is looked up, so it is also kept when the shop's offers aren't known.
  if (update.shop_id == DrawShopId::CommandRoom) IsLucky = update.is_lucky;
  const auto shop = mTLotteryInfos.find(update.shop_id);
  if (shop == mTLotteryInfos.end()) return;
  for (const Offer& changed : update.update_list)
    for (Offer& offer : shop->second)
      if (offer.id == changed.id) UpdateOffer(offer, changed);
}

bool ShopLotteries::IsFree(const Offer& offer) {
  // A free draw needs a count that is left, a time that has passed and a shop without a lock.
  return offer.free_count && std::int64_t(offer.recovry_time) <= GlobalDatas::Datas().CurServerTime() &&
         ShopLocks::Of(offer.shop_id).empty();
}
bool ShopLotteries::HasFree(std::uint32_t shop) const { return std::ranges::any_of(GetShopLottery(shop), &IsFree); }

// Other servers don't name the tickets for materials, which the table has, and for single draws of the command room.
static ItemCount TicketsOf(const ShopLotteries::Offer& offer, const StdShopLotteryDrop* row) {
  constexpr int kRequisition = 705178;
  if (!offer.cost_item_id && offer.shop_id == DrawShopId::Materials && row && row->ItemId)
    return {row->ItemId, std::max(1, row->ItemQuantity)};
  if (!offer.cost_item_id && offer.shop_id == DrawShopId::CommandRoom && row && row->lotteryType <= 1)
    return {offer.price ? kRequisition : 0, 1};
  return {std::int64_t(offer.cost_item_id), std::int64_t(offer.cost_item_count)};
}

static bool IsOnlyForTickets(const StdShopLotteryDrop* row) {
  constexpr int kForTickets = 4;  // Subtypes
  return row && row->Subtypes == kForTickets;
}

ItemCount ShopLotteries::TicketsFor(const Offer& offer) {
  const auto* row = GetMetaData<StdShopLotteryDrop>(offer.id);
  const ItemCount tickets = TicketsOf(offer, row);
  const auto has = [&] { return ItemManager::HowMany(std::uint32_t(tickets.id)) >= tickets.count; };
  // Suppose a draw costs 10 tickets and the player has 7. With a price of 300 the result is none,
  // so money pays; with a price of 0 it is the 10 tickets, although they are too few. A free draw
  // gives none. Rows that are only for tickets skip all these tests.
  return IsOnlyForTickets(row) || (tickets.id && !IsFree(offer) && (!offer.price || has())) ? tickets : ItemCount();
}

// ELOTTERY_TYPE. Draws of paints that have no price cost an item, too. For the command room the server decides.
static std::uint32_t PaidWith(std::uint32_t id, const ShopLotteries::Offer* offer) {
  // For an unknown offer the shop counts as 0, which must be neither of the two shops below, as
  // their cases read the offer. The row alone then decides.
  const std::uint32_t shop = offer ? offer->shop_id : 0;
  const bool forItem = shop == DrawShopId::Paints      ? !offer->price
                       : shop == DrawShopId::Materials ? ShopLotteries::TicketsFor(*offer).id != 0
                                                       : IsOnlyForTickets(GetMetaData<StdShopLotteryDrop>(id));
  return forItem ? PROTO_SHOP::eLotteryType_Item : PROTO_SHOP::eLotteryType_Currency;
}

bool ShopLotteries::SendToServerShopLotteryRequest(std::uint32_t shop, std::uint32_t id) {
  const TeamRecord& team = MatchDatas::Ins().mTeamInfodata;
  // The captain may still draw, and so may members who aren't ready.
  if (team && team.OwnerisReady() && !team.OwnerisCaptain()) {
    Services::Ins().Warn(L("ID_Shop_LotteryTeamErrorTip"));
    return false;
  }
  // Checked before the luck is saved, so that a second click doesn't overwrite the value that
  // belongs to the waiting draw.
  if (Ins().mDrawing.Waits()) return false;
  const Offer* offer = Ins().GetShopLottery(shop, id);
  // Has to be saved now, because the update with the new luck arrives before the result.
  if (offer) Ins().LotteryOldLuckValue = offer->luck;
  return Ins().mDrawing.Send(
      PROTO_SHOP::TCM_LOTTERY_REQUEST{.shop_id = shop, .item_id = id, .lottery_type = PaidWith(id, offer)});
}

// Leaves the stored offer as it is; its stDesire changes when the server's answer reaches
// UpdateDesire.
void ShopLotteries::SendToServerDesireUpdate(std::uint32_t shop, std::uint32_t drop, std::uint32_t id) {
  NetSubsystem::Send(PROTO_SHOP::TCM_DESIRE_UPDATE{.item_id = id, .unDropID = drop, .shop_id = shop});
}

void ShopLotteries::UpdateDesire(const PROTO_SHOP::TSM_DESIRE_UPDATE& wanted) {
  for (Offer& offer : mTLotteryInfos[wanted.shop_id])
    if (offer.id == wanted.id) offer.stDesire = wanted.stDesire;
}
