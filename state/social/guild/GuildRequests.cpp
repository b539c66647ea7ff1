/*
 * Sends what the player asks for in guilds. Requests with arguments go as a typed message, those
 * without as a bare area and command. Apart from chat lines, nothing is stored here: answers come
 * back through the handlers in GuildMessages.cpp, which fill LegionDataMod. Chat lines go through
 * ChatOutbox, which keeps them until the server answers.
 */
#include "state/social/guild/GuildRequests.h"

#include "core/util/BadWords.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/guild/LegionDataMod.h"

#include <utility>

using namespace PROTO_ARMY_FRAME;

namespace {
constexpr auto kGuildArea = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME;
}

namespace DepotStageEvent {

bool SendLegionListToServer(std::uint32_t BeginId, std::uint32_t Count) {
  return NetSubsystem::Send(TCM_ARMY_LIST_ASK{.BeginID = BeginId, .Count = Count});
}
bool SendLegionSearchCondition(TCM_ARMY_SEARCH data) { return NetSubsystem::Send(std::move(data)); }
bool SendLegionSearchNameId(std::uint32_t nameId) { return NetSubsystem::Send(TCM_ARMY_ID_ASK{.NameID = nameId}); }
bool SendApplyforLegionToServer(const std::string& LegionId) {
  // If the prompt returns false, nothing is sent and the caller gets false, the same as when
  // sending fails.
  return UICommon::FunctionUnlockPrompt(std::int32_t(FunctionType::ArmyGroup)) &&
         NetSubsystem::Send(TCM_ARMY_APPLYFOR{.ArmyID = LegionId});
}
void SendOneKeyApplyforLegionToServer() { NetSubsystem::Send(kGuildArea, CM_ARMY_APPLYFOR_ONEKEY); }
void SendLegionExitToServer() { NetSubsystem::Send(kGuildArea, CM_ARMY_EXIT); }
void SendLegionDestroyToServer() { NetSubsystem::Send(kGuildArea, CM_ARMY_DESTROY); }

void SendLegionInfoToServer() { NetSubsystem::Send(kGuildArea, CM_ARMY_INFO_ASK); }
// Tells whether the info is here now, not whether it will come: after false, the request is on its
// way and the caller has to do without the info. Each call until the answer arrives sends another
// request.
bool CheckLegionInfoExist() {
  const bool here = bool(LegionDataMod::Ins().Info);
  if (!here) SendLegionInfoToServer();
  return here;
}
void SendLegionMemberListToServer() { NetSubsystem::Send(kGuildArea, CM_ASK_MEMBER_LIST); }
void SendLegionLogs(bool listens) {
  // To listen, six messages go out: three ask for the logs so far, then three begin the updates.
  // To stop, only the three ends are sent.
  if (listens)
    for (const auto ask : {CM_LOG_DONATE_ASK, CM_LOG_WELFARE_ASK, CM_LOG_ARMY_ASK}) NetSubsystem::Send(kGuildArea, ask);
  // Each pair holds the begin and end command of one log, so that both directions share this loop.
  for (const auto& [begin, end] :
       {std::pair(CM_LOG_ARMY_BEGIN, CM_LOG_ARMY_END), std::pair(CM_LOG_WELFARE_BEGIN, CM_LOG_WELFARE_END),
        std::pair(CM_LOG_DONATE_BEGIN, CM_LOG_DONATE_END)})
    NetSubsystem::Send(kGuildArea, listens ? begin : end);
}

void SendLegionSetNoticeToServer(const std::string& NewNotice) {
  NetSubsystem::Send(TCM_SET_NOTICE{.Notice = NewNotice});
}
void SendLegionSetManifestoToServer(const std::string& NewManifesto) {
  NetSubsystem::Send(TCM_SET_MANIFESTO{.Manifesto = NewManifesto});
}
void SendLegionSetJoinsetToServer(std::uint32_t JoinLevel, std::uint32_t JoinVip) {
  NetSubsystem::Send(TCM_SET_JOINSET{.JoinLevel = JoinLevel, .JoinVip = JoinVip});
}
void SendLegionSetApproveToServer(EJoinSet JoinSet) { NetSubsystem::Send(TCM_SET_APPROVESET{.JoinSet = JoinSet}); }
// Not every server sends the changed list of members by itself.
void SendLegionKickToServer(const std::string& MemberId) {
  NetSubsystem::Send(TCM_MEMBER_KICK{.MemberID = MemberId});
  // Must follow the kick: a list requested before it would still hold the member.
  SendLegionMemberListToServer();
}
void SendLegionChangeJobToServer(const std::string& MemberId, EArmyJob Job) {
  NetSubsystem::Send(TCM_MEMBER_CHGJOB{.MemberID = MemberId, .Job = Job});
  // After the change for the same reason, so that the list can show the new post.
  SendLegionMemberListToServer();
}
void SendLegionApproveListToServer() { NetSubsystem::Send(kGuildArea, CM_APPROVE_LIST_ASK); }
void SendLegionApproveToServer(std::vector<std::uint32_t> listId, bool Pass) {
  NetSubsystem::Send(TCM_APPROVE_HANDLE{.ID = std::move(listId), .Pass = Pass});
}
void SendLegionInviteCountToServer() { NetSubsystem::Send(kGuildArea, CM_INVITE_INC); }

void SendLegionDonateToServer(std::uint32_t DonateItemId, std::uint32_t Multiple) {
  NetSubsystem::Send(TCM_ARMY_DONATE{.ItemID = DonateItemId, .Multiple = Multiple});
}
void SendLegionSkillsToServer() { NetSubsystem::Send(kGuildArea, CM_ARMY_SKILL); }
void SendLegionWelfareInfoToServer() { NetSubsystem::Send(kGuildArea, CM_WELFARE_ASK); }
void SendLegionWelfareRandomToServer(bool bRepeat) { NetSubsystem::Send(TCM_WELFARE_RANDOM{.Repeat = bRepeat}); }

void SendArmyChatMsgToServer(std::string_view text, WorldChatMsgType type) {
  TCM_ARMY_CHAT line{.Type = std::uint32_t(type)};
  // A written line carries the voice record too, marked as not being voice and otherwise empty.
  line.voiceInfo.Make() = {.isVoice = false, .voiceDuration = 0, .voiceURL = "", .voiceText = ""};
  // The outbox keeps the masked text, and compares that with what the server passes on when a line
  // comes back without its number.
  line.TextContent =
      type == WorldChatMsgType::Normal ? BadWordsCheck::Ins().CheckAndReplaceBadWords(text) : std::string(text);
  // `Say` gives the line its number and sends it, or holds it back during a reconnection; sending
  // it here as well would double it. If the server refuses it, `ReceiveLegionError` hands that
  // number back to the outbox.
  ChatOutbox::Ins().Say(std::move(line));
}

}  // namespace DepotStageEvent
