/*
 * Keeps one balance for each player and currency and offers currencies to the lobby as goods, so
 * that they are given, counted and taken like other items. Gains and expenses both end in
 * ChangeMoney, which caps the balance, stores it, tells the client and reports to the tasks.
 * Experience takes the same path, but full ranks are subtracted before it is stored. The client
 * can send the balances it shows and gets back those that differ.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/activities/OwnTaskConditions.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using namespace localserver;
using namespace PROTO_ITEMPACK;

namespace {

constexpr std::int64_t kMost = 999'999'999;  // the rest waits in the player's mail

std::int64_t BalanceOf(const Player& player, std::uint32_t currency) {
  return player.db
      .First<std::int64_t>("SELECT amount FROM money WHERE role = ? AND currency = ?", player.role, currency)
      .value_or(0);
}

// The rank that this experience reaches; what is left of it stays in `experience`. 0: not enough for the next rank.
std::uint32_t RankFor(const Player& player, std::int64_t& experience) {
  const std::uint32_t before = player.Level();
  std::uint32_t level = before;
  for (const StdRoleInfo* row; (row = GetMetaData<StdRoleInfo>(level)) && row->exp > 0 && experience >= row->exp &&
                               GetMetaData<StdRoleInfo>(level + 1);
       ++level)
    experience -= row->exp;
  return level > before ? level : 0;
}

// The task conditions that count income and expenses.
constexpr struct {
  std::uint32_t currency;
  bool spent;
  TaskCounts::What what;
} kMoneyDeeds[] = {{CurrencyType_Silver, false, PROTO_TASKCOND::ETaskCondType_GetMoney},
                   {CurrencyType_Silver, true, kSilverSpent},
                   {CurrencyType_Gold, true, PROTO_TASKCOND::ETaskCondType_CostGold},
                   {CurrencyType_Medals, true, PROTO_TASKCOND::ETaskCondType_CostMedals}};

void ChangeMoney(const Player& player, std::uint32_t currency, std::int64_t more) {
  // `more` is negative for expenses. A balance below zero is refused before anything is written.
  std::int64_t amount = std::min(BalanceOf(player, currency) + more, kMost);
  if (amount < 0) throw Refused(eRoom_ItemNotEnough);
  // Must run before the INSERT, because it lowers `amount` to what is left after the new ranks.
  const std::uint32_t level = currency == CurrencyType_Exp ? RankFor(player, amount) : 0;
  player.db.Run("INSERT OR REPLACE INTO money VALUES (?, ?, ?)", player.role, currency, amount);
  player.Send(PROTO_ROLE::TSM_CURRENCY_UPDATE{.type = currency, .value = std::uint32_t(amount)});
  if (level) player.SetLevel(level);
  for (const auto& deed : kMoneyDeeds)
    if (deed.currency == currency && deed.spent == (more < 0)) Did(player, deed.what, std::abs(more));
}

// One currency item can be worth several units.
std::int64_t WorthOf(const StdItem& item) { return std::max(item.item_to_param3, 1); }

// The client's balances may be outdated: wrong ones are corrected, never adopted.
void CheckShown(Player& player, const PROTO_ROLE::TCM_SYNC_CURRENCY_CHECK& shown) {
  constexpr std::size_t kMostShown = 100;  // there are fewer currencies
  if (shown.check_list.size() > kMostShown) throw Refused(eRoom_TooMuch);
  std::map<std::uint32_t, std::uint32_t> all;
  for (const auto& [currency, amount] :
       player.db.Rows<std::uint32_t, std::uint32_t>("SELECT currency, amount FROM money WHERE role = ?", player.role))
    all[currency] = amount;
  for (const PROTO_ROLE::TCurrencyCheck& one : shown.check_list) {
    const auto balance = all.find(one.cur_type);
    // A currency without a row counts as 0, as in BalanceOf.
    const std::uint32_t amount = balance == all.end() ? 0 : balance->second;
    if (amount != one.cur_value) player.Send(PROTO_ROLE::TSM_CURRENCY_UPDATE{.type = one.cur_type, .value = amount});
  }
}

}  // namespace

// The balances of all currencies. Experience is one too, and becomes ranks.
void MoneyFeature(Lobby& lobby) {
  lobby.On(CheckShown);
  // Items and units differ by WorthOf: three items worth 50 add 150 units. Counting and room round
  // down, so a balance of 120 is two such items. WorthOf is at least 1, which keeps these
  // divisions from dividing by zero.
  lobby.Goods(
      ItemType_Currency,
      {.give = [](Player& player, const StdItem& item, std::int64_t count) -> Lobby::Instead {
         ChangeMoney(player, CurrencyOf(&item), count * WorthOf(item));
         return {};
       },
       .count = [](const Player& player,
                   const StdItem& item) { return BalanceOf(player, CurrencyOf(&item)) / WorthOf(item); },
       .take = [](Player& player, const StdItem& item,
                  std::int64_t count) { ChangeMoney(player, CurrencyOf(&item), -count * WorthOf(item)); },
       .room = [](const Player& player,
                  const StdItem& item) { return (kMost - BalanceOf(player, CurrencyOf(&item))) / WorthOf(item); }});
}
