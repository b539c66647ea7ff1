// Server messages about the player's weapons.
#include "core/event/TimerSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/equipment/TellOnce.h"

using namespace PROTO_VEHICLE;

// The full list comes in parts: the first message empties the manager, the next ones add weapons,
// and screens are told only at the end, so that they don't show half a list.
std::span<const StageMessage> EquipMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_VEHICLE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_VEHICLE, SM_EQUIP_LIST_BEGIN, [](const MessageObject&) { EquipManager::Ins().mEquipList.clear(); }},
      {CMD_TYPE_VEHICLE, SM_EQUIP_LIST,
       [](const TSM_EQUIP_LIST& list) {
         // AddEquip skips IDs that it already has, so the list must have been emptied for changed
         // weapons to get in.
         for (const stEquip& equip : list.Equip) EquipManager::Ins().AddEquip(equip);
       }},
      {CMD_TYPE_VEHICLE, SM_EQUIP_LIST_END, [](const MessageObject&) { EquipEvents::Ins().OnReceiveUpdateEquip(); }},
      {CMD_TYPE_VEHICLE, SM_EQUIP_ADD,
       [](const TSM_EQUIP_ADD& added) {
         if (added.Equip) EquipManager::Ins().AddEquip(*added.Equip);
         EquipEvents::Ins().OnReceiveUpdateEquip();
       }},
      {CMD_TYPE_VEHICLE, SM_EQUIP_DEL,
       [](const TSM_EQUIP_DEL& gone) {
         EquipManager::Ins().DelEquip(gone.EquipID);
         // The weapon is gone from the list at once; only the news to the screens waits.
         TellOnce(SM_EQUIP_DEL, EquipEvents::Ins().OnReceiveDelEquip);
       }},
      {CMD_TYPE_VEHICLE, SM_EQUIP_UPDATE,
       [](const TSM_EQUIP_UPDATE& changed) {
         // UpdateEquip frees the slot of the former weapon, so between the two updates of a swap
         // that weapon lies in the storage.
         if (changed.Equip) EquipManager::Ins().UpdateEquip(*changed.Equip);
         EquipEvents::Ins().OnReceiveUpdateEquip();
         // A swap arrives as two updates. The hall shows the weapons after both.
         TimerSubsystem::After(0.1, [] { EquipEvents::Ins().OnMounted(); });
       }},
  };
  return kMessages;
}
