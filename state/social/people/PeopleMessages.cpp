// Messages about other players.
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_REPORT.h"
#include "protocol/PROTO_SOCIAL_MAIN.h"
#include "state/lobby/LobbyNews.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/people/CommonReportParam.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PeopleRequests.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ROLEABSTRACT;
using namespace PROTO_FRIEND;

namespace {

void Toast(std::string_view id) { Services::Ins().Toast(L(id)); }
bool InLobbyNow() { return StageSubsystem::CurStateType() == StageType_Depot; }

// The message type picks the overload of Apply, so a new message in the table needs one there to
// compile.
template <class T> void Takes(const T& message) { FriendDataManager::Ins().Apply(message); }

// The friend manager stores no presence, but its lists are sorted by it. Its `changed` is
// therefore called here, or friend rows would keep their old places when somebody logs in or out.
void SetOnline(const std::string& role, bool online) {
  OtherRoles::Ins().SetOnline(role, online);
  FriendDataManager::Ins().changed();
}

void ReceiveFriendList(const TSM_FRIEND_LIST& list) {
  // The states go to OtherRoles first, because Takes ends in `changed` and whoever then reads the
  // friend list gets it sorted by them.
  for (const TFriendInfo& one : list.FriendsList) OtherRoles::Ins().SetFight(one.friendRoleID, one.fightingStatus);
  Takes(list);
}
void ReceiveFriendFightinfoUpdate(const TSM_FRIEND_FIGHTINFO_UPDATE& news) {
  OtherRoles::Ins().SetFight(news.friendRoleID, news.fightingStatus);
  Takes(news);
}
void ReceiveFriendDel(const TSM_FRIEND_DEL& gone) {
  // With 0, SetFight puts a player who was online in a battle back to merely online. Otherwise
  // they would seem to fight until a new summary came.
  OtherRoles::Ins().SetFight(gone.FriendID, 0);  // there won't be any news
  Takes(gone);
}
void ReceiveFriendAdd(const TSM_FRIEND_ADD& added) {
  // Also clears isSendAdd, so this has the same effect as an answer to the player's own request.
  Takes(added);
  LobbyNews::Ins().Tell(L("ID_AddYes"));
}
void ReceiveBlackAdd(const TSM_FRIEND_BLACK_ADD& added) {
  // Takes also removes the player from requests, suggestions and search results, and may ask the
  // server for another suggestion.
  Takes(added);
  Toast("ID_AddToBlack");
}
void ReceiveBlackDel(const TSM_FRIEND_BLACK_DEL& gone) {
  Takes(gone);
  Toast("ID_DeleteBlackList");
}

// Error 0 means that the player's request has been sent. They can also send one from the result of a race, which is
// shown before they return to the lobby.
void ReceiveFriendError(const TSM_FRIEND_ERROR& answer) {
  // Reads and clears the flag in one step, so one request accounts for one answer at most. Without
  // a pending request, a 0 is passed over in silence, and an error is shown only in the lobby.
  const bool asked = std::exchange(FriendDataManager::Ins().isSendAdd, false);
  if (answer.Error == 0 && asked) Toast("ID_HadSendAddFriend");
  if (answer.Error != 0 && (asked || InLobbyNow())) Services::Ins().ShowRefusal(answer.Error);
}

void ReceiveFindPlayerDataList(const TSM_ROLEABSTRACT_NAME& found) {
  // Name searches are also made from elsewhere and share this message; their results must not
  // replace those of the friend screen.
  if (found.src != std::uint32_t(FindPlayerSource::Friend)) return;
  // Names are stored before Takes calls `changed`, so that rows drawn then can already show them.
  // AddName leaves players alone whose summary has come.
  for (const stFuzzyQuery& one : found.list) OtherRoles::Ins().AddName(one.RoleID, one.RoleName);
  Takes(found);
  // Takes has already emptied the old result by now, so the toast goes with an empty list.
  if (found.list.empty()) Toast("ID_FindNoPlayer");
}

}  // namespace

std::span<const StageMessage> PeopleMessages() {
  using namespace PROTO_CMD_TYPE;
  // Static because the returned span only points to the table, which has to outlive the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_REQUEST,
       [](const TSM_ROLEABSTRACT_REQUEST& answer) {
         // An answer without a summary is passed on as null: the request then counts as answered,
         // but nothing is stored and IsGetRoleInfo isn't set.
         OtherRoles::Ins().AddRoleAbstract(answer.RoleID, answer.Abstract ? &*answer.Abstract : nullptr);
       }},
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_NAME, HandledBy<ReceiveFindPlayerDataList>},
      {CMD_TYPE_ROLEABSTRACT, SM_ROLEABSTRACT_ERROR,
       [](const TSM_ROLEABSTRACT_ERROR& answer) { Services::Ins().ShowRefusal(answer.error); }},

      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_LIST, HandledBy<ReceiveFriendList>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_APPLY_LIST, HandledBy<Takes<TSM_FRIEND_APPLY_LIST>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_BLACK_LIST, HandledBy<Takes<TSM_FRIEND_BLACK_LIST>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_APPLY, HandledBy<Takes<TSM_FRIEND_APPLY>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_APPLY_DEL, HandledBy<Takes<TSM_FRIEND_APPLY_DEL>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_ADD, HandledBy<ReceiveFriendAdd>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_DEL, HandledBy<ReceiveFriendDel>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_RECOMMEND, HandledBy<Takes<TSM_FRIEND_RECOMMEND>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_BLACK_ADD, HandledBy<ReceiveBlackAdd>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_BLACK_DEL, HandledBy<ReceiveBlackDel>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_MAX_COUNT, HandledBy<Takes<TSM_FRIEND_MAX_COUNT>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_FIGHTINFO_UPDATE, HandledBy<ReceiveFriendFightinfoUpdate>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_ERROR, HandledBy<ReceiveFriendError>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_SENDGIVE_LIST, HandledBy<Takes<TSM_FRIEND_SENDGIVE_LIST>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_RECEGIVE_LIST, HandledBy<Takes<TSM_FRIEND_RECEGIVE_LIST>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_SEND_GIVE, HandledBy<Takes<TSM_FRIEND_SEND_GIVE>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_RECE_GIVE, HandledBy<Takes<TSM_FRIEND_RECE_GIVE>>},
      {CMD_TYPE_SOCIAL_FRIEND, SM_FRIEND_RECE_COUNT,
       [](const TSM_FRIEND_RECE_COUNT& got) {
         // Only tells the player the number. The gifts' flags change through
         // SM_FRIEND_RECEGIVE_LIST and SM_FRIEND_RECE_GIVE.
         Services::Ins().Toast(Format(L("ID_ReceiveEnergyCount"), got.ReceCount));
       }},

      {CMD_TYPE_REPORT, PROTO_REPORT::SM_SEND_ERROR,
       [](const PROTO_REPORT::TSM_SEND_ERROR& answer) {
         // Success arrives through the error message too, as this number; any other one is a
         // refusal.
         constexpr std::uint32_t kTaken = 789;
         ChatMsgDataManager::Ins().ComplaintAnswered(answer.error == kTaken);
         // For a refusal, the number itself serves as the id of the text to look up.
         Services::Ins().Toast(L(answer.error == kTaken ? "ID_ReportSuccessTipDes" : std::to_string(answer.error)));
         // Called on success alone, so listeners may treat it as proof that the server has the
         // report.
         if (answer.error == kTaken) ComplaintEvents::Ins().accepted();
       }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_ONLINE,
       [](const PROTO_SOCIAL_MAIN::TSM_SOCIAL_ONLINE& who) { SetOnline(who.roleid, true); }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_OFFLINE,
       [](const PROTO_SOCIAL_MAIN::TSM_SOCIAL_OFFLINE& who) { SetOnline(who.roleid, false); }},
      {CMD_TYPE_SOCIAL_MAIN, PROTO_SOCIAL_MAIN::SM_SOCIAL_ERROR,
       [](const PROTO_SOCIAL_MAIN::TSM_SOCIAL_ERROR& answer) { Services::Ins().ShowRefusal(answer.error); }},
  };
  return kMessages;
}
