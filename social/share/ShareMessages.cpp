#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SHARE.h"
#include "social/share/ShareRequests.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"

class PlayerInfoShareUILogic;

void DepotStageEvent::SendToServerVehicleMoment(std::uint32_t stdVehicleid) {
  NetSubsystem::Send(PROTO_SHARE::TCM_VEHICLE_MOMENT{.VehicleStdID = stdVehicleid});
}

std::span<const StageMessage> ShareMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SHARE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SHARE, PROTO_SHARE::SM_VEHICLE_MOMENT,
       [](const PROTO_SHARE::TSM_VEHICLE_MOMENT& done) {
         UISubsystem::PushUIPlugin<PlayerInfoShareUILogic>({}, PROTO_SHARE::TSM_VEHICLE_MOMENT(done));
       }},
      {CMD_TYPE_SHARE, PROTO_SHARE::SM_ERROR,
       [](const PROTO_SHARE::TSM_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }},
  };
  return kMessages;
}
