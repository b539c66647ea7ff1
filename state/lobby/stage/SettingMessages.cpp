/*
 * Handles two kinds of server messages, custom parameters and player settings, and sends changed
 * settings back. SettingMessages pairs each message with its handler, which writes to CustomParams
 * or SettingDatas.
 */
#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalConfig.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/CustomParams.h"
#include "state/lobby/SettingDatas.h"

// Parameters that the server sets in the client, and settings that it stores for the player.
namespace {

void ReceiveCustomParam(const MessageObject& Msg) {
  CustomParams& params = CustomParams::Ins();
  if (const auto message = Msg.Rec<PROTO_CUSTOM_PARAM::TSM_CUSTOM_PARAM>()) {
    // Read before the parameters are applied, so that prices are requested only when this message
    // switches the feature on, not each time it is confirmed.
    const bool hadLocalPrices = GlobalConfig::Ins().EnableUpdateLocalPrice;
    params.ListCustomParam = message->param_list;
    for (const auto& one : params.ListCustomParam)
      if (!one.param_list.empty()) GlobalConfig::Ins().Apply(one.param_id, one.param_list.front());
    // At the first login, the list of what is sold came before this.
    if (!hadLocalPrices && GlobalConfig::Ins().EnableUpdateLocalPrice) ChargeDatas::Ins().AskLocalPrices();
  }
  // The callback is taken out before it runs, so it fires once and may register a new one for the
  // next message.
  std::exchange(params.OnCustomParamReceiveFinishedCallback, {})();
}

}  // namespace

void DepotStageEvent::SendCustonSetting(std::vector<PROTO_SETTING::TCltSetting> Settings) {
  // The client's own copy changes at once, without waiting for an answer. It must come first,
  // because the next line moves the list away.
  SettingDatas::Ins().UpdateCustomSetting(Settings);
  NetSubsystem::Send(PROTO_SETTING::TCM_SETTING{.Settings = std::move(Settings)});
}

std::span<const StageMessage> SettingMessages() {
  using namespace PROTO_CMD_TYPE;
  // Static, because the returned span only refers to the array.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SETTING, PROTO_SETTING::SM_SETTING,
       [](const PROTO_SETTING::TSM_SETTING& all) { SettingDatas::Ins().mReceiveCustomSetting = all.Settings; }},
      {CMD_TYPE_CUSTOM_PARAM, PROTO_CUSTOM_PARAM::SM_CUSTOM_PARAM, &ReceiveCustomParam},
  };
  return kMessages;
}
