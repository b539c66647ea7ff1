/*
 * Takes the server's message about endless fights, stores its best round as MaxBound in
 * PVEInterminableManager, and then calls OnChange so that listening screens redraw with the new
 * value.
 */
#include "core/stage/IStageEventProcessor.h"
#include "match/endless/PVEInterminableManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ENDLESS_FIGHT.h"

using namespace PROTO_ENDLESS_FIGHT;

std::span<const StageMessage> EndlessMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_ENDLESS_FIGHT, SM_ENDLESS_FIGHT_INFO,
       [](const TSM_ENDLESS_FIGHT_INFO& info) {
         PVEInterminableManager::Ins().MaxBound = info.best_round;
         PVEInterminableManager::Ins().OnChange();
       }},
  };
  return kMessages;
}
