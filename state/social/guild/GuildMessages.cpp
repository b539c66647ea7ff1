// Messages about the player's guild, and about guilds in a search.
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/lobby/LobbyNews.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionBasicInfoDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "state/social/guild/PostName.h"
#include "state/social/people/PeopleRequests.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ARMY_FRAME;

namespace {

// Stores a message whether or not the guild's info has arrived.
template <class T> void Keep(const T& message) { LegionDataMod::Ins().Apply(message); }
// For messages that alter the guild's info. Without that info there is nothing to alter: the
// message is dropped, and `CheckLegionInfoExist` has asked the server for the whole record
// instead.
template <class T> void Change(const T& message) {
  if (DepotStageEvent::CheckLegionInfoExist()) Keep(message);
}

// Players are told when they join or leave a guild, or get another post, whichever screen is open.
void ReceiveLegionId(const TSM_ARMY_ID& message) {
  LegionDataMod& guild = LegionDataMod::Ins();
  // Both values must be taken before `Keep` stores the new id. `isKnown` turns true with the first
  // message, whatever id it has.
  const bool knows = std::exchange(guild.isKnown, true), was = guild.Exist();
  // Only a change from no guild to a guild counts as joining. At the first message `knows` is
  // false, so members who have just started the game aren't told that they joined. Later, ""
  // followed by "g7" sets the flag, while "g7" followed by "g8" doesn't.
  guild.isNew = knows && !was && !message.ID.empty();
  Keep(message);
  if (guild.isNew) {  // not every server sends these by itself
    DepotStageEvent::SendLegionInfoToServer();
    DepotStageEvent::SendLegionSkillsToServer();
  }
  // Skipped when the id comes again or one guild follows another, as the player is then in a guild
  // both before and after.
  if (was != guild.Exist()) {
    DepotStageEvent::RenewOwnSummary();
    LegionSkillDatas::Ins().changed();  // vehicles only have them in a guild
  }
  if (was && !guild.Exist()) LobbyNews::Ins().Tell(L("ID_Legion_Gone"));
}
void ReceiveLegionInfo(const TSM_ARMY_INFO& message) {
  Keep(message);
  // The news of joining waits for this message because the guild's name comes with it.
  // `ReceiveLegionId` sets `isNew`, and clearing it here keeps later infos from telling the news
  // again.
  if (!std::exchange(LegionDataMod::Ins().isNew, false)) return;
  LegionDataMod::Ins().invites = message.Job != eArmyJob_Master;
  LobbyNews::Ins().Tell(Format(L("ID_Legion_Joined"), message.Name));
}

void ReceiveNewJob(const TSM_ARMY_NEW_JOB& message) {
  const LegionDataMod& guild = LegionDataMod::Ins();
  // Taken before `Change`, which alters the same object that `guild` refers to. Without the info
  // there is no old post to compare, so `isNew` stays false and no post is told.
  const bool isNew = guild.Info && guild.Info->Job != message.Job, knew = guild.HaveNewApprove;
  Change(message);
  // `guild` now shows the new state. The list is requested only when the flag goes from false to
  // true, not at each message while it stays true.
  if (guild.HaveNewApprove && !knew) DepotStageEvent::SendLegionApproveListToServer();  // there may be none
  const std::string post = isNew ? PostName(message.Job) : std::string();
  // A post without a name is passed over in silence.
  if (!post.empty()) LobbyNews::Ins().Tell(Format(L("ID_Legion_Log_Post"), GlobalDatas::Datas().Name, post));
}

void ReceiveLegionError(const TSM_ARMY_ERROR& answer) {
  // A number other than 0 belongs to a chat line. The check matters: for 0 the outbox could drop
  // its oldest waiting line, though the error may be about something else, such as a donation.
  if (answer.Number) ChatOutbox::Ins().Refused(answer.Number);
  Services::Ins().Toast(UICommon::TextOfRefusal(answer.Error));
  LegionDataMod::Ins().OnReceiveLegionError(answer.Error);
}

}  // namespace

std::span<const StageMessage> GuildMessages() {
  constexpr auto kGuild = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME;
  // Rows with `Change` need the guild's info to be there first; those with `Keep` are applied
  // without it. Static, as the returned span refers to the table after the call.
  static constexpr StageMessage kMessages[] = {
      {kGuild, SM_ARMY_ID, HandledBy<ReceiveLegionId>},
      {kGuild, SM_ARMY_INFO, HandledBy<ReceiveLegionInfo>},
      {kGuild, SM_ARMY_EXP_CHG, HandledBy<Change<TSM_ARMY_EXP_CHG>>},
      {kGuild, SM_ARMY_NAME_CHG, HandledBy<Change<TSM_ARMY_NAME_CHG>>},
      {kGuild, SM_ARMY_NOTICE_CHG, HandledBy<Change<TSM_ARMY_NOTICE_CHG>>},
      {kGuild, SM_ARMY_MANIFESTO_CHG, HandledBy<Change<TSM_ARMY_MANIFESTO_CHG>>},
      {kGuild, SM_ARMY_MEMBER_COUNT_CHG, HandledBy<Change<TSM_ARMY_MEMBER_COUNT_CHG>>},
      {kGuild, SM_ARMY_MASTER_CHG,
       [](const TSM_ARMY_MASTER_CHG& message) {
         // Asked for even when the info is absent, in which case `Change` requests that as well.
         DepotStageEvent::SendLegionMemberListToServer();  // others have new posts
         Change(message);
       }},
      {kGuild, SM_ARMY_JOINSET_CHG, HandledBy<Change<TSM_ARMY_JOINSET_CHG>>},
      {kGuild, SM_ARMY_APPROVE_CHG, HandledBy<Change<TSM_ARMY_APPROVE_CHG>>},
      {kGuild, SM_INVITE_COUNT, HandledBy<Change<TSM_INVITE_COUNT>>},
      {kGuild, SM_ARMY_NEW_JOB, HandledBy<ReceiveNewJob>},
      {kGuild, SM_CONTRIBUTION_CHG, HandledBy<Change<TSM_CONTRIBUTION_CHG>>},

      {kGuild, SM_MEMBER_LIST, HandledBy<Keep<TSM_MEMBER_LIST>>},
      {kGuild, SM_ARMY_JOB_INFO, HandledBy<Keep<TSM_ARMY_JOB_INFO>>},
      {kGuild, SM_APPROVE_LIST, HandledBy<Keep<TSM_APPROVE_LIST>>},
      {kGuild, SM_APPROVE_ADD, HandledBy<Keep<TSM_APPROVE_ADD>>},
      {kGuild, SM_APPROVE_DEL, HandledBy<Keep<TSM_APPROVE_DEL>>},

      {kGuild, SM_DONATE_SET, HandledBy<Keep<TSM_DONATE_SET>>},
      {kGuild, SM_DONATE_COUNT, HandledBy<Keep<TSM_DONATE_COUNT>>},
      {kGuild, SM_WELFARE_INFO, HandledBy<Keep<TSM_WELFARE_INFO>>},
      {kGuild, SM_WELFARE_RESULT, HandledBy<Keep<TSM_WELFARE_RESULT>>},
      {kGuild, SM_LOG_ARMY_LIST, HandledBy<Keep<TSM_LOG_ARMY_LIST>>},
      {kGuild, SM_LOG_WELFARE_LIST, HandledBy<Keep<TSM_LOG_WELFARE_LIST>>},
      {kGuild, SM_LOG_DONATE_LIST, HandledBy<Keep<TSM_LOG_DONATE_LIST>>},
      {kGuild, SM_LOG_ARMY_ADD, HandledBy<Keep<TSM_LOG_ARMY_ADD>>},
      {kGuild, SM_LOG_WELFARE_ADD, HandledBy<Keep<TSM_LOG_WELFARE_ADD>>},
      {kGuild, SM_LOG_DONATE_ADD, HandledBy<Keep<TSM_LOG_DONATE_ADD>>},

      {kGuild, SM_ARMY_LIST,
       [](const TSM_ARMY_LIST& found) {
         // One answer feeds two places: the list of guilds found, and the player's own guild data.
         LegionBasicInfoDataManager::Ins().ReceiveLegionList(found);
         LegionDataMod::Ins().OnReceiveLegionList(found);
       }},
      {kGuild, SM_ARMY_CHAT, [](const TSM_ARMY_CHAT& line) { ChatMsgDataManager::Ins().AddMsgData(line); }},
      {kGuild, SM_ARMY_ERROR, HandledBy<ReceiveLegionError>},
  };
  return kMessages;
}
