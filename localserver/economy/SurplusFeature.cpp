// The surplus shop: each player can buy one of each kind of goods, drawn from those that their rank allows. They change
// several times a day.
#include "base/ChooseByWeight.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/Midnight.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace PROTO_SHOP;

namespace {

constexpr std::uint32_t kSurplus = 3001;
// The hours must ascend: LastChange keeps the last one that has passed, and NextChange returns the
// first one still ahead. The leading 0 gives LastChange a result from the very start of the day.
constexpr int kHours[] = {0, 12, 18, 21};  // when the goods change, by the server's clock
// Refreshes by hand: the first of a day is free, the second to the sixth cost kRefreshPrice each,
// and a seventh is refused.
constexpr std::int64_t kFreeADay = 1, kPaidADay = 5;
constexpr std::int64_t kRefreshPrice = 10;  // gold

// At 13:00 this gives the time of 12:00, since 0 and 12 have passed and 18 and 21 haven't.
std::int64_t LastChange() {
  std::int64_t last = 0;
  for (const int hour : kHours)
    if (const std::int64_t at = LocalHour(0, hour); at <= Clock::UnixTime()) last = at;
  return last;
}
// After 21:00 no hour of today is left, so the next change is the midnight that ends the day.
std::int64_t NextChange() {
  for (const int hour : kHours)
    if (const std::int64_t at = LocalHour(0, hour); at > Clock::UnixTime()) return at;
  return Midnight(1);
}

// Unix time of the change that drew the current goods.
Counter Drawn(const Player& player) { return player.Tally("surplus.drawn", Period::Ever); }
Counter Refreshed(const Player& player) { return player.Tally("surplus.refreshed", Period::Day); }

// Replaces the player's goods with one row for each part. A part without any row that passes the
// filter below gets no goods. The caller decides whether a draw is due, and Drawn stays untouched
// here.
void DrawSurplus(const Player& player) {
  std::vector<std::string> parts;
  for (const StdShopRefreshGroupItem& row : GetMetaDataMap<StdShopRefreshGroupItem>())
    if (!std::ranges::count(parts, row.part)) parts.push_back(row.part);
  // Deleting the old rows also forgets what was bought, as new rows start with bought at 0.
  // Without it, goods drawn twice in a row would break the primary key.
  player.db.Run("DELETE FROM surplus WHERE role = ?", player.role);
  for (const std::string& part : parts) {
    std::vector<const StdShopRefreshGroupItem*> goods;
    for (const StdShopRefreshGroupItem& row : GetMetaDataMap<StdShopRefreshGroupItem>())
      if (row.part == part && row.weight > 0 && Shops::AreMet(player, row) && GetMetaData<StdItem>(row.itemID))
        goods.push_back(&row);
    // The callback turns a sum of weights into a number below it: weights of 10 and 30 give one
    // from 0 to 39.
    const auto drawn = ChooseByWeight(goods, &StdShopRefreshGroupItem::weight,
                                      [&](std::uint64_t sum) { return player.lobby.Random() % sum; });
    if (drawn != goods.end())
      player.db.Run("INSERT INTO surplus (role, goods) VALUES (?, ?)", player.role, (*drawn)->id);
  }
}

// The goods that the player can buy now. Draws new ones if a change is due.
std::vector<TShopItemInfo> SurplusOf(const Player& player) {
  Counter drawn = Drawn(player);
  if (!HasCome(drawn, LastChange())) {
    DrawSurplus(player);
    // Stores the time of the change and not the present time, so the goods count as current until
    // LastChange moves on to the next hour.
    drawn = LastChange();
  }
  std::vector<TShopItemInfo> goods;
  // A stored id that the table no longer has is left out, so each entry returned has a row behind
  // it. BuySurplus relies on this.
  for (const auto& [id, bought] : player.db.Rows<std::int64_t, std::uint32_t>(
           "SELECT goods, bought FROM surplus WHERE role = ? ORDER BY goods", player.role))
    if (const auto* row = GetMetaData<StdShopRefreshGroupItem>(id))
      goods.push_back({.id = std::uint32_t(id),
                       .buy_count = bought,
                       .sum_count = std::uint32_t(std::max(1, row->sumCount)),
                       .discount = std::uint32_t(row->discount),
                       .price = std::uint32_t(row->price),
                       .currency_type = std::uint32_t(row->currencyType),
                       .recover_time = std::uint32_t(NextChange())});
  return goods;
}

// For requests, which must be refused if the shop is closed to the player. SendSurplus tests the
// same two conditions but just returns, because the timer calls it for players who asked for
// nothing.
void NeedSurplus(const Player& player) {
  player.Need(Shops::FunctionOf(kSurplus));
  Shops::NeedOpen(player, kSurplus);
}

void SendSurplus(const Player& player) {
  if (!player.MayUse(Shops::FunctionOf(kSurplus)) || !Shops::IsOpen(player, kSurplus)) return;
  // With 3 refreshes used, 3 of the 6 are left and none of them is free. The lower bound of 0
  // keeps the unsigned fields from wrapping if the limits are ever lowered below what a player has
  // used.
  const std::int64_t used = Refreshed(player);
  player.Send(TSM_SHOP_REFRESH1{.shop_id = kSurplus,
                                .refresh_count = std::uint32_t(std::max<std::int64_t>(0, kFreeADay + kPaidADay - used)),
                                .refresh_time = std::uint32_t(NextChange()),
                                .free_count = std::uint32_t(std::max<std::int64_t>(0, kFreeADay - used)),
                                .currency_type = PROTO_ITEMPACK::CurrencyType_Gold,
                                .currency_count = std::uint32_t(kRefreshPrice),
                                .items_list = SurplusOf(player)});
}

void RefreshSurplus(Player& player, const TCM_REFRESH_SHOP& request) {
  if (request.shop_id != kSurplus) throw Refused(eRoom_NotForSale);
  NeedSurplus(player);
  if (!HasCome(Drawn(player), LastChange())) return SendSurplus(player);  // new goods are due anyway, and cost nothing
  Counter used = Refreshed(player);
  // Here 0 used means a free refresh, 1 to 5 a paid one, and 6 a refusal, which comes before any
  // payment.
  if (used >= kFreeADay + kPaidADay) throw Refused(eRoom_TooMuch);
  if (used >= kFreeADay) player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), kRefreshPrice});
  // Must precede SendSurplus, which reads the tally again to report how many refreshes are left.
  ++used;
  // The time of the change isn't updated, so goods drawn by hand still give way at the next
  // regular hour.
  DrawSurplus(player);
  SendSurplus(player);
}

void BuySurplus(Player& player, const TCM_SHOP_REFRESH_BUY& request) {
  NeedSurplus(player);
  // This may itself draw new goods if a change is due. A request for goods from before the change
  // then finds no match and is refused.
  const auto all = SurplusOf(player);
  const auto goods = std::ranges::find(all, request.item_id, &TShopItemInfo::id);
  if (request.shop_id != kSurplus || goods == all.end()) throw Refused(eRoom_NotForSale);
  // The counts are unsigned, so the smaller value is subtracted to stop at 0: with 1 for sale and
  // 1 bought, nothing is left and even a count of 1 is refused.
  if (request.count == 0 || request.count > goods->sum_count - std::min(goods->buy_count, goods->sum_count))
    throw Refused(eRoom_TooMuch);
  const auto& row = *GetMetaData<StdShopRefreshGroupItem>(request.item_id);
  // Comes before Pay, so that a refusal here costs the player nothing.
  Shops::NeedNew(player, {{row.itemID, 1}}, request.count);
  player.Pay({MoneyItem(goods->currency_type), GoodsPrice(goods->price, goods->discount) * request.count});
  player.db.Run("UPDATE surplus SET bought = bought + ? WHERE role = ? AND goods = ?", request.count, player.role,
                row.id);
  // One purchase can hold several pieces: a row with count 5 bought twice gives 10. A count below
  // 1 in the table is taken as 1.
  const std::int64_t count = std::int64_t(std::max(1, row.count)) * request.count;
  const GotItems got = player.Give({row.itemID, count}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  // The list was read before the UPDATE, so the copy needs the new purchases added.
  TShopItemInfo left = *goods;
  left.buy_count += request.count;
  player.Send(TSM_SHOP_ITEM_UPDATE{.shop_id = kSurplus, .update_list = {left}});
  Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy, request.count, kSurplus);
  player.Answer(TSM_BUY_RESULT{.item_list = ListOf<TItemInfo>(got)});
}

}  // namespace

void SurplusFeature(Lobby& lobby) {
  lobby.Tables("surplus", {"CREATE TABLE surplus (role INTEGER, goods INTEGER, bought INTEGER DEFAULT 0, "
                           "PRIMARY KEY (role, goods)) WITHOUT ROWID"});
  lobby.Part<Shops>().Add({.id = kSurplus, .type = eShop_Refresh1, .send = SendSurplus});
  lobby.On(RefreshSurplus);
  lobby.On(BuySurplus);
  // Starts from the change already in force, so nothing is sent at startup. After a new hour it
  // waits another kBehind, then sends the shop once, and that makes SurplusOf draw for each player
  // reached. Others get their new goods when SurplusOf next runs for them.
  lobby.schedule.Every(1, [&lobby, last = LastChange()]() mutable {
    const std::int64_t now = LastChange();
    if (last == now || Clock::UnixTime() < now + kBehind) return;
    last = now;
    lobby.ForAll(SendSurplus);
  });
}
