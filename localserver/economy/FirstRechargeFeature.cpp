// Payments that bring rewards for several days: each player's first payment, and one in each run of the event
// "recharge" (StdFirstrecharge, StdFirstrechargeAward).
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/economy/Cards.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Offers.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CARD.h"
#include "rules/economy/FirstPayments.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_CARD;

namespace {

constexpr std::string_view kRechargeEvent = "recharge";
constexpr int kOfRechargeEvent = 2;  // StdFirstrecharge::type

// The run in which this player can use the offer. The first payment is always offered; its run begins at 0.
std::optional<Run> RunOf(const Player& player, const StdFirstrecharge& offer) {
  // Without a current run of the event the result is empty, and callers then leave the offer out
  // or refuse.
  if (offer.type == kOfRechargeEvent) return player.lobby.Part<Activities>().Now(player, kRechargeEvent);
  return Run{.end = Run::kForever, .showEnd = Run::kForever};
}

Counter BoughtOn(const Player& player, const StdFirstrecharge& offer, const Run& run) {  // its day; 0: not paid yet
  // The start of the run is part of the key, so a payment in one run of the event doesn't count in
  // the next. The first payment has the fixed start 0 and so counts for good.
  return player.Tally(Format("payment {0}", offer.ID), run.begin);
}
// Keyed by the award and not by the offer: offers that share an award in the same run also share
// its claim.
Counter Claimed(const Player& player, const StdFirstrechargeAward& award, const Run& run) {
  return player.Tally(Format("payment claimed {0}", award.ID), run.begin);
}
// 1 on the day of the payment, 0 without one.
int DayOf(const Player& player, const StdFirstrecharge& offer, const Run& run) {
  const std::int64_t first = BoughtOn(player, offer, run);
  // The day of the payment counts as 1: paid on day 100, the offer is at 3 on day 102.
  return first ? int(player.lobby.Day() - first + 1) : 0;
}

TFirstRecharge RecordOf(const Player& player, const StdFirstrecharge& offer, const Run& run) {
  TFirstRecharge record{.stdid = std::uint32_t(offer.ID),
                        .activityid = std::uint32_t(offer.Activity),
                        .showbegin = std::uint64_t(run.shown),
                        .showend = std::uint64_t(run.showEnd),
                        .begintime = std::uint64_t(run.begin),
                        .endtime = std::uint64_t(run.end),
                        .cur_day = std::uint32_t(DayOf(player, offer, run))};
  // Lists only the awards that are claimed already; together with cur_day this tells which ones
  // are still open.
  for (const auto& [day, award] : FirstPayments::AwardsOf(offer))
    if (Claimed(player, *award, run) > 0) record.award_list.push_back(std::uint32_t(award->ID));
  return record;
}

// Payments without a price in charge.tsv are only for players who have made them already.
void SendPayments(const Player& player) {
  const std::vector<DataRow> sold = ServerRows(player.lobby, "charge.tsv");
  TSM_FIRST_RECHARGE_LIST message;
  for (const StdFirstrecharge& offer : GetMetaDataMap<StdFirstrecharge>()) {
    const bool isSold =
        std::ranges::any_of(sold, [&](const DataRow& row) { return row.Text("activity_tag") == offer.CommodityId; });
    // Skips offers without a current run. An offer that is no longer sold stays visible to its
    // buyers, who may have days left to claim.
    if (const auto run = RunOf(player, offer); run && (isSold || BoughtOn(player, offer, *run) > 0))
      message.recharge_list.push_back(RecordOf(player, offer, *run));
  }
  player.Send(std::move(message));
}
void SendPayment(const Player& player, const StdFirstrecharge& offer, const Run& run) {
  player.Send(TSM_FIRST_RECHARGE_UPDATE{.recharge = RecordOf(player, offer, run)});
}

// The request names only an award, so each offer that contains it is tried until one has been paid
// for long enough. The refusal comes only when none fits.
void ClaimPaymentDay(Player& player, const TCM_FIRST_RECHARGE_REWARD& request) {
  for (const StdFirstrecharge& offer : GetMetaDataMap<StdFirstrecharge>())
    for (const auto& [day, award] : FirstPayments::AwardsOf(offer)) {
      const auto run = std::uint32_t(award->ID) == request.awardstdid ? RunOf(player, offer) : std::nullopt;
      if (!run) continue;
      Counter claimed = Claimed(player, *award, *run);
      // An unpaid offer has day 0 and so fails for an award of day 1 or later. The search goes on,
      // since the next offer with this award may be the one that was paid.
      if (claimed > 0 || DayOf(player, offer, *run) < day) continue;  // several offers can share their awards
      ++claimed;
      player.Give(FirstPayments::ItemsOf(*award));
      // The record is built from the counters, so it must follow the increment for the award to
      // appear as claimed.
      return SendPayment(player, offer, *run);
    }
  throw Refused(eSign_NotNow);
}

// ---- payments

const StdFirstrecharge& OfferOf(const Sale& sale) {
  // Sellers are registered with a pattern, but the offer is found by the exact tag. A tag that
  // fits the pattern and has no row is refused here.
  for (const StdFirstrecharge& offer : GetMetaDataMap<StdFirstrecharge>())
    if (offer.CommodityId == std::string(sale.item.activity_tag)) return offer;
  throw Refused(eRoom_NotForSale);
}

Offered CheckPayment(const Player& player, const Sale& sale) {
  const StdFirstrecharge& offer = OfferOf(sale);
  player.Need(offer.type == kOfRechargeEvent ? FunctionType::ActivityRecharge : FunctionType::FirstRecharge);
  const auto run = RunOf(player, offer);
  // A run that is merely shown isn't enough, it must be on. An offer that is already paid in this
  // run is refused, too.
  if (!run || !run->IsOn() || BoughtOn(player, offer, *run)) throw Refused(eRoom_NotForSale);
  Offered offered;
  // Lists the items of all days as what the payment brings, though the buyer claims them day by
  // day.
  for (const auto& [day, award] : FirstPayments::AwardsOf(offer))
    std::ranges::copy(FirstPayments::ItemsOf(*award), std::back_inserter(offered.items));
  return offered;
}
// Gives none of the listed awards itself. It notes the day of the payment, from which DayOf
// counts, and the buyer then claims through ClaimPaymentDay.
void BeginPayment(Player& player, const Sale& sale) {
  const StdFirstrecharge& offer = OfferOf(sale);
  const Run run = RunOf(player, offer).value();
  // Stored before SendPayment, whose record would otherwise still show day 0.
  BoughtOn(player, offer, run) = player.lobby.Day();
  SendPayment(player, offer, run);
  if (offer.type != kOfRechargeEvent) BeginCard(player, Cards::kFirstPayment);  // gives a set at once
}

// The rewards that a buyer hasn't claimed; they count as claimed afterwards.
Items ClaimTheRest(const Player& player, const Run& run) {
  Items rest;
  for (const StdFirstrecharge& offer : GetMetaDataMap<StdFirstrecharge>()) {
    // The first payment has no end, so only offers of the event are settled here, and only for
    // those who paid in this run.
    if (offer.type != kOfRechargeEvent || !BoughtOn(player, offer, run)) continue;
    for (const auto& [day, award] : FirstPayments::AwardsOf(offer))
      if (Counter claimed = Claimed(player, *award, run); claimed == 0) {
        // Counted at once, within the loop: if two paid offers share an award, the second finds it
        // claimed and its items aren't added twice.
        ++claimed;
        std::ranges::copy(FirstPayments::ItemsOf(*award), std::back_inserter(rest));
      }
  }
  return rest;
}

}  // namespace

void FirstRechargeFeature(Lobby& lobby) {
  // Both tags use the same pair of functions, which find their offer by the tag of the sale.
  for (const char* tag : {Cards::kFirstPayment, "recharge.*"})
    lobby.Part<Charges>().AddSeller({.tag = tag, .check = CheckPayment, .give = BeginPayment});
  lobby.Part<Offers>().Add(
      {.order = 60,
       .function = FunctionType::FirstRecharge,
       .tag = Cards::kFirstPayment,
       .due = [](const Player& player) {  // who has paid for something else doesn't need to be told
         return !HasCard(player, Cards::kFirstPayment) && VipLevel(player) == 0;
       }});
  // A new day raises cur_day, which can open the next award.
  lobby.OnNewDay(SendPayments);
  lobby.On(ClaimPaymentDay);
  Activities& events = lobby.Part<Activities>();
  events.OnSend(SendPayments);
  events.On(kRechargeEvent, {.unclaimed = ClaimTheRest});
  // Gold gets the bonus of a first purchase again (Charges).
  const auto sendPrices = [&lobby](const Run&) {
    lobby.ForAll([](const Player& player) { player.lobby.Part<Charges>().Send(player); });
  };
  events.On("firstpay", {.begun = sendPrices, .over = sendPrices});
}
