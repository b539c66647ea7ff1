// Shops that sell goods at fixed prices: StdShopCommonItem lists the goods, and how many players can buy in a period.
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Scores.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/Prices.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SHOP;

namespace {

// Each shop has its own record for its goods.
using Goods = std::vector<TShopItemInfo>;
// One instance for each record type, so that kGoodsShops can hold plain function pointers of the
// same type.
template <class T> void SendGoods(const Player& player, std::uint32_t shop, Goods goods) {
  player.Send(T{.shop_id = shop, .items_list = std::move(goods)});
}
struct GoodsShop {
  std::uint32_t id;  // a row of StdShopCommon
  ESHOP_TYPE type;
  void (*send)(const Player&, std::uint32_t shop, Goods);
  FunctionType function = FunctionType::None;  // unlocks a shop that has no tab in StdShopRank
  bool ofGuild = false;                        // only for guild members, who share the stock
  FunctionType Opens() const { return function == FunctionType::None ? Shops::FunctionOf(id) : function; }
};
constexpr GoodsShop kGoodsShops[] = {
    {1001, eShop_Common1, &SendGoods<TSM_SHOP_COMMON1>},
    {1002, eShop_Common2, &SendGoods<TSM_SHOP_COMMON2>},
    {1003, eShop_Common3, &SendGoods<TSM_SHOP_COMMON3>},
    {1004, eShop_Common8, &SendGoods<TSM_SHOP_COMMON8>, FunctionType::ArmyGroup, true},
    {1005, eShop_Common5, &SendGoods<TSM_SHOP_COMMON5>},
    {1006, eShop_Common6, &SendGoods<TSM_SHOP_COMMON6>},
    {1007, eShop_Common7, &SendGoods<TSM_SHOP_COMMON7>},
    {1011, eShop_Common11, &SendGoods<TSM_SHOP_COMMON11>},
    {1012, eShop_Common12, &SendGoods<TSM_SHOP_COMMON12>},
    {1013, eShop_Common13, &SendGoods<TSM_SHOP_COMMON13>, FunctionType::BluePrint},
    {1014, eShop_Common14, &SendGoods<TSM_SHOP_COMMON14>},
    {1015, eShop_Common15, &SendGoods<TSM_SHOP_COMMON15>},
    {1018, eShop_Common18, &SendGoods<TSM_SHOP_COMMON18>, FunctionType::TradeShop},
    {1020, eShop_Common20, &SendGoods<TSM_SHOP_COMMON20>},
    {1021, eShop_Common21, &SendGoods<TSM_SHOP_COMMON21>},
    {1022, eShop_Common22, &SendGoods<TSM_SHOP_COMMON22>},
};

// Whose purchases count together: the player's, or those of the whole guild, as a negative number.
std::int64_t BuyerIn(const Player& player, const GoodsShop& shop) {
  // The sign keeps guilds and players apart in the buyer column of shop_bought: guild 7 is stored
  // as -7, the player with role 7 as 7.
  return shop.ofGuild ? -player.lobby.Part<Guilds>().Need(player).id : player.role;
}

// The number of the period in which purchases count together; 0: for ever.
std::int64_t PeriodOf(const Lobby& lobby, const StdShopCommonItem& row) {
  // A stock of 3 days on day 100 gives period 33, which covers days 99 to 101. The week is a case
  // of its own because it follows the lobby's week number instead of a division of days.
  const std::int64_t days = DaysOfStock(row);
  return days == 0 ? 0 : days == kWeekOfStock ? lobby.Week() : lobby.Day() / days;
}
std::int64_t EndOfPeriod(const Lobby& lobby, const StdShopCommonItem& row) {
  // Must match PeriodOf, or players would see a wrong time for the new stock. A stock of 3 days on
  // day 100 gives 3 - 100 % 3 = 2 midnights ahead: the start of day 102 and of period 34.
  const std::int64_t days = DaysOfStock(row);
  if (days == 0) return 0;
  return days == kWeekOfStock ? Scores::WeekBegins(lobby.Week() + 1) : Midnight(int(days - lobby.Day() % days));
}

// Nothing has to reset the counts: a row from an earlier period doesn't match the query, so the
// count starts again at 0, and the next purchase replaces that row.
std::int64_t BoughtOf(const Lobby& lobby, std::int64_t buyer, const StdShopCommonItem& row) {
  return lobby.db
      .First<std::int64_t>("SELECT count FROM shop_bought WHERE buyer = ? AND goods = ? AND period = ?", buyer, row.id,
                           PeriodOf(lobby, row))
      .value_or(0);
}

TShopItemInfo DescribeGoods(const Lobby& lobby, std::int64_t buyer, const StdShopCommonItem& row) {
  return {.id = std::uint32_t(row.id),
          .buy_count = std::uint32_t(BoughtOf(lobby, buyer, row)),
          .sum_count = std::uint32_t(row.sumCount),
          .discount = std::uint32_t(row.discount),
          .price = std::uint32_t(row.price),
          .currency_type = std::uint32_t(row.currencyType),
          .recover_time = std::uint32_t(EndOfPeriod(lobby, row))};
}

// Goods of features that this server's tables don't have yet are left out.
void SendShop(const Player& player, const GoodsShop& shop) {
  const std::int64_t buyer = BuyerIn(player, shop);
  Goods goods;
  for (const StdShopCommonItem& row : GetMetaDataMap<StdShopCommonItem>())
    if (row.shopID == std::int64_t(shop.id) && GetMetaData<StdItem>(row.itemID))
      goods.push_back(DescribeGoods(player.lobby, buyer, row));
  shop.send(player, shop.id, std::move(goods));
}

void BuyGoods(Player& player, const TCM_SHOP_COMMON_BUY& request) {
  const auto* shop = std::ranges::find(kGoodsShops, request.shop_id, &GoodsShop::id);
  const auto* row = GetMetaData<StdShopCommonItem>(request.item_id);
  // An unknown row leaves item null, so the check below refuses before row is read. The goods must
  // also belong to the requested shop, or the conditions of one shop would be applied to goods of
  // another.
  const StdItem* item = row ? GetMetaData<StdItem>(row->itemID) : nullptr;
  if (shop == std::end(kGoodsShops) || !item || row->shopID != std::int64_t(shop->id)) throw Refused(eRoom_NotForSale);
  // The rules are checked before Pay, so an order that breaks one costs nothing. SendShop doesn't
  // check them: players can be sent goods that they can't buy yet.
  player.Need(shop->Opens());
  const std::int64_t buyer = BuyerIn(player, *shop);
  if (request.count == 0 || request.count > kLargestOrder) throw Refused(eRoom_TooMuch);
  Shops::NeedOpen(player, shop->id);
  if (!Shops::AreMet(player, *row)) throw Refused(eShop_Locked);
  Shops::NeedNew(player, {{item->id, 1}}, request.count);
  // The total after this order, so an order that goes past the limit is refused as a whole: with 3
  // of 5 bought, 2 more pass and 3 more don't. A sumCount of 0 means no limit, and nothing is
  // stored for such goods.
  const std::int64_t bought = BoughtOf(player.lobby, buyer, *row) + request.count;
  if (row->sumCount > 0 && bought > row->sumCount) throw Refused(eShop_SoldOut);
  player.Pay({MoneyItem(std::uint32_t(row->currencyType)), GoodsPrice(row->price, row->discount) * request.count});
  if (row->sumCount > 0)
    player.db.Run("INSERT OR REPLACE INTO shop_bought VALUES (?, ?, ?, ?)", buyer, row->id,
                  PeriodOf(player.lobby, *row), bought);
  // One unit of an order can hold several items: a row count of 10 ordered 3 times gives 30. A row
  // count of 0 is taken as 1.
  const std::int64_t count = std::int64_t(std::max(1, row->count)) * request.count;
  const GotItems got = player.Give({row->itemID, count}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  // Described after the purchase is stored, so that buy_count includes it. Guild members share the
  // stock, so for a guild shop the guild is told and not just the buyer.
  const TSM_SHOP_ITEM_UPDATE left{.shop_id = shop->id, .update_list = {DescribeGoods(player.lobby, buyer, *row)}};
  if (shop->ofGuild)
    player.lobby.Part<Guilds>().Tell(player, player.lobby.Part<Guilds>().Need(player), left, row->id);
  else
    player.Send(left);
  Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy, request.count, shop->id);
  player.Answer(TSM_BUY_RESULT{.item_list = ListOf<TItemInfo>(got)});
}

}  // namespace

void ShopFeature(Lobby& lobby) {
  // The period isn't part of the key, so a buyer has one row for an article, however many periods
  // pass.
  lobby.Tables("shops", {"CREATE TABLE shop_bought (buyer INTEGER, goods INTEGER, period INTEGER, count INTEGER, "
                         "PRIMARY KEY (buyer, goods))"});
  Shops& shops = lobby.Part<Shops>();
  // The lambda keeps a reference to an element of kGoodsShops, which exists for the whole program.
  // Guild shops don't greet, because BuyerIn needs a guild that the player may not have; the
  // handlers below send them to members.
  for (const GoodsShop& shop : kGoodsShops)
    shops.Add({.id = shop.id,
               .type = shop.type,
               .send = [&shop](const Player& player) { SendShop(player, shop); },
               .greets = !shop.ofGuild});
  const auto sendGuildShops = [](const Player& player) {
    for (const GoodsShop& shop : kGoodsShops)
      if (shop.ofGuild) SendShop(player, shop);
  };
  Guilds& guilds = lobby.Part<Guilds>();
  // On entering and joining.
  guilds.OnWelcome([sendGuildShops](const Player& player, const Guild&) { sendGuildShops(player); });
  lobby.OnEnter([&shops](Player& player) { shops.Greet(player); });
  lobby.OnNewDay([sendGuildShops, &shops, &guilds](Player& player) {
    shops.Greet(player);
    if (guilds.Of(player.role)) sendGuildShops(player);
  });
  lobby.On([&shops](Player& player, const TCM_SHOP_REQUEST& request) { shops.Send(player, request.type); });
  lobby.On(BuyGoods);
}
