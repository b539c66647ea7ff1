/*
 * Stores what the server sends about the contest in PageantManager and then calls its listeners.
 * The info and the score of the whole server come in separate messages, each replacing the
 * previous value; a refusal is only shown and changes nothing there.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/pageant/PageantManager.h"

using namespace PROTO_PAGEANT;

std::span<const StageMessage> PageantMessages() {
  constexpr auto kArea = PROTO_CMD_TYPE::CMD_TYPE_PAGEANT;
  static constexpr StageMessage kMessages[] = {
      {kArea, SM_ACTIVITY_PAGEANT,
       [](const TSM_ACTIVITY_PAGEANT& info) {
         PageantManager::Ins().info = info;
         PageantManager::Ins().changed();
       }},
      {kArea, SM_ACTIVITY_PAGEANT_SERVER,
       [](const TSM_ACTIVITY_PAGEANT_SERVER& all) {
         PageantManager::Ins().reached = all.score_server;
         PageantManager::Ins().changed();
       }},
      {kArea, SM_ERROR, [](const TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
