// Server messages about the discounts that are active.
#include "core/stage/IStageEventProcessor.h"
#include "core/state/ServerSwitches.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/recharge/ChargeDatas.h"

namespace {

// The switches must be stored before the event, or listeners that read them would still build the
// charge list with the old discounts.
void ReceiveSwitches(const PROTO_SWITCH::TSM_SWITCH_LIST& list) {
  ServerSwitches::Ins().OnSwitchReceive(list);
  ChargeEvents::Ins().onChargeListUpdate();
}
// The same order for a single switch that changes while the player is online.
void ReceiveSwitch(const PROTO_SWITCH::TSM_SWITCH_UPDATE& update) {
  ServerSwitches::Ins().OnSwitchUpdate(update);
  ChargeEvents::Ins().onChargeListUpdate();
}

}  // namespace

std::span<const StageMessage> SwitchMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SWITCH;
  // Static, so that the returned span stays valid.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SWITCH, PROTO_SWITCH::SM_SWITCH_UPDATE, HandledBy<ReceiveSwitch>},
      {CMD_TYPE_SWITCH, PROTO_SWITCH::SM_SWITCH_LIST, HandledBy<ReceiveSwitches>},
  };
  return kMessages;
}
