// Guild donations for an activity: requests, and the server's messages.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/ActivityDateManager.h"
#include "state/match/RankBoard.h"
#include "state/social/guild/LegionDataMod.h"

#include <algorithm>

using namespace PROTO_ARMY_ACTIVITY;

namespace {
constexpr auto kDonations = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMYACTIVITY;
}

// The server sends the list of members only on request. Until then the player's donations are added to their row here.
void ActivityDateManager::ReceiveActivityDonateInfo(const Points& own) {
  const std::uint32_t before = DonateRoleInfo ? DonateRoleInfo->RoleIntegral : 0;
  const auto row = std::ranges::find(DonateMemberInfo, own.RoleID, &Points::RoleID);
  if (row != DonateMemberInfo.end() && own.RoleIntegral > before) row->RoleIntegral += own.RoleIntegral - before;
  DonateRoleInfo = own;
  ReceiveActivityDonateMember(std::move(DonateMemberInfo));
}

void ActivityDateManager::ReceiveActivityDonateMember(std::vector<Points> members) {
  std::ranges::stable_sort(members, std::ranges::greater(), &Points::RoleIntegral);
  DonateMemberInfo = std::move(members);
  DonationsChanged();
}

void ActivityDateManager::ReceiveActivityDonateRank(const std::vector<TArmyInfo>& guilds) {
  ActivityLegionRankInfo = guilds;
  DonationsChanged();
}

std::uint32_t ActivityDateManager::DonateRank(const std::string& guild) const {
  const auto found =
      std::ranges::find(ActivityLegionRankInfo, guild, [](const TArmyInfo& one) { return std::string(one.ID); });
  return found == ActivityLegionRankInfo.end() ? 0 : found->Rank;
}

void ActivityDateManager::SendActivityDonate(std::uint32_t count) { NetSubsystem::Send(TCM_DONATE{.count = count}); }
void ActivityDateManager::SendMemberIntegral() { NetSubsystem::Send(kDonations, CM_MEMBER_INTEGRAL); }
void ActivityDateManager::SendLegionRank(int from, int count) {
  NetSubsystem::Send(TCM_RANK_REQUEST{.from_idx = std::uint32_t(from), .count = std::uint32_t(count)});
}

std::span<const StageMessage> GuildDonationMessages() {
  static constexpr StageMessage kMessages[] = {
      {kDonations, SM_DONATE_ROLE,
       [](const TSM_DONATE_ROLE& told) { ActivityDateManager::Ins().ReceiveActivityDonateInfo(*told.Integral); }},
      {kDonations, SM_DONATE_ARMY,
       [](const TSM_DONATE_ARMY& told) {
         ActivityDateManager::Ins().ActivityArmyIntegral = told.ArmyIntegral;
         ActivityDateManager::Ins().DonationsChanged();
       }},
      {kDonations, SM_DONATE_MEMBER,
       [](const TSM_DONATE_MEMBER& told) { ActivityDateManager::Ins().ReceiveActivityDonateMember(told.Integral); }},
      {kDonations, SM_RANK_RESULT,
       [](const TSM_RANK_RESULT& told) {
         std::vector<RankBoard::Entry> guilds;
         for (const TArmyInfo& one : told.List) guilds.push_back({one.ID, one.DonateIntegral, one.Rank});
         ActivityDateManager& all = ActivityDateManager::Ins();
         all.ReceiveActivityDonateRank(told.List);
         RankBoards::Ins().Take(RankBoards::kCollection, all.DonateRank(LegionDataMod::Ins().Id),
                                all.ActivityArmyIntegral, std::move(guilds));
       }},
      {kDonations, SM_ARMY_ACTIVITY_ERROR,
       [](const TSM_ARMY_ACTIVITY_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
