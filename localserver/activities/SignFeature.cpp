#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SIGNIN.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/ids.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SIGNIN;

namespace {

constexpr int kMonth = 30;  // days

// A player's position in the calendar, counted from their first day.
struct Calendar {
  std::int64_t month;  // from 0 on
  int row, day;        // month in the tables and day of the month, both from 1 on
};

Calendar Today(const Player& player) {
  const std::int64_t today = player.lobby.Day();
  // A first day in the future comes from a clock that was ahead.
  player.db.Run("INSERT INTO sign_first VALUES (?, ?) ON CONFLICT DO UPDATE SET day = min(day, excluded.day)",
                player.role, today);
  const auto passed =
      today - player.db.First<std::int64_t>("SELECT day FROM sign_first WHERE role = ?", player.role).value_or(today);
  int months = 1;
  while (GetMetaData<StdSign>(SignKey(months + 1, 1))) ++months;
  return {passed / kMonth, int(passed / kMonth % months) + 1, int(passed % kMonth) + 1};
}

// What the player has claimed this month: days on which they signed in (1 … 30), days made up later (31 … 60), rewards
// for a number of days (61 … 90).
enum Taken { kCame = 0, kMadeUp = kMonth, kAward = 2 * kMonth };

std::vector<std::uint32_t> List(const Player& player, const Calendar& now, Taken what) {
  std::vector<std::uint32_t> list;
  for (const auto taken : player.db.Rows<std::uint32_t>(
           "SELECT what - ? FROM sign WHERE role = ? AND month = ? AND what > ? AND what <= ? ORDER BY what", int(what),
           player.role, now.month, int(what), int(what) + kMonth))
    list.push_back(taken);
  return list;
}

void Send(Player& player) {
  const Calendar now = Today(player);
  TSM_SIGNIN record{.total_days = std::uint32_t((now.row - 1) * kMonth + now.day),
                    .sign_list = List(player, now, kCame)};
  const auto madeUp = List(player, now, kMadeUp);
  record.fill_check = std::uint32_t(madeUp.size());
  record.sign_list.insert(record.sign_list.end(), madeUp.begin(), madeUp.end());
  for (const std::uint32_t days : List(player, now, kAward))
    record.idx_list.push_back(std::uint32_t(SignKey(now.row, int(days))));
  player.Send(std::move(record));
}

// Refuses what the player has claimed already.
void Take(const Player& player, const Calendar& now, int what) {
  if (!player.db.Run("INSERT OR IGNORE INTO sign VALUES (?, ?, ?)", player.role, now.month, what))
    throw Refused(eSign_NotNow);
  player.db.Run("DELETE FROM sign WHERE role = ? AND month < ?", player.role, now.month);
}

void Reward(Player& player, const Calendar& now, int day) {
  if (const auto* row = GetMetaData<StdSign>(SignKey(now.row, day)))
    player.Give({std::uint32_t(row->item_id), row->item_count});
  Send(player);
}

void SignMissedDay(Player& player, int day) {
  player.Need(FunctionType::SignSystem);
  const Calendar now = Today(player);
  const auto came = List(player, now, kCame), madeUp = List(player, now, kMadeUp);
  const auto* price = GetMetaData<StdSignPrice>(int(madeUp.size()) + 1);
  if (day < 1 || day >= now.day || std::ranges::count(came, std::uint32_t(day))) throw Refused(eSign_NotNow);
  if (!price) throw Refused(eSign_Limit);
  if (price->money_count > 0) player.Pay({MoneyItem(std::uint32_t(price->money_type)), price->money_count});
  Take(player, now, kMadeUp + day);
  Reward(player, now, day);
}

// Whether the player has come on enough days of this month for the reward.
bool IsEarned(const Player& player, const Calendar& now, const StdSignTotle& award) {
  const int days = award.id % 100;
  return award.id / 100 == now.row && days <= kMonth &&
         int(List(player, now, kCame).size() + List(player, now, kMadeUp).size()) >= days;
}
Items ItemsOf(const StdSignTotle& award) {
  return ReadPairs(award, "item_id{}", "item_count{}", PairRule::SkipEmptyIds);
}

void TakeAward(Player& player, int id) {
  const Calendar now = Today(player);
  const auto* award = GetMetaData<StdSignTotle>(id);
  if (!award || !IsEarned(player, now, *award)) throw Refused(eSign_NotNow);
  Take(player, now, kAward + id % 100);
  player.Give(ItemsOf(*award));
  Send(player);
}

// The month's rewards that the player hasn't claimed, if the ended day was the last one on which they came in it.
Items TakeRestOfMonth(const Player& player) {
  const Calendar ended = Today(player);
  if (Midnight(kMonth + 1 - ended.day, player.lobby.Time()) > Clock::UnixTime()) return {};
  const auto taken = List(player, ended, kAward);
  Items rest;
  for (const StdSignTotle& award : GetMetaDataMap<StdSignTotle>()) {
    const int days = award.id % 100;
    if (!IsEarned(player, ended, award) || std::ranges::count(taken, std::uint32_t(days))) continue;
    Take(player, ended, kAward + days);
    std::ranges::copy(ItemsOf(award), std::back_inserter(rest));
  }
  return rest;
}

}  // namespace

// Daily rewards for signing in.
void SignFeature(Lobby& lobby) {
  lobby.Tables(
      "sign",
      {"CREATE TABLE sign (role INTEGER, month INTEGER, what INTEGER, PRIMARY KEY (role, month, what)) WITHOUT ROWID",
       "CREATE TABLE sign_first (role INTEGER PRIMARY KEY, day INTEGER)"});
  lobby.OnEnter(Send);
  lobby.OnNewDay(Send);
  lobby.Part<UnclaimedRewards>().Add("ID_SourceName_6", TakeRestOfMonth);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, CM_SIGNIN, [](Player& player) {
    player.Need(FunctionType::SignSystem);
    const Calendar now = Today(player);
    Take(player, now, kCame + now.day);
    Reward(player, now, now.day);
  });
  lobby.On(
      [](Player& player, const TCM_FILL_CHECK& request) { SignMissedDay(player, int(std::min(request.day, 99u))); });
  lobby.On([](Player& player, const TCM_GET_REWARD& request) {
    TakeAward(player, int(std::min(request.reward_id, 99'999u)));
  });
}
