#include "core/stage/IStageEventProcessor.h"
#include "lobby/main/Search.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "tables/enums.h"
#include "ui/UIHelper.h"

using PROTO_CMD_TYPE::CMD_TYPE_MATCH;
using namespace PROTO_MATCH;

void SearchOpponents() {
  if (Search::Ins().on) return NetSubsystem::Send(CMD_TYPE_MATCH, CM_ROOM_MATCH_CANCEL);
  const auto vehicle = DepotVehicleDatas::Ins().GetSelectedUserVehicle();
  NetSubsystem::Send(TCM_ROOM_MATCH_ENTER{.ShipID = vehicle ? std::uint32_t(vehicle->Id()) : 0, .Mode = std::uint32_t(EMatchMode::EMatchModeNormal)});
}

std::span<const StageMessage> SearchMessages() {
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_MATCH, SM_ROOM_MATCH_ENTER,
       [](const MessageObject& Msg) {
         const auto answer = Msg.Rec<TSM_ROOM_MATCH_ENTER>();
         if (answer && answer->error != 0) UIHelper::ShowSvrReceiveErrorMsg(answer->error);
         Search::Ins().Set(answer && answer->error == 0);
       }},
      {CMD_TYPE_MATCH, SM_ROOM_MATCH_LEAVE, [](const MessageObject&) { Search::Ins().Set(false); }},
      {CMD_TYPE_MATCH, SM_ROOM_FIGHT_START, [](const MessageObject&) { Search::Ins().Set(false); }},
  };
  return kMessages;
}
