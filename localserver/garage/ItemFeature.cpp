/*
 * Keeps each player's bag in step with the item tables and the clock, and serves the requests to
 * sell, use and buy items. On entering, SettleBag cleans the bag before SendBag transmits it;
 * later a schedule repeats the cleaning for online players with expired stacks. Each request
 * checks the item's row first, then takes the items or the payment, and gives something in return
 * only after that. A check that fails throws Refused, which ends the request there.
 */
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Drops.h"
#include "localserver/garage/Bag.h"
#include "localserver/garage/QuickBuys.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/economy/Crates.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
using namespace PROTO_ITEMPACK;

namespace {

// ---- the bag

// Converts items of a kind that the server has learned to support, and removes expired ones.
void SettleBag(Player& player) {
  // Both kinds of stacks leave the bag whole. One that isn't over is given again, so that Give can
  // turn it into what it becomes; an expired one is just gone. A `due` of 0 means that the stack
  // doesn't expire.
  for (const Bag::Stack& stack : Bag::All(player)) {
    const bool over = stack.due && stack.due <= Clock::UnixTime();
    if (!over && !player.lobby.BecomesAtOnce(GetMetaData<StdItem>(stack.item))) continue;
    Bag::Take(player, stack, stack.count);
    if (!over) player.Give({stack.item, stack.count}, {.show = emItemShowType_None});
  }
}

void SendBag(Player& player) {
  std::vector<stItem> items;
  for (const Bag::Stack& stack : Bag::All(player)) items.push_back(Bag::RecordOf(stack));
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_ITEM, SM_ITEMPACK_BEGIN);
  player.SendInParts(TSM_ITEMPACK_INIT(), &TSM_ITEMPACK_INIT::Item, items);
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_ITEM, SM_ITEMPACK_END);
}

// Skips players who are offline: their stacks are settled when they next enter.
void ExpireItems(Lobby& lobby) {
  for (const RoleId role :
       lobby.db.Rows<RoleId>("SELECT DISTINCT role FROM item WHERE due > 0 AND due <= ?", Clock::UnixTime()))
    if (auto player = lobby.Online(role)) SettleBag(*player);
}

// ---- requests

void SellItem(Player& player, const TCM_ITEM_SELL& request) {
  const Bag::Stack stack = Bag::Find(player, request.ItemID);
  const StdItem& item = NeedRow<StdItem>(stack.item);
  if (!item.can_sell || item.price <= 0) throw Refused(eRoom_NotForSale);
  Bag::Take(player, stack, request.Num);
  const std::int64_t paid = std::int64_t(item.price) * request.Num;
  player.Give({MoneyItem(std::uint32_t(item.currency_type)), paid}, {.show = emItemShowType_None});
  player.Send(
      TSM_ITEMPACK_SELL_ADD{.currency_type = std::uint32_t(item.currency_type), .currency_num = std::uint32_t(paid)});
}

// The chosen entries of a box, as often as boxes are opened. `places` are their indices.
Items ChosenOf(const StdItem& box, const std::vector<std::uint32_t>& places, std::int64_t times) {
  const auto inside = ChoicesOf(box.item_to_param2);
  if (!inside) throw Refused(eRoom_NotForSale);
  const Items& offered = inside->offered;
  const std::set<std::uint32_t> different(places.begin(), places.end());
  // For a box with 5 entries and a count of 2, {0, 4} passes, {4, 4} fails as a duplicate and {0,
  // 5} as out of range. The test for no places must come before rbegin(), which needs a set that
  // isn't empty.
  if (places.empty() || places.size() != std::size_t(inside->count) || different.size() != places.size() ||
      *different.rbegin() >= offered.size())
    throw Refused(eRoom_NotForSale);
  Items chosen;
  for (const std::uint32_t place : places) chosen.push_back({offered[place].id, offered[place].count * times});
  return chosen;
}

// Takes the keys for a number of boxes. Returns how many the player has keys for: only these are opened.
std::int64_t TakeKeys(Player& player, const StdItem& item, std::int64_t wanted) {
  if (!item.keyopen) return wanted;
  const std::int64_t each = std::max(item.keyopenNumber, 1);
  // With 7 keys, 2 for each box and 5 boxes wanted, 3 are opened for 6 keys. The lower bound of 1
  // makes Pay ask for the keys of one box even if the player has too few. `wanted` must be at
  // least 1 here, which UseItem has checked.
  const std::int64_t opened = std::clamp<std::int64_t>(player.Count(std::uint32_t(item.keyopen)) / each, 1, wanted);
  player.Pay({item.keyopen, opened * each});
  return opened;
}

void UseItem(Player& player, const TCM_ITEM_USE& request) {
  const Bag::Stack stack = Bag::Find(player, request.ItemID);
  const StdItem& item = NeedRow<StdItem>(stack.item);
  if (!item.can_use || !request.Num || request.Num > kLargestUse) throw Refused(eRoom_NotForSale);
  // May be less than the request asks for, so everything below uses `count` instead of
  // request.Num.
  const std::int64_t count = TakeKeys(player, item, request.Num);
  Bag::Take(player, stack, count);
  Did(player, PROTO_TASKCOND::ETaskCondType_UseItem, count, stack.item);
  const TSM_ITEMPACK_USE used{.ItemID = stack.item, .Num = std::uint32_t(count)};
  if (const BoxKind box = KindOfBox(&item); box != BoxKind::None) {
    if (box == BoxKind::Random)
      player.Give(Drops::Draw(player.lobby, item.item_to_param2, count));
    else
      player.Give(ChosenOf(item, request.chooseidx, count));
    return player.Send(used);
  }
  // If nothing was replaced, the game only shows a short message.
  const GotItems got = player.Become(item, count);
  if (AnyReplaced(got)) return player.Show(got);
  player.Send(used);
}

void BuyItem(Player& player, const TCM_ITEM_QUICKBUY& request) {
  const StdItem& item = NeedRow<StdItem>(request.ItemStdID);
  if (!item.can_quick_buy || item.quick_buy_price <= 0 || !request.Num || request.Num > kLargestUse)
    throw Refused(eRoom_NotForSale);
  // A condition refuses by throwing, so all of them run before the player pays.
  for (const auto& refuse : player.lobby.Part<QuickBuys>().conditions) refuse(player, request.ItemStdID, request.Num);
  player.Pay(
      {MoneyItem(std::uint32_t(item.quick_buy_currency_type)), std::int64_t(item.quick_buy_price) * request.Num});
  player.Give({item.id, request.Num});
  Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy, request.Num);
}

}  // namespace

// The items in the player's bag, which they sell, use and buy. Player::Give and Pay send each change.
void ItemFeature(Lobby& lobby) {
  // Answered from what the player has now, not from a running tally, so the value falls again when
  // the items are used.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_OwnItem2, [](const Player& player, const StdTaskComplete& asked) {
    return player.Count(std::uint32_t(asked.ConditionP3));
  });
  lobby.BeforeEnter(SettleBag);
  lobby.OnEnter(SendBag);
  lobby.On(SellItem);
  lobby.On(UseItem);
  lobby.On(BuyItem);
  lobby.schedule.Every(1, [&lobby] { ExpireItems(lobby); });
}
