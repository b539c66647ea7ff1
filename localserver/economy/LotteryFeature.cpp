#include "base/Format.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Shops.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_SHOP.h"
#include "tables/rows_lottery.h"
#include "tables/rows_paint.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SHOP;

namespace {

constexpr std::int64_t kMostADay = 100;  // of one offer

// The shops that have draws: what opens them, and in which record their offers are told.
using Offers = std::vector<TLotteryInfo>;
template <class T> void TellOffers(const Player& player, std::uint32_t shop, Offers offers) {
  player.Send(T{.shop_id = shop, .lottery_list = std::move(offers)});
}
struct DrawShop {
  std::uint32_t id;
  ESHOP_TYPE type;
  FunctionType function;
  void (*tell)(const Player&, std::uint32_t shop, Offers);
};
constexpr DrawShop kDrawShops[] = {
    {2003, eShop_Lottery3, FunctionType::MemberSystem, &TellOffers<TSM_SHOP_LOTTERY3>},
    {2005, eShop_Lottery5, FunctionType::CommandRoom, &TellOffers<TSM_SHOP_LOTTERY5>},
    {2008, eShop_Lottery8, FunctionType::Paint, &TellOffers<TSM_SHOP_LOTTERY8>},
};

// The wheel of paint shows several things at each place.
Items PaintsAt(std::int64_t place) {
  Items items;
  for (const StdPaintingDrop& drop : GetMetaDataMap<StdPaintingDrop>())
    if (drop.drop_id == place)
      for (const ItemCount& one : ReadPairs(drop, "item{}", "count{}", PairRule::StopAtEmptyId)) items.push_back(one);
  return items;
}

// ---- what they cost

std::int64_t DiscountOf(const StdShopLotteryDrop& row) { return row.discount > 0 ? row.discount : kWholeShare; }
std::int64_t PriceOfDraw(const StdShopLotteryDrop& row) {
  return std::int64_t(row.price) * DiscountOf(row) / kWholeShare;
}
Counter DrawnToday(const Player& player, const StdShopLotteryDrop& row) {
  return player.Tally(Format("drawn.{0}", row.id), Period::Day);
}
Counter FreeToday(const Player& player, const StdShopLotteryDrop& row) {
  return player.Tally(Format("drawn.free.{0}", row.id), Period::Day);
}

TLotteryInfo OfferOf(const Player& player, const StdShopLotteryDrop& row) {
  const std::int64_t free = std::max<std::int64_t>(0, row.freeCount - FreeToday(player, row));
  TLotteryInfo offer{.shop_id = std::uint32_t(row.shopID),
                     .id = std::uint32_t(row.id),
                     .free_count = std::uint32_t(free),
                     .last_count = std::uint32_t(std::max<std::int64_t>(0, kMostADay - DrawnToday(player, row))),
                     .price = std::uint32_t(PriceOfDraw(row)),
                     .discount = std::uint32_t(DiscountOf(row)),
                     .max_free_count = std::uint32_t(row.freeCount)};
  if (row.freeCount && !free) offer.recovry_time = std::uint32_t(Midnight(1));
  if (row.ItemId)
    offer.cost_item_id = std::uint32_t(row.ItemId),
    offer.cost_item_count = std::uint32_t(std::max(1, row.ItemQuantity));
  for (const Guarantee& sure : player.lobby.Part<Draws>().Guarantees(player, std::to_string(row.id)))
    offer.must_get_info.push_back({.item_id = std::uint32_t(sure.item.id),
                                   .left_count = std::uint32_t(std::max<std::int64_t>(1, sure.latest - sure.missed))});
  return offer;
}

Offers OffersOf(const Player& player, std::uint32_t shop) {
  Offers offers;
  for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
    if (row.shopID == std::int64_t(shop)) offers.push_back(OfferOf(player, row));
  return offers;
}

// What is free comes first, then what tickets pay for, then money.
void PayForDraw(const Player& player, const StdShopLotteryDrop& row) {
  if (Counter free = FreeToday(player, row); free < row.freeCount) return void(++free);
  const ItemCount ticket{row.ItemId, std::max(1, row.ItemQuantity)};
  if (row.ItemId && (row.price <= 0 || player.Has(std::uint32_t(row.ItemId)) >= ticket.count))
    return player.Pay(ticket);
  if (row.price <= 0) throw Refused(eRoom_NotForSale);
  player.Pay({MoneyItem(std::uint32_t(row.currencyType)), PriceOfDraw(row)});
}

// ---- what players ask for

void DrawInShop(Player& player, const TCM_LOTTERY_REQUEST& wish) {
  const auto* shop = std::ranges::find(kDrawShops, wish.shop_id, &DrawShop::id);
  const auto* row = GetMetaData<StdShopLotteryDrop>(wish.item_id);
  if (shop == std::end(kDrawShops) || !row || row->shopID != std::int64_t(shop->id)) throw Refused(eRoom_NotForSale);
  player.Need(shop->function);
  Counter drawn = DrawnToday(player, *row);
  if (drawn >= kMostADay) throw Refused(eRoom_TooMuch);
  Draws& draws = player.lobby.Part<Draws>();
  const std::string draw = std::to_string(row->id);
  if (!draws.Has(draw)) throw Refused(eRoom_NotForSale);
  ++drawn;
  PayForDraw(player, *row);
  TSM_LOTTERY_RESULT result{.shop_id = shop->id, .lottery_id = std::uint32_t(row->id)};
  for (const Won& won : draws.Take(player, draw, std::max(1, row->lotteryType))) {
    // One by one: what comes instead of a prize stands in its place.
    const GotItems got = player.Give(won.item, {.show = PROTO_ITEMPACK::emItemShowType_None});
    player.lobby.Part<Winnings>().Note(player, draw, got);
    for (TlotteryItemInfo& one : ListOf<TlotteryItemInfo>(got)) {
      one.must_drop = won.Certain();
      if (won.row) one.group_id = won.row;
      result.item_list.push_back(std::move(one));
    }
  }
  // All offers of the shop: some share what comes at the latest.
  player.Send(TSM_LOTTERY_UPDATE{.shop_id = shop->id, .update_list = OffersOf(player, shop->id)});
  player.Answer(std::move(result));
}

}  // namespace

// The draws of shops. StdShopLotteryDrop tells what they cost and how many they are at once, data/server/draws.tsv what
// they hold.
void LotteryFeature(Lobby& lobby) {
  lobby.Part<Draws>().Rows("sector", &PaintsAt);
  for (const DrawShop& shop : kDrawShops)
    lobby.Part<Shops>().Add({.id = shop.id, .type = shop.type, .tell = [&shop](const Player& player) {
                               shop.tell(player, shop.id, OffersOf(player, shop.id));
                             }});
  lobby.On(DrawInShop);
}
