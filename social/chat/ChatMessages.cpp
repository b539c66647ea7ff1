#include "core/stage/IStageEventProcessor.h"
#include "core/util/BadWords.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "social/chat/ChatMsgDataManager.h"
#include "social/chat/ChatRequests.h"
#include "tables/enums.h"

using namespace PROTO_TEAM;

void DepotStageEvent::SendTeamChatMsgToServer(std::string_view text) {
  TCM_CHAT_TEAM line{.TextContent = BadWordsCheck::Ins().CheckAndReplaceBadWords(text)};
  line.voiceInfo.Make() = {.isVoice = false, .voiceDuration = 0, .voiceURL = "", .voiceText = ""};
  NetSubsystem::Send(std::move(line));
}

std::span<const StageMessage> ChatMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_CHAT_TEAM, [](const TSM_CHAT_TEAM& line) {
         if (EMatchMode(line.MatchMode) != EMatchMode::EMatchModeCustom) ChatMsgDataManager::Ins().AddMsgData(line);
       }}};
  return kMessages;
}
