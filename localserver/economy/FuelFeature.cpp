/*
 * Keeps the fuel of players, which grows with time, is spent on battles and can be bought a
 * limited number of times a day. The growth is worked out from the time of the last refill, so
 * units that fell due while a player was away are added at the next look. Spending earns merit up
 * to a weekly limit, and returned fuel takes that merit back.
 */
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Fuel.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_FUEL;

namespace {

constexpr Source kQuiet{.show = PROTO_ITEMPACK::emItemShowType_None};

// Unix time of the last refill
Counter LastRefill(const Player& player) { return player.Tally("fuel.since", Period::Ever); }
Counter Spent(const Player& player) { return player.Tally("fuel.spent", Period::Week); }
Counter Bought(const Player& player) { return player.Tally("fuel.bought", Period::Day); }

void Send(Player& player) { player.Send(Fuel::InfoOf(player)); }

// Only when the next unit is due: each look at a full tank is written to the database.
void RefillInTime(Player& player) {
  // Tests the time without writing. A time in the future also gets through, so that Refill can set
  // it right.
  const std::int64_t since = LastRefill(player), now = Clock::UnixTime();
  if ((now < since || since + Fuel::kSeconds <= now) && Fuel::Refill(player)) Send(player);
}

}  // namespace

bool Fuel::Refill(const Player& player) {
  // Bought or returned fuel can exceed the full tank, and `missing` is then negative.
  const std::int64_t now = Clock::UnixTime(), missing = kFull - player.Count(Item());
  Counter since = LastRefill(player);
  // The clock may have been ahead for a while: a time in the future counts as now.
  if (missing <= 0 || since == 0 || since > now) {
    // While the tank is full the start keeps moving along, so the wait for a unit begins about
    // when fuel is spent, not long before.
    since = now;
    return false;
  }
  const std::int64_t units = std::clamp<std::int64_t>((now - since) / kSeconds, 0, missing);
  if (units == 0) return false;
  // Moves on by whole units only, to keep the rest of the time: after 700 seconds 2 units are
  // added and 100 seconds count towards the next.
  since += units * kSeconds;
  player.Give({Item(), units}, kQuiet);
  return true;
}

// Part of the spent fuel comes back as merit, the currency of a special shop, with a weekly limit.
static std::int64_t MeritFor(std::int64_t spent) {
  constexpr std::int64_t kMostAWeek = 300;
  return std::clamp<std::int64_t>(spent, 0, kMostAWeek);
}
static std::uint32_t Merit() { return MoneyItem(PROTO_ITEMPACK::CurrencyType_Exploit); }

bool Fuel::Take(const Player& player, std::int64_t cost) {
  // Units that are due must be added first, or a player could be refused although enough time has
  // passed.
  Refill(player);
  if (player.Count(Item()) < cost) return false;
  if (cost <= 0) return true;
  player.Pay({Item(), cost});
  Counter spent = Spent(player);
  // Merit is the difference of two limited totals: with 290 spent this week, a cost of 30 brings
  // 300 - 290 = 10. It needs the old total, so `spent` is raised afterwards.
  if (const std::int64_t merit = MeritFor(spent + cost) - MeritFor(spent)) player.Give({Merit(), merit}, kQuiet);
  spent += cost;
  player.Send(InfoOf(player));
  return true;
}

void Fuel::Return(const Player& player, std::int64_t cost, const Source& source) {
  Counter spent = Spent(player);  // 0 if the week has ended since
  // The reverse of Take: from 320 spent, 30 returned costs 300 - 290 = 10 merit. It is limited to
  // what the player still has, as merit may have been used in the shop.
  const std::int64_t merit = std::min(MeritFor(spent) - MeritFor(spent - cost), player.Count(Merit()));
  if (merit > 0) player.Pay({Merit(), merit});
  spent = std::max<std::int64_t>(spent - cost, 0);
  player.Give({Item(), cost}, source);
  player.Send(InfoOf(player));
}

TSM_FUEL_INFO Fuel::InfoOf(const Player& player) {
  return {.BuyCount = std::uint32_t(Bought(player)),
          .RecoveryTime = std::uint32_t(LastRefill(player) + kSeconds),
          .IntervalTime = std::uint32_t(kSeconds),
          .FuelMax = std::uint32_t(kFull),
          .BuyCountlMax = std::uint32_t(std::ranges::distance(GetMetaDataMap<StdBuyEnergy>())),
          .FuelCostWeek = std::uint32_t(Spent(player))};
}

void FuelFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) {
    Fuel::Refill(player);
    Send(player);
  });
  lobby.OnNewDay(Send);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_FUEL, CM_FUEL_BUY, [](Player& player) {
    Counter bought = Bought(player);
    // The rows are numbered by purchase: the first of the day uses row 1, the second row 2. A
    // number without a row ends buying for the day.
    const auto* offer = GetMetaData<StdBuyEnergy>(bought + 1);
    if (!offer) throw Refused(eRoom_TooMuch);
    player.Pay({MoneyItem(std::uint32_t(offer->money_type)), offer->price});
    player.Give({Fuel::Item(), offer->count}, kQuiet);
    ++bought;
    Did(player, PROTO_TASKCOND::ETaskCondType_BuyStamina);
    Send(player);
  });
  lobby.schedule.Every(1, [&lobby] { lobby.ForAll(RefillInTime); });
}
