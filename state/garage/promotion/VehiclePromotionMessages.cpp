/*
 * Connects the server's messages about vehicle promotion with the code that handles them. Task
 * messages go into the task log of VehicleRDPromotionDataManager: a list is merged, a single task
 * updates its entry. A completed promotion goes to the screen that listens for it, or else becomes
 * a toast.
 */
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

std::span<const StageMessage> VehiclePromotionMessages() {
  using namespace PROTO_TASKVECHILEPROMOTE;
  using PROTO_CMD_TYPE::CMD_TYPE_TASKVECHILEPROMOTE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_LIST,
       [](const TSM_TASKVECHILEPROMOTE_LIST& list) { VehicleRDPromotionDataManager::Ins().tasks.Merge(list.task); }},
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_UPDATE,
       [](const TSM_TASKVECHILEPROMOTE_UPDATE& update) {
         if (update.task) VehicleRDPromotionDataManager::Ins().tasks.Update(*update.task);
       }},
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE,
       [](const TSM_TASKVECHILEPROMOTE& got) {
         // A screen that has set the callback celebrates by itself, and the return skips the
         // toast. Without one, the toast needs the vehicle's row for its name, so an unknown ID
         // shows nothing.
         if (const auto& celebrate = VehiclePromotionEvents::Ins().OnReceivePromotionUpdataCallBack)
           return celebrate(got.VehicleID);
         if (const auto* vehicle = GetMetaData<StdVehicle>(got.VehicleID))  // the player has left the screen already
           Services::Ins().Toast(Format(L("ID_Act_Got"), L(vehicle->name)));
       }},
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_ERROR,
       [](const TSM_TASKVECHILEPROMOTE_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
