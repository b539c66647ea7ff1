#include "base/Format.h"
#include "base/Guard.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_SHOP.h"
#include "tables/rows_item.h"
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

// ---- what is in them

struct Prize {
  Items items;  // one of these
  std::int64_t weight = 0;
  std::int64_t latest = 0;  // comes with every so-many-th draw at the latest; 0: by chance alone
  std::uint32_t group = 0;  // of the wheel on which it is shown
  int turn = 0;             // in a round of them, 1 to 31, each comes once
};
struct DrawPart {
  std::string name;  // of its counter: offers that stand together share it
  bool always = false;
  std::vector<Prize> finds;
};

std::vector<std::int64_t> NumbersIn(const std::string& cell) {  // "17|18"
  std::vector<std::int64_t> numbers;
  if (!cell.empty())
    ForEachPart(cell, "|", [&](std::string_view one) { numbers.push_back(ReadNumber<std::int64_t>(one).value_or(0)); });
  return numbers;
}

// Without items of its own a line stands for all that the wheel shows at its group.
Items ItemsOf(const DataRow& row) {
  Items items;
  for (const std::int64_t item : NumbersIn(row.Text("items"))) items.push_back({item, row.Number("count")});
  if (!items.empty()) return items;
  for (const StdPaintingDrop& drop : GetMetaDataMap<StdPaintingDrop>())
    if (drop.drop_id == row.Number("group"))
      for (const ItemCount& one : ReadPairs(drop, "item{}", "count{}", PairRule::StopAtEmptyId)) items.push_back(one);
  return items;
}

// A wrong line is left out, and the log tells.
using DrawLines = std::vector<DataRow>;
DrawLines ReadLines(const Player& player) { return ServerRows(player.lobby, "draws.tsv"); }

std::vector<DrawPart> PartsOf(const DrawLines& lines, std::int64_t offer) {
  std::vector<DrawPart> parts;
  for (const DataRow& row : lines) {
    if (!std::ranges::count(NumbersIn(row.Text("draws")), offer)) continue;
    Prize find{ItemsOf(row), row.Number("weight"), row.Number("latest"), std::uint32_t(row.Number("group")),
               int(row.Number("turn"))};
    const bool good =
        !find.items.empty() && find.weight > 0 && std::ranges::all_of(find.items, [](const ItemCount& one) {
          return one.count > 0 && GetMetaData<StdItem>(one.id);
        });
    if (!good) {
      ReportException("draws.tsv", "a line of " + row.Text("draws") + " with " + row.Text("items") + " can't be used");
      continue;
    }
    const std::string name = Format("draw.{0}.{1}", row.Text("draws"), row.Text("part"));
    auto part = std::ranges::find(parts, name, &DrawPart::name);
    if (part == parts.end()) part = parts.insert(parts.end(), DrawPart{name, row.Text("part") == "always", {}});
    part->finds.push_back(std::move(find));
  }
  return parts;
}

// After how many draws something certain comes; nothing when all is left to chance.
std::optional<std::int64_t> LatestOf(const DrawPart& part) {
  std::int64_t latest = 0;
  for (const Prize& one : part.finds)
    if (one.latest && (!latest || one.latest < latest)) latest = one.latest;
  return latest ? std::optional(latest) : std::nullopt;
}

// Whose turn it is: any that hasn't come in this round yet. 0: the part has none.
int TakeTurn(const Player& player, const DrawPart& part) {
  if (!part.finds.front().turn) return 0;
  Counter round = player.Tally(part.name + ".round", Period::Ever);  // a bit for each that has come
  std::vector<int> left;
  const auto collect = [&] {
    for (const Prize& one : part.finds)
      if (!(round >> one.turn & 1) && !std::ranges::count(left, one.turn)) left.push_back(one.turn);
  };
  collect();
  if (left.empty()) {
    round = 0;
    collect();
  }
  const int turn = left[player.lobby.Random() % left.size()];
  round += std::int64_t{1} << turn;
  return turn;
}

TlotteryItemInfo DrawOne(const Player& player, const DrawPart& part) {
  const auto latest = LatestOf(part);
  Counter missed = player.Tally(part.name, Period::Ever);
  const bool due = latest && missed + 1 >= *latest;
  const int turn = TakeTurn(player, part);
  const auto weight = [due, turn](const Prize& one) {
    return one.turn != turn || (due && !one.latest) ? 0 : one.weight;
  };
  std::int64_t all = 0;
  for (const Prize& one : part.finds) all += weight(one);
  std::int64_t left = std::int64_t(player.lobby.Random() % std::uint64_t(all));
  const Prize& found = *std::ranges::find_if(part.finds, [&](const Prize& one) { return (left -= weight(one)) < 0; });
  if (latest) missed = found.latest ? 0 : missed + 1;
  const ItemCount& item = found.items[player.lobby.Random() % found.items.size()];
  TlotteryItemInfo told{.std_id = std::uint32_t(item.id), .count = std::uint32_t(item.count), .must_drop = part.always};
  if (found.group) told.group_id = found.group;
  return told;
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

TLotteryInfo OfferOf(const Player& player, const StdShopLotteryDrop& row, const DrawLines& lines) {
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
  for (const DrawPart& part : PartsOf(lines, row.id))
    if (const auto latest = LatestOf(part)) {
      const auto sure = std::ranges::find_if(part.finds, [](const Prize& one) { return one.latest > 0; });
      const std::int64_t missed = player.Tally(part.name, Period::Ever);
      offer.must_get_info.push_back({.item_id = std::uint32_t(sure->items.front().id),
                                     .left_count = std::uint32_t(std::max<std::int64_t>(1, *latest - missed))});
    }
  return offer;
}

Offers OffersOf(const Player& player, std::uint32_t shop, const DrawLines& lines) {
  Offers offers;
  for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
    if (row.shopID == std::int64_t(shop)) offers.push_back(OfferOf(player, row, lines));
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
  const DrawLines lines = ReadLines(player);
  const std::vector<DrawPart> parts = PartsOf(lines, row->id);
  if (parts.empty()) throw Refused(eRoom_NotForSale);
  ++drawn;
  PayForDraw(player, *row);
  TSM_LOTTERY_RESULT result{.shop_id = shop->id, .lottery_id = std::uint32_t(row->id)};
  for (int i = 0; i < std::max(1, row->lotteryType); ++i)
    for (const DrawPart& part : parts) {
      const TlotteryItemInfo prize = DrawOne(player, part);
      // One by one: what comes instead of a prize stands in its place.
      const GotItems got = player.Give({prize.std_id, prize.count}, {.show = PROTO_ITEMPACK::emItemShowType_None});
      for (TlotteryItemInfo& one : ListOf<TlotteryItemInfo>(got)) {
        one.must_drop = prize.must_drop;
        one.group_id = prize.group_id;
        result.item_list.push_back(std::move(one));
      }
    }
  // All offers of the shop: some share what comes at the latest.
  player.Send(TSM_LOTTERY_UPDATE{.shop_id = shop->id, .update_list = OffersOf(player, shop->id, lines)});
  player.Answer(std::move(result));
}

}  // namespace

// The draws of shops. StdShopLotteryDrop tells what they cost and how many they are at once, data/server/draws.tsv what
// they hold.
void LotteryFeature(Lobby& lobby) {
  for (const DrawShop& shop : kDrawShops)
    lobby.Part<Shops>().Add({.id = shop.id, .type = shop.type, .tell = [&shop](const Player& player) {
                               shop.tell(player, shop.id, OffersOf(player, shop.id, ReadLines(player)));
                             }});
  lobby.On(DrawInShop);
}
