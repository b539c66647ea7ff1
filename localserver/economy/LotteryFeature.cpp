/*
 * Offers the draws of several shops and carries them out, with free draws, tickets, discounts and
 * wishes. OfferOf turns a table row and the player's tallies into what the client shows, and
 * PayForDraw uses the same helpers for the price, so both agree. DrawInShop runs the checks, takes
 * the payment, gets prizes from Draws, lets GrantWish replace the last one and only then gives
 * them. Free draws, daily limits and VIP discounts are counted by the day, while a chosen wish and
 * its progress stay. The wish also enters the odds through AddWish, which LotteryFeature registers
 * with Draws.
 */
#include "base/Format.h"
#include "base/Number.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Shops.h"
#include "localserver/economy/Vip.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/VipRewards.h"
#include "rules/economy/Wishes.h"
#include "rules/lobby/Errors.h"
#include "tables/row_names.h"
#include "tables/rows_lottery.h"
#include "tables/rows_paint.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SHOP;

namespace {

// DrawInShop adds one for each request, so a draw of ten at once also counts as one here.
constexpr std::int64_t kMostADay = 100;  // draws of one offer

// The shops with draws: the function that unlocks each, and the record with its offers.
using Offers = std::vector<TLotteryInfo>;
// Every shop has its own message type with the same two fields. One instance for each type gives
// all of them the same signature, so that DrawShop can hold a plain function pointer.
template <class T> void SendOffers(const Player& player, std::uint32_t shop, Offers offers) {
  player.Send(T{.shop_id = shop, .lottery_list = std::move(offers)});
}
// The id ties a shop to requests and to the shopID of its rows; the type is what Shops::Send is
// called with.
struct DrawShop {
  std::uint32_t id;
  ESHOP_TYPE type;
  FunctionType function;
  void (*send)(const Player&, std::uint32_t shop, Offers);
};
constexpr DrawShop kDrawShops[] = {
    {DrawShopId::Supplies, eShop_Lottery1, FunctionType::SupplyShop, &SendOffers<TSM_SHOP_LOTTERY1>},
    {DrawShopId::Materials, eShop_Lottery2, FunctionType::MaterielLottery, &SendOffers<TSM_SHOP_LOTTERY2>},
    {DrawShopId::Blueprints, eShop_Lottery4, FunctionType::BluePrint, &SendOffers<TSM_SHOP_LOTTERY4>},
    {DrawShopId::Members, eShop_Lottery3, FunctionType::MemberSystem, &SendOffers<TSM_SHOP_LOTTERY3>},
    {DrawShopId::CommandRoom, eShop_Lottery5, FunctionType::CommandRoom, &SendOffers<TSM_SHOP_LOTTERY5>},
    {DrawShopId::Paints, eShop_Lottery8, FunctionType::Paint, &SendOffers<TSM_SHOP_LOTTERY8>},
};

// The wheel of paints has several items at each place.
Items PaintsAt(std::int64_t place) {
  // Collects the items of all rows with this place, each row up to its first empty id.
  Items items;
  for (const StdPaintingDrop& drop : GetMetaDataMap<StdPaintingDrop>())
    if (drop.drop_id == place)
      for (const ItemCount& one : ReadPairs(drop, "item{}", "count{}", PairRule::StopAtEmptyId)) items.push_back(one);
  return items;
}

// ---- wishes: a chosen item, which players get with every n-th draw (StdShopLotteryWish)

const StdShopLotteryWish* WishOf(const StdShopLotteryDrop& row) {
  // Null if the row has no wish or the wish isn't in its table; the callers test for it.
  return row.wish_id ? GetMetaData<StdShopLotteryWish>(row.wish_id) : nullptr;
}
// Holds the id of the chosen WishDrop, not a count.
Counter ChosenWish(const Player& player, const StdShopLotteryWish& wish) {
  return player.Tally(Format("wish.{0}", wish.id), Period::Ever);
}
// Kept by wish and not by offer, so offers with the same wish_id move one progress together.
Counter WishProgress(const Player& player, const StdShopLotteryWish& wish) {
  return player.Tally(Format("wish.progress.{0}", wish.id), Period::Ever);
}
// Empty if nothing is chosen, if the chosen id is no longer among the wishes, or if it has no
// items. GrantWish and AddWish rely on this when they divide by the number of items.
std::optional<WishDrop> ChosenDrop(const Player& player, const StdShopLotteryWish& wish) {
  const std::int64_t chosen = ChosenWish(player, wish);
  for (WishDrop& drop : WishesOf(wish))
    if (drop.id == chosen && !drop.items.empty()) return std::move(drop);
  return std::nullopt;
}

std::optional<TDesire> DesireOf(const Player& player, const StdShopLotteryDrop& row) {
  const StdShopLotteryWish* wish = WishOf(row);
  const auto chosen = wish ? ChosenDrop(player, *wish) : std::nullopt;
  if (!chosen) return std::nullopt;
  return TDesire{.unStdID = std::uint32_t(wish->id),
                 .unCurValue = std::uint32_t(WishProgress(player, *wish)),
                 .unDropID = std::uint32_t(chosen->id)};
}

// Replaces the last prize with the chosen item when that is due. As long as nothing is chosen, the progress stops just
// before.
void GrantWish(const Player& player, const StdShopLotteryDrop& row, std::vector<Won>& won) {
  const StdShopLotteryWish* wish = WishOf(row);
  if (!wish || won.empty()) return;
  Counter progress = WishProgress(player, *wish);
  const auto chosen = ChosenDrop(player, *wish);
  // With upper_limit 10 the progress climbs from 0 to 9, and the next call grants the wish and
  // starts again at 0. Without a choice it stays at 9, so the first call after choosing grants it.
  // DrawInShop calls this once for each request, so a draw of ten moves it by one step.
  if (!chosen || progress + 1 < wish->upper_limit) {
    progress = std::min<std::int64_t>(progress + 1, wish->upper_limit - 1);
    return;
  }
  progress = 0;
  // Only the item changes; the other fields remain those of the prize it replaces. If the wish has
  // several items, one is picked at random.
  won.back().item = {chosen->items[player.lobby.Random() % chosen->items.size()], 1};
}

// Adds the wish to the odds of a draw. Draws of other features have names such as lucky.3, which
// aren't numbers and are looked up as id 0.
void AddWish(const Player& player, std::string_view draw, std::vector<Chance>& odds) {
  const auto* row = GetMetaData<StdShopLotteryDrop>(ReadNumber<std::int64_t>(draw).value_or(0));
  const StdShopLotteryWish* wish = row ? WishOf(*row) : nullptr;
  const auto chosen = wish ? ChosenDrop(player, *wish) : std::nullopt;
  if (!chosen) return;
  // The wish takes one draw in upper_limit and the other prizes shrink to make room. With
  // upper_limit 10 and two items, the others keep 0.9 of their average and each item gets 0.05.
  const double share = 1. / wish->upper_limit;
  for (Chance& one : odds) one.average *= 1 - share;
  for (const std::int64_t item : chosen->items)
    odds.push_back({.item = {item, 1},
                    .part = "wish",
                    .average = share / double(chosen->items.size()),
                    .within = wish->upper_limit - WishProgress(player, *wish)});
}

// ---- prices

// VIPs pay 10% less for some draws of ten each day.
constexpr std::int64_t kTen = 10, kVipShare = 9000;
// One count for all shops and offers: a cheaper draw in one shop uses up the discount in the
// others too.
Counter VipTensToday(const Player& player) { return player.Tally("vip.draws", Period::Day); }
std::int64_t VipTensLeft(const Player& player, const StdShopLotteryDrop& row) {
  // Only draws of ten or more that have a price in money qualify. With 3 such draws a day in the
  // VIP row and 1 used, 2 are left; the lower bound of 0 holds if the count ever exceeds the row's
  // number.
  const StdVip* vip = row.lotteryType >= kTen && row.price > 0 ? VipRewards::RowOf(VipLevel(player)) : nullptr;
  return vip ? std::max<std::int64_t>(0, vip->draws - VipTensToday(player)) : 0;
}

// A discount is the share that is still paid, and a row without one pays the whole. The VIP share
// applies on top: an own share of 8000 becomes 7200.
std::int64_t DiscountOf(const Player& player, const StdShopLotteryDrop& row) {
  const std::int64_t own = row.discount > 0 ? row.discount : kWholeShare;
  return VipTensLeft(player, row) ? Share(own, kVipShare) : own;
}
std::int64_t PriceOfDraw(const Player& player, const StdShopLotteryDrop& row) {
  return Share(row.price, DiscountOf(player, row));
}
Counter DrawnToday(const Player& player, const StdShopLotteryDrop& row) {
  return player.Tally(Format("drawn.{0}", row.id), Period::Day);
}
// Free draws also count in DrawnToday, since DrawInShop raises that whichever way the draw is
// paid.
Counter FreeToday(const Player& player, const StdShopLotteryDrop& row) {
  return player.Tally(Format("drawn.free.{0}", row.id), Period::Day);
}

TLotteryInfo OfferOf(const Player& player, const StdShopLotteryDrop& row) {
  const std::int64_t free = std::max<std::int64_t>(0, row.freeCount - FreeToday(player, row));
  TLotteryInfo offer{.shop_id = std::uint32_t(row.shopID),
                     .id = std::uint32_t(row.id),
                     .free_count = std::uint32_t(free),
                     .last_count = std::uint32_t(std::max<std::int64_t>(0, kMostADay - DrawnToday(player, row))),
                     .price = std::uint32_t(PriceOfDraw(player, row)),
                     .discount = std::uint32_t(DiscountOf(player, row)),
                     .max_free_count = std::uint32_t(row.freeCount)};
  // Only an offer whose free draws are all used carries a recovery time.
  if (row.freeCount && !free) offer.recovry_time = std::uint32_t(Midnight(1));
  if (row.ItemId) {
    offer.cost_item_id = std::uint32_t(row.ItemId);
    // A quantity of 0 counts as one ticket, as in PayForDraw.
    offer.cost_item_count = std::uint32_t(std::max(1, row.ItemQuantity));
  }
  offer.vip_count = std::uint32_t(VipTensLeft(player, row));
  // Each guarantee is listed, but luck and drop_circle have room for one, so the last wins. With
  // latest 10 and missed 3, left_count is 7; it doesn't fall below 1.
  for (const Guarantee& sure : player.lobby.Part<Draws>().Guarantees(player, std::to_string(row.id))) {
    offer.must_get_info.push_back({.item_id = std::uint32_t(sure.item.id),
                                   .left_count = std::uint32_t(std::max<std::int64_t>(1, sure.latest - sure.missed)),
                                   .item_count = std::uint32_t(sure.item.count)});
    offer.luck = std::uint32_t(sure.missed);
    offer.drop_circle = std::uint32_t(sure.latest);
  }
  // A chosen wish brings its own progress in TDesire. Without a choice, the progress of the wish
  // overwrites the luck and drop_circle that a guarantee may have set above.
  if (const auto desire = DesireOf(player, row)) {
    offer.stDesire.Make() = *desire;
  } else if (const StdShopLotteryWish* wish = WishOf(row)) {  // draws count before something is chosen
    offer.luck = std::uint32_t(WishProgress(player, *wish));
    offer.drop_circle = std::uint32_t(wish->upper_limit);
  }
  return offer;
}

// Without those that have no prizes in draws.tsv.
Offers OffersOf(const Player& player, std::uint32_t shop) {
  Offers offers;
  for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
    if (row.shopID == std::int64_t(shop) && player.lobby.Part<Draws>().Has(std::to_string(row.id)))
      offers.push_back(OfferOf(player, row));
  return offers;
}

// Free draws are used first, then tickets, then money.
void PayForDraw(const Player& player, const StdShopLotteryDrop& row, bool byTicket) {
  const ItemCount ticket{row.ItemId, std::max(1, row.ItemQuantity)};
  if (byTicket && !row.ItemId) throw Refused(eRoom_NotForSale);  // the player hasn't agreed to pay money
  // A player who asks to pay by ticket keeps the free draws that are left.
  if (byTicket) return player.Pay(ticket);
  if (Counter free = FreeToday(player, row); free < row.freeCount) return void(++free);
  // Without a price in money, tickets are the only way to pay, so Pay is called even if the player
  // has too few. Otherwise too few tickets lead on to money.
  if (row.ItemId && (row.price <= 0 || player.Count(std::uint32_t(row.ItemId)) >= ticket.count))
    return player.Pay(ticket);
  if (row.price <= 0) throw Refused(eRoom_NotForSale);
  // The price must be read before the VIP count goes up. With one cheaper draw left, counting
  // first would leave none and charge this draw without the discount.
  player.Pay({MoneyItem(std::uint32_t(row.currencyType)), PriceOfDraw(player, row)});
  if (VipTensLeft(player, row)) ++VipTensToday(player);
}

// ---- requests

// An offer of a shop that is open to the player.
template <class Request>
std::pair<const DrawShop*, const StdShopLotteryDrop*> NeedOffer(const Player& player, const Request& request) {
  const auto* shop = std::ranges::find(kDrawShops, request.shop_id, &DrawShop::id);
  const auto* row = GetMetaData<StdShopLotteryDrop>(request.item_id);
  // The row must belong to the named shop, because the unlocking and opening checks below are made
  // for that shop alone. The order matters too: shop and row are dereferenced only after the tests
  // for their absence.
  if (shop == std::end(kDrawShops) || !row || row->shopID != std::int64_t(shop->id)) throw Refused(eRoom_NotForSale);
  player.Need(shop->function);
  Shops::NeedOpen(player, shop->id);
  return {shop, row};
}

// The limit, the existence of prizes and the room for them are checked before PayForDraw, so that
// nobody pays for a draw that could give nothing.
void DrawInShop(Player& player, const TCM_LOTTERY_REQUEST& request) {
  const auto [shop, row] = NeedOffer(player, request);
  Counter drawn = DrawnToday(player, *row);
  if (drawn >= kMostADay) throw Refused(eRoom_TooMuch);
  Draws& draws = player.lobby.Part<Draws>();
  const std::string draw = std::to_string(row->id);
  if (!draws.Has(draw)) throw Refused(eRoom_NotForSale);
  // One prize with room is enough. Those of the part "always" don't count, as they come along with
  // the draw and say nothing about the rest.
  const auto fits = [&](const Chance& one) {
    return one.part != "always" && player.HasRoom(std::uint32_t(one.item.id));
  };
  if (std::ranges::none_of(draws.OddsOf(player, draw), fits)) throw Refused(eRoom_StorageFull);
  ++drawn;
  // A plain number and not a Counter, so it keeps the count from before the payment for the
  // comparison below.
  const std::int64_t cheaper = VipTensToday(player);
  PayForDraw(player, *row, request.lottery_type == eLotteryType_Item);
  // The shop of this draw is left out here because its offers are sent anyway after the prizes.
  if (cheaper != VipTensToday(player))  // the other shops' prices may have risen
    for (const DrawShop& other : kDrawShops)
      if (other.id != shop->id) other.send(player, other.id, OffersOf(player, other.id));
  const int times = std::max(1, row->lotteryType);
  std::vector<Won> prizes = draws.Take(player, draw, times);
  // Must run before the loop that gives the prizes, or the player would get the replaced prize
  // instead of the wish.
  GrantWish(player, *row, prizes);
  TSM_LOTTERY_RESULT result{.shop_id = shop->id, .lottery_id = std::uint32_t(row->id)};
  for (const Won& won : prizes) {
    // Given one by one, so that a replacement takes the place of its prize.
    const GotItems got = player.Give(won.item, {.show = PROTO_ITEMPACK::emItemShowType_None});
    player.lobby.Part<Winnings>().Note(player, draw, got);
    // One prize can turn into several entries in what the player got, and each of them carries the
    // marks of its prize.
    for (TlotteryItemInfo& one : ListOf<TlotteryItemInfo>(got)) {
      one.must_drop = won.Certain();
      if (won.row) one.group_id = won.row;
      result.item_list.push_back(std::move(one));
    }
  }
  // Only this shop counts for tasks, and by the number of prizes: a draw of ten adds 10. A row
  // with a VehicleType counts for vehicles unless it has a wish.
  if (shop->id == DrawShopId::Materials)
    Did(player,
        row->VehicleType && !row->wish_id ? PROTO_TASKCOND::ETaskCondType_LotteryVehicles
                                          : PROTO_TASKCOND::ETaskCondType_LotteryEquip,
        times);
  // All offers of the shop, since some share a guarantee.
  player.Send(TSM_LOTTERY_UPDATE{.shop_id = shop->id,
                                 .update_list = OffersOf(player, shop->id),
                                 .is_lucky = std::ranges::any_of(prizes, &Won::best)});
  player.Answer(std::move(result));
}

void ChooseWish(Player& player, const TCM_DESIRE_UPDATE& request) {
  const auto* row = NeedOffer(player, request).second;
  const StdShopLotteryWish* wish = WishOf(*row);
  // The chosen id must be one of this wish's drops, since it is stored as it is.
  if (!wish || !std::ranges::count(WishesOf(*wish), std::int64_t(request.unDropID), &WishDrop::id))
    throw Refused(eRoom_NotForSale);
  // The progress stays as it is: a player who changes the choice just before the limit gets the
  // new item with the next draw.
  ChosenWish(player, *wish) = request.unDropID;
  TSM_DESIRE_UPDATE message{.shop_id = request.shop_id, .id = request.item_id};
  if (const auto desire = DesireOf(player, *row)) message.stDesire.Make() = *desire;
  // The wish takes the place of the draw's own cycle.
  player.Send(TSM_LOTTERY_UPDATE{.shop_id = request.shop_id, .update_list = OffersOf(player, request.shop_id)});
  player.Send(std::move(message));
}

}  // namespace

// The draws of shops. StdShopLotteryDrop has their prices and the number of draws at once, data/server/draws.tsv their
// content.
void LotteryFeature(Lobby& lobby) {
  lobby.Part<Draws>().SetRowItems("sector", &PaintsAt);
  lobby.Part<Draws>().AddOdds(&AddWish);
  Shops& shops = lobby.Part<Shops>();
  // The lambda keeps a reference to the shop's entry after this function returns, which works
  // because kDrawShops has static storage and the loop variable refers to its elements.
  for (const DrawShop& shop : kDrawShops)
    shops.Add({.id = shop.id, .type = shop.type, .send = [&shop](const Player& player) {
                 shop.send(player, shop.id, OffersOf(player, shop.id));
               }});
  lobby.Part<VipRises>().listeners.push_back([&shops](const Player& player) {  // more draws are cheaper now
    for (const DrawShop& shop : kDrawShops) shops.Send(player, shop.type);
  });
  lobby.On(DrawInShop);
  lobby.On(ChooseWish);
}
