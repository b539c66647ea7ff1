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

// OtherRoles goes first, so that listeners woken by the friend list already find the new state
// there.
void SetOnline(const std::string& role, bool online) {
  OtherRoles::Ins().SetOnline(role, online);
  FriendDataManager::Ins().SetOnline(role, online);
}

void ReceiveFriendList(const PROTO_FRIEND::TSM_FRIEND_LIST& list) {
  FriendDataManager& friends = FriendDataManager::Ins();
  // The message holds the whole list, so friends missing from it must go.
  friends.Clear();
  for (const PROTO_FRIEND::TFriendInfo& one : list.FriendsList) {
    friends.AddFriend(one.friendRoleID);
    // Works only after AddFriend, as SetOnline ignores unknown ids. It also calls
    // onFriendDataUpdate, so listeners may see the list while it is still being filled.
    friends.SetOnline(one.friendRoleID, one.fightingStatus != kOffline);
  }
  // Tells listeners about the complete list, and is the only call they get when the list is empty.
  friends.onFriendDataUpdate();
}

}  // namespace

// Handlers for summaries, friends, reports and presence, each found by command type and message
// id. The table is static because the span points into it.
std::span<const StageMessage> PeopleMessages() {
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_REQUEST,
       [](const TSM_ROLEABSTRACT_REQUEST& answer) {
         // A missing summary is passed on as null, so that those waiting for this player still get
         // their callback.
         OtherRoles::Ins().AddRoleAbstract(answer.RoleID, answer.Abstract ? &*answer.Abstract : nullptr);
       }},
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_ERROR,
       [](const TSM_ROLEABSTRACT_ERROR& answer) { UIHelper::ShowSvrReceiveErrorMsg(answer.error); }},
      {CMD_TYPE_SOCIAL_FRIEND, PROTO_FRIEND::SM_FRIEND_LIST, Told<ReceiveFriendList>},
      {CMD_TYPE_SOCIAL_FRIEND, PROTO_FRIEND::SM_FRIEND_ADD,
       [](const PROTO_FRIEND::TSM_FRIEND_ADD& added) { FriendDataManager::Ins().AddFriend(added.FriendID); }},
      {CMD_TYPE_REPORT, PROTO_REPORT::SM_SEND_ERROR,
       [](const PROTO_REPORT::TSM_SEND_ERROR& answer) {
         // 789 is the code shown as success. Another code is itself used as the text id, so 12
         // looks up "12".
         constexpr std::uint32_t kTaken = 789;
         UIHelper::ShowToast({L(answer.error == kTaken ? "ID_ReportSuccessTipDes" : std::to_string(answer.error))});
       }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_ONLINE,
       [](const PROTO_SOCIAL_MAIN::TSM_SOCIAL_ONLINE& who) { SetOnline(who.roleid, true); }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_OFFLINE,
       [](const PROTO_SOCIAL_MAIN::TSM_SOCIAL_OFFLINE& who) { SetOnline(who.roleid, false); }},
  };
  return kMessages;
}
