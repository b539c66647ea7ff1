// Gifts of two phone makers for their customers: one for each day of the week, and one maker's packs for members, whose
// tier depends on what they have paid.
#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/Builds.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "rules/activities/PhoneMakers.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace localserver;
using namespace PROTO_ACTIVITY;
using namespace PhoneMakers;

namespace {

// eMaker_NotNow covers the other refusals alike: wrong weekday, gift already taken, tier not
// reached or no table row.
enum MakerError : std::uint32_t { eMaker_OtherBuild = 1184, eMaker_NotNow = 1185 };
// Has to stay in ascending order for the search in TierOf. The number of entries is also the
// number of tiers that SendMakers lists.
constexpr std::int64_t kPaidForTier[] = {100,  500,   1000,  2000,  3500, 5000,
                                         8000, 12000, 18000, 25000, 40000};  // cents, from the first tier on

bool HasBuild(const Player& player, std::string_view package) {
  return player.lobby.Part<Builds>().Of(player) == package;
}
void NeedBuild(const Player& player, std::string_view package) {
  if (!HasBuild(player, package)) throw Refused(eMaker_OtherBuild);
}

std::uint32_t Weekday() { return std::uint32_t(DayOfWeek(Clock::LocalDate().tm_wday)); }
Counter TakenToday(const Player& player, std::string_view package) {
  return player.Tally(Format("maker {0}", package), Period::Day);
}
// Counted for good, so each tier's pack can be taken once, unlike the gift of the day.
Counter PackTaken(const Player& player, std::uint32_t tier) {
  return player.Tally(Format("maker pack {0}", tier), Period::Ever);
}
std::uint32_t TierOf(const Player& player) {
  const std::int64_t paid = player.lobby.Part<Charges>().Paid(player);
  // Counts the thresholds that the sum has reached: 99 gives 0, 999 gives 2, and exactly 1000
  // gives 3.
  return std::uint32_t(std::ranges::upper_bound(kPaidForTier, paid) - std::begin(kPaidForTier));
}

void SendMakers(const Player& player) {
  const auto today = [&](std::string_view package) {
    return std::uint32_t(TakenToday(player, package) ? kTaken : kClaimable);
  };
  if (HasBuild(player, kOppoBuild)) {
    TSM_ACTIVITY_OPPO message{.daily_status = today(kOppoBuild)};
    const std::uint32_t reached = TierOf(player);
    // All tiers go out, with those not yet reached as kNothing.
    for (std::uint32_t tier = 1; tier <= std::size(kPaidForTier); ++tier)
      message.vip_info.push_back({.vipLevel = tier,
                                  .status = std::uint32_t(tier > reached            ? kNothing
                                                          : PackTaken(player, tier) ? kTaken
                                                                                    : kClaimable)});
    player.Send(std::move(message));
  }
  if (HasBuild(player, kVivoBuild)) player.Send(TSM_ACTIVITY_VIVO{.daily_status = today(kVivoBuild)});
}

template <class Row> void TakeDay(Player& player, std::string_view package, std::uint32_t day) {
  NeedBuild(player, package);
  Counter taken = TakenToday(player, package);
  const auto* row = GetMetaData<Row>(day);
  // The day comes from the client and has to be today's, so a missed gift can't be fetched later,
  // nor the next one early.
  if (day != Weekday() || taken || !row) throw Refused(eMaker_NotNow);
  ++taken;
  player.Give({row->Item, row->Number});
  SendMakers(player);
}

void TakePack(Player& player, std::uint32_t tier) {
  NeedBuild(player, kOppoBuild);
  // Any reached tier will do, in any order: at tier 3 the packs 1, 2 and 3 can each be taken once.
  // Tier 0 needs its own test because it is never above TierOf.
  if (tier == 0 || tier > TierOf(player)) throw Refused(eMaker_NotNow);
  Counter taken = PackTaken(player, tier);
  if (taken) throw Refused(eMaker_NotNow);
  ++taken;
  // Several rows may share a tier, and all of them are given. cmp_equal compares signed and
  // unsigned numbers by their true value, so a negative VipLevel would match no tier.
  for (const StdOppoVip& row : GetMetaDataMap<StdOppoVip>())
    if (std::cmp_equal(row.VipLevel, tier)) player.Give(ReadPairs(row, "Item{}", "Number{}", PairRule::StopAtEmptyId));
  SendMakers(player);
}

}  // namespace

void PhoneMakerFeature(Lobby& lobby) {
  lobby.Part<Builds>();
  lobby.OnEnter([](Player& player) { SendMakers(player); });
  // The new day makes the daily gift claimable again, so clients need the new state.
  lobby.OnNewDay([](Player& player) { SendMakers(player); });
  lobby.Part<PaidSums>().listeners.push_back(SendMakers);  // a payment can bring the next tier
  lobby.On([](Player& player, const TCM_ACTIVITY_OPPO_VIP_REWARD& request) { TakePack(player, request.vip_level); });
  lobby.On([](Player& player, const TCM_ACTIVITY_OPPO_DAY_REWARD& request) {
    TakeDay<StdOppoVipSign>(player, kOppoBuild, request.week_day);
  });
  lobby.On([](Player& player, const TCM_ACTIVITY_VIVO_DAY_REWARD& request) {
    TakeDay<StdVivoVipSign>(player, kVivoBuild, request.day);
  });
}
