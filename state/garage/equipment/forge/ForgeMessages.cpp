// Server messages about forging.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/equipment/EquipManager.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_EQUIP_FORGE;

// Forged attributes reach the weapons through these messages, since UpdateEquip keeps the old
// ones. The manager is changed before the event is raised, so screens can read the new state in
// their callbacks.
std::span<const StageMessage> ForgeMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_EQUIP_FORGE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_EQUIP_FORGE, SM_UPDATE_EQUIP_FORGE,
       [](const TSM_UPDATE_EQUIP_FORGE& changed) {
         EquipManager::Ins().UpdateEquipForge(changed);
         EquipEvents::Ins().OnReceiveUpdateEquip();
       }},
      {CMD_TYPE_EQUIP_FORGE, SM_LEVEL_FORGE_RES_LIST,
       [](const TSM_LEVEL_FORGE_RES_LIST& rolled) {
         // Besides storing the results, this notes the place's present state if the message lacks
         // it.
         EquipManager::Ins().ReceiveForged(rolled);
         EquipEvents::Ins().OnReceiveForgeResList();
       }},
      {CMD_TYPE_EQUIP_FORGE, SM_FORGE_INHERIT_SUCCESS,
       [](const MessageObject&) {
         // No weapon is changed here: the handler only shows a toast and tells the screens.
         Services::Ins().Toast(L("ID_ForgeInheritToast"));
         EquipEvents::Ins().OnReceiveForgeInheritSuccess();
       }},
      {CMD_TYPE_EQUIP_FORGE, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
