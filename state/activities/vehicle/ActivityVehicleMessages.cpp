/*
 * Handlers for the vehicle task messages: a full list replaces the stored groups and then notifies
 * the listeners, a single changed group goes through the manager's Update, and a refusal is shown
 * to the player.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"

using namespace PROTO_TASKVEHICLE;

std::span<const StageMessage> ActivityVehicleMessages() {
  constexpr auto kVehicles = PROTO_CMD_TYPE::CMD_TYPE_TASKVEHICLE;
  // Static storage, because the returned span points into this array and must outlive the call.
  static constexpr StageMessage kMessages[] = {
      {kVehicles, SM_TASKVEHICLE_ACTIVITY,
       [](const TSM_TASKVEHICLE_ACTIVITY& message) {
         ActivityVehicleManager::Ins().groups = message.group_list;
         ActivityVehicleManager::Ins().changed();
       }},
      {kVehicles, SM_TASKVEHICLE_ACTIVITY_UPDATE,
       [](const TSM_TASKVEHICLE_ACTIVITY_UPDATE& message) {
         ActivityVehicleManager::Ins().Update(*message.group_data);
       }},
      {kVehicles, SM_TASKVEHICLE_ERROR,
       [](const TSM_TASKVEHICLE_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
