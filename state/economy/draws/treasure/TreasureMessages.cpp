// Server messages about the treasure hunt.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/draws/treasure/TreasureDataNewManager.h"
#include "state/garage/items/ObtainItemData.h"

using namespace PROTO_SNATCH_TREASURE;

std::span<const StageMessage> TreasureMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SNATCH_TREASURE;
  // The returned span only refers to this table, so the table has to be static to outlive the
  // call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SNATCH_TREASURE, SM_SNATCH_TREASUR,
       [](const TSM_SNATCH_TREASUR& message) {
         // The whole list is replaced: a hunt that the message lacks is gone, and pointers into
         // the old list are invalid from here on.
         TreasureDataNewManager::Ins().TreasureDataList = message.data;
         TreasureEvents::Ins().changed();
       }},
      {CMD_TYPE_SNATCH_TREASURE, SM_SNATCH_TREASUR_UPDATE,
       [](const TSM_SNATCH_TREASUR_UPDATE& message) {
         // The hunt may be absent. Listeners are told in either case.
         if (message.data) TreasureDataNewManager::Ins().Update(*message.data);
         TreasureEvents::Ins().changed();
       }},
      {CMD_TYPE_SNATCH_TREASURE, SM_SNATCH_TREASUR_BUY_UPDATE,
       [](const TSM_SNATCH_TREASUR_BUY_UPDATE& bought) {
         TreasureDataNewManager::Ins().BuyUpdate(bought);
         TreasureEvents::Ins().changed();
       }},
      {CMD_TYPE_SNATCH_TREASURE, SM_SNATCH_TREASUR_RESULT,
       [](const TSM_SNATCH_TREASUR_RESULT& result) {
         // The listener reports back through this reference. If nobody sets it to true, the result
         // goes to the general display of obtained items below, so that the player still sees what
         // was drawn.
         bool shown = false;
         TreasureEvents::Ins().OnResult(result, shown);
         // the screen was closed after a lost connection
         if (!shown) ObtainEvents::Ins().show(TreasureDataNewManager::Obtained(result));
       }},
      {CMD_TYPE_SNATCH_TREASURE, SM_ERROR,
       [](const TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
