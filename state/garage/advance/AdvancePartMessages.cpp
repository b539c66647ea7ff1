// Server messages about the player's advance parts.
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/TellOnce.h"

using namespace PROTO_VEHICLE;

std::span<const StageMessage> AdvancePartMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_VEHICLE;
  // The full list comes in pieces: BEGIN empties the old one, each LIST adds to it, and only END
  // raises the event, so these handlers don't notify screens of a half-filled list.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_BEGIN,
       [](const MessageObject&) { AdvencePartManager::Ins().mAdPartList.clear(); }},
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST,
       [](const TSM_ADVENCEPART_LIST& list) {
         // AddEquip skips ids that are already there. Without the clearing at BEGIN, a list sent
         // again would leave old values in place.
         for (const stAdvencePart& part : list.AdvencePart) AdvencePartManager::Ins().AddEquip(part);
       }},
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_END,
       [](const MessageObject&) { AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip(); }},
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_ADD,
       [](const TSM_ADVENCEPART_ADD& added) {
         if (added.AdvencePart) AdvencePartManager::Ins().AddEquip(*added.AdvencePart);
         // Raised even if the message has no part or AddEquip has ignored it.
         AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip();
       }},
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_DEL,
       [](const TSM_ADVENCEPART_DEL& gone) {
         // Removed first, so that listeners already find the list without the part.
         AdvencePartManager::Ins().DelEquip(gone.AdvencePartID);
         TellOnce(SM_ADVENCEPART_DEL, AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip);
       }},
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_UPDATE,
       [](const TSM_ADVENCEPART_UPDATE& changed) {
         if (changed.AdvencePart) AdvencePartManager::Ins().UpdateEquip(*changed.AdvencePart);
         AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip();
       }},
      {CMD_TYPE_VEHICLE, SM_ADVENCEPART_REFINE_LIST,
       [](const TSM_ADVENCEPART_REFINE_LIST& rolled) {
         // The rolled attributes only wait in mRefined. The part in the list keeps its own until
         // an update message brings others.
         AdvencePartManager::Ins().ReceiveRefined(rolled);
         AdvencePartEvents::Ins().OnReceiveAdvencePartRefineList();
       }},
  };
  return kMessages;
}
