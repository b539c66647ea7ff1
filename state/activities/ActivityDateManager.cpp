/*
 * Holds the donation points and guild ranking of an activity, and sends the requests for them. The
 * Receive methods store what arrives and end in DonationsChanged, so their data must be complete
 * before that call.
 */
#include "state/activities/ActivityDateManager.h"

#include "base/MergeBy.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>

using namespace PROTO_ARMY_ACTIVITY;

// The server sends the list of members only on request. Until then the player's donations are added to their row here.
void ActivityDateManager::ReceiveActivityDonateInfo(const Points& own) {
  const auto row = std::ranges::find(DonateMemberInfo, own.RoleID, &Points::RoleID);
  if (row != DonateMemberInfo.end()) *row = own;
  // Set before the call below, which notifies listeners. If the player has no row in the list,
  // none is added.
  DonateRoleInfo = own;
  ReceiveActivityDonateMember(std::move(DonateMemberInfo));
}

void ActivityDateManager::ReceiveActivityDonateMember(std::vector<Points> members) {
  std::ranges::stable_sort(members, std::ranges::greater(), &Points::RoleIntegral);
  DonateMemberInfo = std::move(members);
  DonationsChanged();
}

void ActivityDateManager::ReceiveActivityDonateRank(const std::vector<TArmyInfo>& guilds) {
  // A page from the first place starts the ranking anew; later pages are merged by guild ID. An
  // empty page has no rank to go by, so askedFrom decides: empty from 1 clears the list, empty
  // from 21 keeps it.
  if ((guilds.empty() ? askedFrom : guilds.front().Rank) <= 1) ActivityLegionRankInfo.clear();
  for (const TArmyInfo& one : guilds) MergeBy(ActivityLegionRankInfo, one, &TArmyInfo::ID);
  DonationsChanged();
}

std::uint32_t ActivityDateManager::DonateRank(const std::string& guild) const {
  const auto found =
      std::ranges::find(ActivityLegionRankInfo, guild, [](const TArmyInfo& one) { return std::string(one.ID); });
  return found == ActivityLegionRankInfo.end() ? 0 : found->Rank;
}

void ActivityDateManager::SendActivityDonate(std::uint32_t count) { NetSubsystem::Send(TCM_DONATE{.count = count}); }

void ActivityDateManager::SendMemberIntegral() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMYACTIVITY, CM_MEMBER_INTEGRAL);
}

void ActivityDateManager::SendLegionRank(int from, int count) {
  // Stored before sending, for an answer without entries.
  Ins().askedFrom = std::uint32_t(from);
  NetSubsystem::Send(TCM_RANK_REQUEST{.from_idx = std::uint32_t(from), .count = std::uint32_t(count)});
}
