/*
 * Passes the server's answer about vehicle bonuses on to onReceiveVehicleReward, to which
 * VehicleRewardUILogic subscribes.
 */
#include "core/stage/IStageEventProcessor.h"
#include "garage/bonuses/VehicleRewardUILogic.h"
#include "protocol/PROTO_CMD_TYPE.h"

std::span<const StageMessage> VehicleRewardMessages() {
  using namespace PROTO_DOUBLE_REWARD;
  // Static, because the returned span only points to the table.
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_DOUBLEREWARD, SM_DOUBLE_VEHICLE,
       [](const TSM_DOUBLE_VEHICLE& message) { VehicleRewardEvents::Ins().onReceiveVehicleReward(message); }}};
  return kMessages;
}
