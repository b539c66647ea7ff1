#include "core/stage/IStageEventProcessor.h"
#include "core/util/BadWords.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "social/chat/ChatMainUILogic.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/people/CommonReportParam.h"
#include "state/social/people/PeopleRequests.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_CHAT;

namespace {

std::string Masked(std::string_view text) { return BadWordsCheck::Ins().CheckAndReplaceBadWords(text); }

template <class T> void SendLine(T line) {
  line.voiceInfo.Make() = {.isVoice = false, .voiceDuration = 0, .voiceURL = "", .voiceText = ""};
  if constexpr (requires { line.Number; })
    ChatOutbox::Ins().Say(std::move(line));
  else
    NetSubsystem::Send(std::move(line));
}

template <class T> void ReceiveLine(const T& line) { ChatMsgDataManager::Ins().AddMsgData(line); }

void ReceivePlayersOfName(const PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_NAME& found) {
  if (found.src != std::uint32_t(FindPlayerSource::Chat)) return;
  if (found.list.empty()) return UIHelper::ShowToast({L("ID_FindNoPlayer")});
  std::vector<std::string> roles;
  for (const auto& one : found.list) {
    roles.push_back(one.RoleID);
    OtherRoles::Ins().AddName(one.RoleID, one.RoleName);
  }
  if (const auto chat = UISubsystem::GetUI<ChatMainUILogic>()) chat->AddPrivatePlayers(roles);
}

}  // namespace

void DepotStageEvent::SendWorldChatMsgToServer(std::string_view text, WorldChatMsgType type) {
  const bool typed = type == WorldChatMsgType::Normal;
  SendLine(TCM_CHAT_WORLD{.TextContent = typed ? Masked(text) : std::string(text), .Type = std::uint32_t(type)});
}
void DepotStageEvent::SendRegionChatMsgToServer(std::string_view text) {
  SendLine(TCM_CHAT_REGION{.TextContent = Masked(text)});
}
void DepotStageEvent::SendPrivateChatMsgToServer(const std::string& role, std::string_view text) {
  SendLine(TCM_CHAT_PRIVATE{.ReceRoleID = role, .TextContent = Masked(text)});
}
void DepotStageEvent::SendTeamChatMsgToServer(std::string_view text, bool toAll) {
  const auto* own = FreedomModeDataManager::Ins().team.Own();  // null: in no room, or in a team without sides
  const std::uint32_t readers = !own ? 0 : toAll ? std::uint32_t(CAMP_ALL) : own->unGroup;
  SendLine(PROTO_TEAM::TCM_CHAT_TEAM{.TextContent = Masked(text), .unShowGroup = readers});
}
void DepotStageEvent::SendGmChatMsgToServer(const std::string& text) {
  NetSubsystem::Send(PROTO_GM::TCM_GM{.TextContent = text});
}

void DepotStageEvent::SendReportMsgToServer(const CommonReportParam& complaint) {
  NetSubsystem::Send(TCM_CHAT_REPORT{.to_role_id = complaint.ToRoleID,
                                     .to_role_name = complaint.ToRoleName,
                                     .vip = complaint.VIP,
                                     .level = complaint.Level,
                                     .text = complaint.ChatContent,
                                     .remark = complaint.Remark,
                                     .reason = "",
                                     .add_time = ""});
}

// These messages are also handled during battles, since the server sends each line only once.
std::span<const StageMessage> ChatMessages() {
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_WORLD, HandledBy<ReceiveLine<TSM_CHAT_WORLD>>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_REGION, HandledBy<ReceiveLine<TSM_CHAT_REGION>>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_PRIVATE, HandledBy<ReceiveLine<TSM_CHAT_PRIVATE>>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_ARMY, HandledBy<ReceiveLine<TSM_CHAT_ARMY>>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_SYSTEM, HandledBy<ReceiveLine<TSM_CHAT_SYSTEM>>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_ERROR,
       [](const TSM_CHAT_ERROR& answer) {
         if (!answer.Number) ChatMsgDataManager::Ins().ComplaintAnswered(false);
         ChatOutbox::Ins().Refused(answer.Number);
         UIHelper::ShowSvrReceiveErrorMsg(answer.Error);
       }},
      {CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::SM_CHAT_TEAM, HandledBy<ReceiveLine<PROTO_TEAM::TSM_CHAT_TEAM>>},
      {CMD_TYPE_ROLEABSTRACT, PROTO_ROLEABSTRACT::SM_ROLEABSTRACT_NAME, HandledBy<ReceivePlayersOfName>},
      {CMD_TYPE_GM, PROTO_GM::SM_GM, HandledBy<ReceiveLine<PROTO_GM::TSM_GM>>}};
  return kMessages;
}
