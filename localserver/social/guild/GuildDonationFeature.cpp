// Donations of members to their guild, with a daily limit, and their rewards for both: StdLegionContribution.
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/social/guild/GuildLogs.h"
#include "localserver/social/guild/Guilds.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

// Each row has its own daily tally, named by its id, so what a player gives of one item leaves the
// limits of the others alone.
Counter GivenToday(const Player& player, const StdLegionContribution& row) {
  return player.Tally(Format("guild.given.{0}", row.id), Period::Day);
}

void SendOffers(const Player& player) {
  TSM_DONATE_SET offers;
  for (const StdLegionContribution& row : GetMetaDataMap<StdLegionContribution>())
    offers.List.push_back({.ItemID = std::uint32_t(row.id),
                           .Count = std::uint32_t(row.item_count),
                           .ContributionCount = std::uint32_t(row.countribution_count),
                           .MedalCount = std::uint32_t(row.medal_count),
                           .MaxDonateCount = std::uint32_t(row.limit_count),
                           .DonateCount = std::uint32_t(GivenToday(player, row))});
  player.Send(std::move(offers));
}

void Donate(const Guilds& guilds, Player& player, const TCM_ARMY_DONATE& request) {
  const Guild guild = guilds.Need(player);
  const StdLegionContribution* row = GetMetaData<StdLegionContribution>(request.ItemID);
  const std::int64_t times = request.Multiple;
  if (!row || times == 0) throw Refused(eGuild_Given);
  Counter given = GivenToday(player, *row);
  // Checked before anything is paid. With a limit of 10 and 8 given today, 2 more pass and 3 are
  // refused as a whole, not cut down to 2.
  if (given + times > row->limit_count) throw Refused(eGuild_Given);
  player.Pay({row->id, times * row->item_count});
  given += times;
  player.Give({MoneyItem(PROTO_ITEMPACK::CurrencyType_ArmyMoney), times * row->medal_count},
              {.show = PROTO_ITEMPACK::emItemShowType_None});
  // `given` already includes this donation, so the game gets the day's total and not just the
  // latest number.
  player.Send(TSM_DONATE_COUNT{.List = TDonateCount{.ItemID = request.ItemID, .Count = std::uint32_t(given)}});
  // One amount serves three purposes: the member's contribution, the task count and the guild's
  // experience. With a multiple of 3 and a `countribution_count` of 10, each of them gets 30.
  const auto experience = std::uint32_t(times * row->countribution_count);
  guilds.Contribute(player, experience);
  Did(player, PROTO_TASKCOND::ETaskCondType_Teamcontributions, experience);
  player.lobby.Part<GuildLogs>().Note(
      guild,
      TlogDonate{.RoleID = player.Uid(), .ItemID = request.ItemID, .Count = std::uint32_t(times * row->item_count)});
  guilds.Gain(guild, experience);
}

}  // namespace

void GuildDonationFeature(Lobby& lobby) {
  Guilds& guilds = lobby.Part<Guilds>();
  // The offers carry the counts of the current day, so they have to be sent again when a new one
  // begins.
  guilds.OnWelcomeAndNewDay([](const Player& player, const Guild&) { SendOffers(player); });
  lobby.On([&guilds](Player& player, const TCM_ARMY_DONATE& request) { Donate(guilds, player, request); });
}
