// Messages about the player's command room.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "state/lobby/unlock/Refusals.h"

std::span<const StageMessage> CommandRoomMessages() {
  using namespace PROTO_COMMAND_ROOM;
  using PROTO_CMD_TYPE::CMD_TYPE_COMMAND_ROOM;
  // Shared by the handlers below. They call it after changing the store, so listeners read the new
  // state.
  static constexpr auto kChanged = [] { CommandRoomEvents::Ins().OnActUpdateCommandRoomData(); };
  static constexpr StageMessage kMessages[] = {
      // The active set bonuses follow at once, and only then screens are notified.
      {CMD_TYPE_COMMAND_ROOM, SM_COMMAND_ROOM_EQUIP_LIST,
       [](const TSM_COMMAND_ROOM_EQUIP_LIST& all) {
         // This drops the old set bonuses too. Notifying from here would let screens show the new
         // pieces without bonuses, so the next handler does it.
         CommandRoomManager::Ins().ReceivAllCommandRoomEquiplist(all.equip_list);
         CommandRoomManager::Ins().most = all.most;
       }},
      {CMD_TYPE_COMMAND_ROOM, SM_COMMAND_ROOM_PROP_ACTIVE,
       [](const TSM_COMMAND_ROOM_PROP_ACTIVE& worn) {
         // Replaces the whole list, so a set that is absent from the message stops counting.
         CommandRoomManager::Ins().mAllActiveEquipProps = worn.active_list;
         kChanged();
       }},
      {CMD_TYPE_COMMAND_ROOM, SM_COMMAND_ROOM_ADD_EQUIP,
       [](const TSM_COMMAND_ROOM_ADD_EQUIP& added) {
         // The message is const, so the by-value parameter takes a copy, and the store can move
         // the pieces out of that.
         CommandRoomManager::Ins().ReceivAddCommandRoomEquip(added.equip_list);
         kChanged();
       }},
      {CMD_TYPE_COMMAND_ROOM, SM_COMMAND_ROOM_UPDATE_EQUIP,
       [](const TSM_COMMAND_ROOM_UPDATE_EQUIP& changed) {
         // Listeners are called even if the store has skipped some or all of these pieces.
         CommandRoomManager::Ins().ReceivUpdateCommandRoomEquipData(changed.equip_list);
         kChanged();
       }},
      {CMD_TYPE_COMMAND_ROOM, SM_COMMAND_ROOM_DEL_EQUIP,
       [](const TSM_COMMAND_ROOM_DEL_EQUIP& gone) {
         // Ids that the player doesn't have are simply not found.
         CommandRoomManager::Ins().ReceivDelCommandRoomEquipData(gone.inst_id_list);
         kChanged();
       }},
      {CMD_TYPE_COMMAND_ROOM, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().Toast(UICommon::TextOfRefusal(refused.error)); }},
  };
  return kMessages;
}
