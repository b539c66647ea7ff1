// Messages and requests about the war of the camps.
#include "base/Clock.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CAMPMANEUVER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/match/RankBoard.h"
#include "state/social/guild/campwar/CampDatas.h"

using namespace PROTO_CAMPMANEUVER;

namespace {

constexpr auto kCamps = PROTO_CMD_TYPE::CMD_TYPE_CAMPMANEUVER;

void OnReceiveCampIDSelf(const TSM_CAMP_ID& message) {
  CampDatas& camps = CampDatas::Ins();
  camps.mSelfCampID = message.ID;
  camps.mCampBuyCountdown = std::uint32_t(message.BuyItemDay * Clock::kDay);
  camps.raisesAlways = message.RaisesAlways;
  camps.OnReceiveCampIDSelfCallback();
  camps.changed();
}
void OnReceiveCampIntegral(const TSM_CAMP_INTEGRAL& message) {
  CampDatas::Ins().mCampIntegrals = message.Integral;
  CampDatas::Ins().changed();
}
void OnReceiveCampIntegralSelf(const TSM_CAMP_INTEGRAL_OWN& message) {
  RankBoards::Ins().SetOwnScore(BoardId::CampWar, message.Integral);
}

}  // namespace

std::span<const StageMessage> CampMessages() {
  static constexpr StageMessage kMessages[] = {
      {kCamps, SM_CAMP_ID, HandledBy<OnReceiveCampIDSelf>},
      {kCamps, SM_CAMP_INTEGRAL, HandledBy<OnReceiveCampIntegral>},
      {kCamps, SM_CAMP_INTEGRAL_OWN, HandledBy<OnReceiveCampIntegralSelf>},
      {kCamps, SM_CAMP_ERROR, [](const TSM_CAMP_ERROR& refused) { Services::Ins().ShowRefusal(refused.Error); }},
  };
  return kMessages;
}

namespace DepotStageEvent {

void SendToServerCampJoin() { NetSubsystem::Send(kCamps, CM_JOIN_CAMP); }
void SendToServerCampBuyItem(std::uint32_t count) {
  CampDatas::Ins().pennants.Send(TCM_INTEGRAL_BUY_ITEM{.ItemCount = count});
}
void SendToServerCampBuyIntegral(int count) {
  using namespace PROTO_ITEMPACK;
  CampDatas::Ins().pennants.Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = std::uint32_t(count)});
}
void SendToServerCampIntegralRef() { NetSubsystem::Send(kCamps, CM_INTEGRAL_REF); }

}  // namespace DepotStageEvent
