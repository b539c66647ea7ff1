// Who else plays here, and what they show of themselves.
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_REPORT.h"
#include "protocol/PROTO_SOCIAL_MAIN.h"
#include "social/people/FriendDataManager.h"
#include "social/people/OtherRoles.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ROLEABSTRACT;

namespace {

constexpr std::uint32_t kOffline = 0;  // TFriendInfo::fightingStatus

void SetOnline(const std::string& role, bool online) {
  OtherRoles::Ins().SetOnline(role, online);
  FriendDataManager::Ins().SetOnline(role, online);
}

void ReceiveFriendList(const MessageObject& Msg) {
  const auto list = Msg.Rec<PROTO_FRIEND::TSM_FRIEND_LIST>();
  if (!list) return;
  FriendDataManager& friends = FriendDataManager::Ins();
  friends.Clear();
  for (const PROTO_FRIEND::TFriendInfo& one : list->FriendsList) {
    friends.AddFriend(one.friendRoleID);
    friends.SetOnline(one.friendRoleID, one.fightingStatus != kOffline);
  }
  friends.onFriendDataUpdate();
}

}  // namespace

std::span<const StageMessage> PeopleMessages() {
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_REQUEST,
       [](const MessageObject& Msg) {
         if (const auto answer = Msg.Rec<TSM_ROLEABSTRACT_REQUEST>())
           OtherRoles::Ins().AddRoleAbstract(answer->RoleID, answer->Abstract ? &*answer->Abstract : nullptr);
       }},
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_ERROR,
       [](const MessageObject& Msg) {
         if (const auto answer = Msg.Rec<TSM_ROLEABSTRACT_ERROR>()) UIHelper::ShowSvrReceiveErrorMsg(answer->error);
       }},
      {CMD_TYPE_SOCIAL_FRIEND, PROTO_FRIEND::SM_FRIEND_LIST, ReceiveFriendList},
      {CMD_TYPE_SOCIAL_FRIEND, PROTO_FRIEND::SM_FRIEND_ADD,
       [](const MessageObject& Msg) {
         if (const auto added = Msg.Rec<PROTO_FRIEND::TSM_FRIEND_ADD>()) FriendDataManager::Ins().AddFriend(added->FriendID);
       }},
      {CMD_TYPE_REPORT, PROTO_REPORT::SM_SEND_ERROR,
       [](const MessageObject& Msg) {
         constexpr std::uint32_t kTaken = 789;
         const auto answer = Msg.Rec<PROTO_REPORT::TSM_SEND_ERROR>();
         if (answer) UIHelper::ShowToast({L(answer->error == kTaken ? "ID_ReportSuccessTipDes" : std::to_string(answer->error))});
       }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_ONLINE,
       [](const MessageObject& Msg) {
         if (const auto who = Msg.Rec<PROTO_SOCIAL_MAIN::TSM_SOCIAL_ONLINE>()) SetOnline(who->roleid, true);
       }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_OFFLINE,
       [](const MessageObject& Msg) {
         if (const auto who = Msg.Rec<PROTO_SOCIAL_MAIN::TSM_SOCIAL_OFFLINE>()) SetOnline(who->roleid, false);
       }},
  };
  return kMessages;
}
