#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARMY_ACTIVITY.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// The player's activities.
struct ActivityDateManager : LoginDatas<ActivityDateManager> {
  std::uint32_t CacheActivityID = 0;   // the event that the player clicked last
  std::uint32_t PickOnActivityID = 0;  // the event that the activity centre opens next time; 0: the first one

  // ---- guilds that collect for an activity
  using Points = PROTO_ARMY_ACTIVITY::TIntegral;
  std::optional<Points> DonateRoleInfo;                                // the player's own points
  std::uint32_t ActivityArmyIntegral = 0;                              // points of the player's guild
  std::vector<Points> DonateMemberInfo;                                // points of the guild's members, highest first
  bool hasMembers = false;                                             // these have arrived
  std::vector<PROTO_ARMY_ACTIVITY::TArmyInfo> ActivityLegionRankInfo;  // the loaded entries of the guild ranking
  std::uint32_t askedFrom = 1;  // the first place of the last request: there may be none from there on
  VoidFunctionCallback DonationsChanged;
  VoidFunctionCallback CodeTaken;  // the server accepted a gift code

  void ReceiveActivityDonateInfo(const Points& own);
  void ReceiveActivityDonateMember(std::vector<Points> members);
  void ReceiveActivityDonateRank(const std::vector<PROTO_ARMY_ACTIVITY::TArmyInfo>& guilds);
  std::uint32_t DonateRank(const std::string& guild) const;  // 0: unknown

  static void SendActivityDonate(std::uint32_t count);
  static void SendMemberIntegral();
  static void SendLegionRank(int from, int count);
};
