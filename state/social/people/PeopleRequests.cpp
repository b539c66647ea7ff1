/*
 * Turns the player's dealings with others into messages for the lobby server, each handed to
 * NetSubsystem::Send without waiting for an answer. Adding a friend consults the local lists in
 * FriendDataManager first, and may end in a toast instead of a message. The other friend requests
 * leave those lists alone. RenewOwnSummary goes through OtherRoles rather than sending anything
 * itself.
 */
#include "state/social/people/PeopleRequests.h"

#include "core/Services.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_REPORT.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "state/social/people/CommonReportParam.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_FRIEND;

void DepotStageEvent::SendFindRoleNamePlayersToServer(const std::string& name, FindPlayerSource source,
                                                      FindPlayerType type) {
  // Both choices travel as plain numbers: a vague search from the chat sends src 1 and flag 1.
  // Reordering the enumerators would change the message.
  NetSubsystem::Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_NAME{
      .Name = name, .src = std::uint32_t(source), .flag = std::uint32_t(type)});
}

void DepotStageEvent::RenewOwnSummary() {
  OtherRoles& people = OtherRoles::Ins();
  const std::string& own = GlobalDatas::Datas().Uid;
  if (people.GetOtherRoleInfo(own)) people.GetOtherRoleInfo(own, {}, true);  // else nothing has shown it yet
}

void DepotStageEvent::SendToServerAddFriend(const std::string& role) {
  FriendDataManager& friends = FriendDataManager::Ins();
  // Comes before the friend check, so a player in both lists gets the blacklist message.
  if (friends.IsBlocked(role)) return Services::Ins().Toast(L("ID_PlayerInBlackList"));
  if (friends.IsFriend(role)) return Services::Ins().Toast(L("ID_PlayerIsFriend"));
  friends.isSendAdd = true;
  NetSubsystem::Send(TCM_FRIEND_ADD{.FriendID = role});
  // Dropped at once, not when the server answers. The early returns above keep the proposal.
  friends.RemoveProposed(role);
}
void DepotStageEvent::SendToServerRemoveFriend(const std::string& role) {
  NetSubsystem::Send(TCM_FRIEND_DEL{.FriendID = role});
}
void DepotStageEvent::SendToServerAgreeAddFriend(const std::string& role) {
  NetSubsystem::Send(TCM_FRIEND_AGREE{.ApplyID = role});
}
void DepotStageEvent::SendToServerRefuseAddFriend(const std::string& role) {
  NetSubsystem::Send(TCM_FRIEND_REFUSE{.ApplyID = role});
}
void DepotStageEvent::SendToServerGetRecommendFriend(int num) {
  // Tested before the cast, which would turn -1 into 4294967295.
  if (num >= 1) NetSubsystem::Send(TCM_FRIEND_RECOMMEND{.RecommendNum = std::uint32_t(num)});
}
void DepotStageEvent::SendToServerMoveToBlackList(const std::string& role) {
  NetSubsystem::Send(TCM_FRIEND_BLACK_ADD{.BlackID = role});
}
void DepotStageEvent::SendToServerRemoveFromBlackList(const std::string& role) {
  NetSubsystem::Send(TCM_FRIEND_BLACK_DEL{.BlackID = role});
}
void DepotStageEvent::SendToServerSendFriend(const std::vector<std::string>& roles) {
  NetSubsystem::Send(TCM_FRIEND_SEND_GIVE{.ReceRoles = {roles.begin(), roles.end()}});
}
void DepotStageEvent::SendToServerReceiveFriend(const std::vector<std::string>& roles) {
  NetSubsystem::Send(TCM_FRIEND_RECE_GIVE{.SendRoles = {roles.begin(), roles.end()}});
}

void DepotStageEvent::BattleResultReport(const CommonReportParam& complaint) {
  PROTO_REPORT::TCM_REPORT report{.roleID = complaint.ToRoleID, .contont = complaint.Remark};
  report.reason.assign(complaint.Reason.begin(), complaint.Reason.end());
  for (const auto& stat : complaint.BattlePropParam)
    report.propList.push_back({.battleProp = stat.statID, .value = stat.value});
  // The report is moved from here, so everything must be filled in above.
  NetSubsystem::Send(std::move(report));
}
