/*
 * Turns two things that a player does about others, asking for friendship and complaining, into
 * messages to the server. Neither function waits for an answer.
 */
#include "social/people/PeopleRequests.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_REPORT.h"
#include "social/people/FriendDataManager.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/report/CommonReportParam.h"

void DepotStageEvent::SendToServerAddFriend(const std::string& role) {
  if (FriendDataManager::Ins().Knows(role)) return UIHelper::ShowToast({L("ID_PlayerIsFriend")});
  NetSubsystem::Send(PROTO_FRIEND::TCM_FRIEND_ADD{.FriendID = role});
}

void DepotStageEvent::BattleResultReport(const CommonReportParam& complaint) {
  PROTO_REPORT::TCM_REPORT told{.roleID = complaint.ToRoleID, .contont = complaint.Remark};
  // The complaint is const and copied rather than moved from, so its owner can send it again after
  // a refusal.
  told.reason.assign(complaint.Reason.begin(), complaint.Reason.end());
  for (const auto& stat : complaint.BattlePropParam) told.propList.push_back({.battleProp = stat.statID, .value = stat.value});
  NetSubsystem::Send(std::move(told));
}
