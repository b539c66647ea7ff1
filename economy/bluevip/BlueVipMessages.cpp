/*
 * Connects the server's messages about the membership with BlueVipDatas. A refresh goes through
 * Receive, which may also open the screen, a reminder is only stored and announced, and a refusal
 * is shown as an error.
 */
#include "core/stage/IStageEventProcessor.h"
#include "economy/bluevip/BlueVipDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

namespace {

namespace blue = PROTO_TENCENTBLUEVIP;

void ReceiveBlueVip(const BlueVip::State& message) { BlueVipDatas::Ins().Receive(message); }

void ReceiveBlueRenewals(const blue::TSM_TENCENTBLUEVIP_RENEWALSREMIND& message) {
  BlueVipDatas::Ins().reminder = message;
  // The same callback as for a new state, so listeners can't tell which of the two has changed.
  BlueVipDatas::Ins().changed();
}

void ReceiveBlueError(const blue::TSM_TENCENTBLUEVIP_ERROR& refused) {
  UIHelper::ShowSvrReceiveErrorMsg(refused.error);
}

}  // namespace

std::span<const StageMessage> BlueVipMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_TENCENTBLUEVIP;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_TENCENTBLUEVIP, blue::SM_TENCENTBLUEVIP_REFRESHINFO, HandledBy<ReceiveBlueVip>},
      {CMD_TYPE_TENCENTBLUEVIP, blue::SM_TENCENTBLUEVIP_RENEWALSREMIND, HandledBy<ReceiveBlueRenewals>},
      {CMD_TYPE_TENCENTBLUEVIP, blue::SM_TENCENTBLUEVIP_ERROR, HandledBy<ReceiveBlueError>},
  };
  return kMessages;
}
