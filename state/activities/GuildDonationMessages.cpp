// What guilds collect for an activity.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/ActivityDateManager.h"
#include "state/match/RankBoard.h"
#include "state/social/guild/LegionBasicInfoDataManager.h"
#include "state/social/guild/LegionDataMod.h"

using namespace PROTO_ARMY_ACTIVITY;

namespace {
constexpr auto kDonations = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMYACTIVITY;
}

// This table sends each donation message to ActivityDateManager, which keeps the totals, and
// refusals to Services, which shows them.
std::span<const StageMessage> GuildDonationMessages() {
  // The array is static because the returned span points into it. A local array would be gone once
  // the function returns.
  static constexpr StageMessage kMessages[] = {
      {kDonations, SM_DONATE_ROLE,
       [](const TSM_DONATE_ROLE& message) { ActivityDateManager::Ins().ReceiveActivityDonateInfo(*message.Integral); }},
      {kDonations, SM_DONATE_ARMY,
       [](const TSM_DONATE_ARMY& message) {
         // The new total is stored before DonationsChanged, so that whatever runs from that call
         // already reads it.
         ActivityDateManager::Ins().ActivityArmyIntegral = message.ArmyIntegral;
         ActivityDateManager::Ins().DonationsChanged();
       }},
      {kDonations, SM_DONATE_MEMBER,
       [](const TSM_DONATE_MEMBER& message) {
         // The flag depends on the message and not on its content, so an empty list counts as
         // received too.
         ActivityDateManager::Ins().hasMembers = true;
         ActivityDateManager::Ins().ReceiveActivityDonateMember(message.Integral);
       }},
      {kDonations, SM_RANK_RESULT,
       [](const TSM_RANK_RESULT& message) {
         std::vector<RankBoard::Entry> guilds;
         ActivityDateManager& all = ActivityDateManager::Ins();
         for (const TArmyInfo& one : message.List) {
           guilds.push_back({one.ID, one.DonateIntegral, one.Rank});
           LegionBasicInfoDataManager::Ins().Meet(one);
           // back() is the entry pushed just above, so this compares one.ID with the player's own
           // guild. If that guild isn't in the list, the total keeps its last value, which is then
           // passed to Take below.
           if (guilds.back().who == LegionDataMod::Ins().Id)
             all.ActivityArmyIntegral = one.DonateIntegral;  // other members may have donated
         }
         // This has to precede the DonateRank query below, so that the player's rank is asked for
         // after the new list has come in.
         all.ReceiveActivityDonateRank(message.List);
         RankBoards::Ins().Take(RankBoards::OfCollection(), all.DonateRank(LegionDataMod::Ins().Id),
                                all.ActivityArmyIntegral, std::move(guilds));
       }},
      {kDonations, SM_ARMY_ACTIVITY_ERROR,
       [](const TSM_ARMY_ACTIVITY_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
