// A monthly membership: rewards each day, more with the first month, and more experience from battles.
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/battle/Earnings.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_SUBSCRIBE.h"
#include "rules/economy/Cards.h"
#include "rules/economy/ItemSums.h"
#include "tables/rows_shop.h"

#include <algorithm>

using namespace localserver;

namespace {

namespace subscribe = PROTO_SUBSCRIBE;

constexpr std::uint32_t kSubscription = 1;  // the only row of StdSubscription

struct Subscription {
  std::int64_t due = 0;  // Unix time; 0: never bought
  std::uint32_t count = 0;
  // The comparison is strict: with a due of 1000 the membership is active at 999 and over at 1000.
  bool Active(std::int64_t at = Clock::UnixTime()) const { return due > at; }
};

Subscription SubscriptionOf(const Player& player) {
  const auto row =
      player.db.First<std::int64_t, std::uint32_t>("SELECT due, count FROM subscription WHERE role = ?", player.role);
  // A player without a row gets due 0 and count 0, so callers need no special case for someone who
  // never bought.
  if (!row) return {};
  const auto& [due, count] = *row;
  return {due, count};
}

// Above 0 once today's reward is taken. The tally belongs to the day, so nothing here has to reset
// it.
Counter SubscriptionToday(const Player& player) { return player.Tally("subscription", Period::Day); }

Items SubscriptionItems(std::string_view items, std::string_view counts) {
  const auto* row = GetMetaData<StdSubscription>(kSubscription);
  return row ? ReadPairs(*row, items, counts, PairRule::StopAtEmptyPair) : Items();
}

// What the next purchase brings at once: only the first one does.
Items FirstItems(const Subscription& own) {
  // Goes by the number of purchases, not by due: a member whose time has run out doesn't get the
  // first rewards again.
  return own.count ? Items() : SubscriptionItems("MaidenReward{}", "MaidenNum{}");
}

subscribe::TSubscribeRewardInfo SubscriptionRecord(const Player& player) {
  const Subscription own = SubscriptionOf(player);
  return {.subuscribeId = kSubscription,
          .expireTime = std::uint64_t(own.due),
          .subuscribeCount = own.count,
          .dailyReward = SubscriptionToday(player) > 0 ? 1u : 0u};
}

void SendSubscription(const Player& player) {
  player.Send(subscribe::TSM_SUBSCRIBE_LIST{.list = {SubscriptionRecord(player)}});
}

void Subscribe(const Player& player) {
  constexpr int kDays = 30;
  // Read before the purchase is stored: FirstItems needs the old count, since the new one is at
  // least 1 and would give nothing.
  const Subscription own = SubscriptionOf(player);
  // The 30 days count from the later of the old end and now: a member with 2 days left keeps them,
  // and one whose membership is over starts from today.
  player.db.Run("INSERT OR REPLACE INTO subscription VALUES (?, ?, ?)", player.role,
                Midnight(kDays, std::max(own.due, Clock::UnixTime())), own.count + 1);
  if (const Items first = FirstItems(own); !first.empty()) player.Give(first);
  SendSubscription(player);
}

// A refused player gets the current state again: there is no record for a refusal.
void TakeSubscription(Player& player, const subscribe::TCM_SUBSCRIBE_GETREWARD& request) {
  const Items items = SubscriptionItems("EverydayReward{}", "EverydayNum{}");
  Counter taken = SubscriptionToday(player);
  if (request.subuscribeId == kSubscription && SubscriptionOf(player).Active() && taken == 0 && !items.empty()) {
    // The count makes a second request on the same day fail, and the record sent below shows it as
    // dailyReward.
    ++taken;
    player.Give(items);
  }
  subscribe::TSM_SUBSCRIBE_REWARD message;
  message.list.Make() = SubscriptionRecord(player);
  player.Send(std::move(message));
}

Items TakeRestOfSubscription(const Player& player) {
  Counter taken = SubscriptionToday(player);
  // With 5 paid days and today's reward already taken, 4 remain to be given.
  const std::int64_t days = player.lobby.PaidDays(SubscriptionOf(player).due) - taken;
  if (days <= 0) return {};
  // Marks today as taken, so that TakeSubscription doesn't give the same day's reward again.
  if (!taken) ++taken;
  return Times(SubscriptionItems("EverydayReward{}", "EverydayNum{}"), days);
}

}  // namespace

void SubscriptionFeature(Lobby& lobby) {
  lobby.Tables("subscription", {"CREATE TABLE subscription (role INTEGER PRIMARY KEY, due INTEGER, count INTEGER)"});
  lobby.OnEnter(SendSubscription);
  // The daily reward can be taken again on a new day, so players who are online need a new record.
  lobby.OnNewDay(SendSubscription);
  lobby.Part<UnclaimedRewards>().Add("ID_Subscription", TakeRestOfSubscription);
  lobby.On(TakeSubscription);
  lobby.Part<Charges>().AddSeller({.tag = "dingyue",
                                   .check =
                                       [](const Player& player, const Sale&) {
                                         player.Need(FunctionType::Subscription);
                                         const Subscription own = SubscriptionOf(player);
                                         // A running membership can be renewed only when it ends
                                         // soon. This check stores nothing; the purchase itself is
                                         // recorded by Subscribe.
                                         if (own.Active() && !Cards::EndsSoon(own.due, Clock::UnixTime()))
                                           throw Refused(eCharge_HasIt);
                                         // Subscribe uses the same function on the same stored
                                         // record, so what is offered here matches what is given.
                                         return Offered{FirstItems(own)};
                                       },
                                   .give = [](Player& player, const Sale&) { Subscribe(player); }});
  lobby.Part<Earnings>().changes.push_back([](Earned& earned) {
    constexpr int kMore = 5;  // percent
    // Goes by the time when the battle began, so a battle that outlasts the membership still earns
    // the extra experience.
    if (SubscriptionOf(earned.player).Active(earned.Begun())) earned.Add(earned.exp, "ID_BattleSubscription", kMore);
  });
}
