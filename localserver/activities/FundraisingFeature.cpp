/*
 * Lets a player pay for draws of silver, a few of them free, up to a daily limit that depends on
 * the VIP level. Raise makes the draws, writes them to the player's own log in Winnings and adds
 * to the count of the day. That count opens boxes, which ClaimBox gives one by one and OpenAll
 * hands to UnclaimedRewards together. Both go through Open, so a box is given once a day. The
 * state is sent on entry, on a new day and after a raise or a claim.
 */
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Vip.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "rules/lobby/Errors.h"
#include "tables/constants.h"
#include "tables/helpers.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_EXCHANGE;

namespace {

constexpr char kDraw[] = "fundraising";

Counter Raised(const Player& player) { return player.Tally("fundraising", Period::Day); }
Counter BoxOf(const Player& player, std::int64_t box) {
  return player.Tally("fundraising box " + std::to_string(box), Period::Day);
}
// Each player has a log of their own.
std::string LogOf(const Player& player) { return kDraw + (" " + player.Uid()); }

std::int64_t FreeADay() { return Constant(OtherRow::FreeRaises); }
std::int64_t LeftToday(const Player& player) {
  // The row for level n has ID n + 1. Without a row the limit is 0, and the result isn't negative
  // even if more was raised than the level allows.
  const auto* vip = GetMetaData<StdVip>(VipLevel(player) + 1);
  return std::max<std::int64_t>(0, (vip ? vip->raise : 0) - Raised(player));
}

// `mark` is the factor by which luck has multiplied the amount.
TLog Entry(const Winnings::Win& win) {
  // Money is the amount without luck: 600 silver with mark 3 are sent as 200 and a factor of 3.
  // The max avoids a division by zero if the mark is 0.
  return {.role_id = std::to_string(win.role),
          .time = std::uint64_t(win.time),
          .double_ = std::uint64_t(win.mark),
          .money = std::uint32_t(win.count / std::max<std::int64_t>(win.mark, 1)),
          .id = std::uint32_t(win.id)};
}

TSM_GOLD_EXCHANGE_INFO InfoOf(const Player& player) {
  // free_count is the number of free raises already used: with 3 a day and 5 raised it is 3.
  TSM_GOLD_EXCHANGE_INFO info{.exchange_count = std::uint32_t(Raised(player)),
                              .free_count = std::uint32_t(std::min<std::int64_t>(Raised(player), FreeADay()))};
  for (const StdGoldExchangeTaskFor& box : GetMetaDataMap<StdGoldExchangeTaskFor>())
    if (BoxOf(player, box.ID)) info.reward_list.push_back(std::uint32_t(box.ID));
  for (const Winnings::Win& win : player.lobby.Part<Winnings>().Latest(LogOf(player)))
    info.log_list.push_back(Entry(win));
  return info;
}
void SendFund(const Player& player) { player.Send(InfoOf(player)); }

void Raise(const Player& player, std::uint32_t way) {
  player.Need(FunctionType::Raisefunding);
  const auto* row = GetMetaData<StdGoldExchange>(way);
  // A bundle shrinks to what is left of the day: of 10 raises with 4 left, 4 are made.
  const std::int64_t times = row ? std::min<std::int64_t>(row->RaiseCount, LeftToday(player)) : 0;
  if (times < 1) throw Refused(eRoom_TooMuch);
  // Free raises are used first. With 3 free a day, 1 already made and 5 wanted, 2 are free and 3
  // are paid.
  const std::int64_t free = std::max<std::int64_t>(0, FreeADay() - Raised(player));
  if (const std::int64_t paid = std::max<std::int64_t>(0, times - free))
    player.Pay({MoneyItem(std::uint32_t(row->currency)), row->CostOfGold * paid});
  TSM_GOLD_EXCHANGE_RESULT result;
  for (const Won& won : player.lobby.Part<Draws>().Take(player, kDraw, int(times))) {
    // The row drawn is noted as the factor of luck. The answer is built from the entries that Note
    // returns, in the same form as the log.
    const GotItems got = player.Give({won.item.id, won.item.count}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    for (const Winnings::Win& win :
         player.lobby.Part<Winnings>().Note(player, LogOf(player), got, {.mark = std::int64_t(won.row)})) {
      const TLog log = Entry(win);
      player.Tally("raised silver", Period::Ever) += win.count;
      result.data_list.push_back({.money = log.money, .double_ = std::uint32_t(log.double_)});
      result.data_list.back().log.Make() = log;
    }
  }
  // Has to come before InfoOf in the next line, which reports the new count, and after free was
  // worked out from the old one.
  Raised(player) += times;
  player.Answer({NetProtocolManager::MessageOf(std::move(result)), NetProtocolManager::MessageOf(InfoOf(player))});
}

// Marks the box as claimed. Nothing if it isn't open, or was claimed before.
Items Open(const Player& player, const StdGoldExchangeTaskFor& box) {
  Counter claimed = BoxOf(player, box.ID);
  // The ID of a box is also the number of raises that it needs: box 10 opens with the tenth raise
  // of the day.
  if (claimed || Raised(player) < box.ID) return {};
  ++claimed;
  return ReadPairs(box, "item{}", "number{}", PairRule::StopAtEmptyId);
}

void ClaimBox(const Player& player, std::uint32_t id) {
  const auto* box = GetMetaData<StdGoldExchangeTaskFor>(id);
  // Unknown, closed and claimed boxes alike give an empty list, and so a refusal.
  const Items items = box ? Open(player, *box) : Items();
  if (items.empty()) throw Refused(eSign_NotNow);
  player.Give(items);
  SendFund(player);
}

Items OpenAll(const Player& player) {
  Items all;
  for (const StdGoldExchangeTaskFor& box : GetMetaDataMap<StdGoldExchangeTaskFor>())
    std::ranges::copy(Open(player, box), std::back_inserter(all));
  return all;
}

}  // namespace

// Players exchange gold for silver a few times a day, and with luck get a multiple of it.
void FundraisingFeature(Lobby& lobby) {
  lobby.OnEnter(SendFund);
  lobby.OnNewDay(SendFund);
  lobby.Part<UnclaimedRewards>().Add("ID_SourceName_15", OpenAll);
  lobby.On([](Player& player, const TCM_GOLD_EXCHANGE& request) { Raise(player, request.exchange_id); });
  lobby.On([](Player& player, const TCM_GOLD_EXCHANGE_REWARD& request) { ClaimBox(player, request.reward_id); });
}
