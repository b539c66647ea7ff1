/*
 * Takes the server's notice lists and bulletins and passes them on to the data that the lobby's
 * screens read. Notice lists go to NoticeModuleManager; bulletins go through ToBulletin, which
 * also writes them to the chat, into one of two queues.
 */
#include "core/stage/IStageEventProcessor.h"
#include "lobby/notice/RollingNotice.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/lobby/notice/NoticeModuleManager.h"
#include "state/social/chat/ChatMsgDataManager.h"

using namespace PROTO_CHAT;

namespace {

void ReceiveNoticeList(const PROTO_ACTIVITY::TSM_NOTICE_LIST& all) {
  NoticeModuleManager::Ins().AddNoticeList(all.notice_list);
}

// Bulletins run over the screen only once, so the chat keeps them.
template <class Record> Bulletin ToBulletin(const Record& line) {
  Bulletin bulletin{line.TemplateID, {line.ParamList.begin(), line.ParamList.end()}, line.RoleID};
  // The chat gets its line here, before Receive, which may ignore the bulletin while the function
  // is locked. One without text skips the chat but is still returned, and the bar drops it when
  // its turn comes.
  if (const std::string text = TextOf(bulletin); !text.empty())
    ChatMsgDataManager::Ins().AddMsgData(TSM_CHAT_SYSTEM{.TextContent = text});
  return bulletin;
}
void ReceiveBulletin(const TSM_CHAT_ROLLINGBULLETIN& line) {
  RollingDataManager::Ins().players.Receive(ToBulletin(line));
}
void ReceiveSystemBulletin(const TSM_CHAT_SYSTEM_ROLLINGBULLETIN& line) {
  RollingDataManager::Ins().system.Receive(ToBulletin(line));
}

}  // namespace

std::span<const StageMessage> NoticeMessages() {
  using enum PROTO_CMD_TYPE::CMD_TYPE;
  // Static, because the returned span only points to the table.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, PROTO_ACTIVITY::SM_NOTICE_LIST, HandledBy<ReceiveNoticeList>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_ROLLINGBULLETIN, HandledBy<ReceiveBulletin>},
      {CMD_TYPE_SOCIAL_CHAT, SM_CHAT_SYSTEM_ROLLINGBULLETIN, HandledBy<ReceiveSystemBulletin>},
  };
  return kMessages;
}
