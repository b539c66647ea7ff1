/*
 * Asks the server to start or cancel the search for opponents, and sets Search from the server's
 * messages, which notifies through OnChange.
 */
#include "core/stage/IStageEventProcessor.h"
#include "lobby/main/Search.h"
#include "match/MatchRequests.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"

using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
using namespace PROTO_TEAM;

// Leaves Search::on alone, so a second call before the answer repeats the same request.
void SearchOpponents() {
  if (Search::Ins().on) return DepotStageEvent::SendToServerTeamMatchCancel();
  DepotStageEvent::SendToServerStartRoomMatch();
}

// The table is static because the returned span only points to it.
std::span<const StageMessage> SearchMessages() {
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER,
       [](const MessageObject& Msg) {
         const auto answer = Msg.Rec<TSM_TEAM_MATCH_ENTER>();
         // An unreadable answer counts as a refusal.
         Search::Ins().Set(answer && answer->Error == 0);
       }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_LEAVE, [](const MessageObject&) { Search::Ins().Set(false); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_FIGHT_START, [](const MessageObject&) { Search::Ins().Set(false); }},
  };
  return kMessages;
}
