/*
 * Takes the server's first payment offers, either a list or a single one, into
 * FirstRechargeDataManager by their stdid. Both handlers then tell the screens of these payments
 * and the store.
 */
#include "base/MergeBy.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/economy/store/StoreEvents.h"

using namespace PROTO_CARD;

namespace {

void ReceiveFirstRechargeList(const TSM_FIRST_RECHARGE_LIST& message) {
  FirstRechargeDataManager& payments = FirstRechargeDataManager::Ins();
  // Merging one by one leaves alone the offers that the message doesn't name.
  for (const TFirstRecharge& one : message.recharge_list)
    MergeBy(payments.CurrentFirstRechargeList, one, &TFirstRecharge::stdid);
  // Called once after the loop, so that listeners see the complete list.
  payments.FirstRechageUpdateCallback();
  StoreEvents::Ins().changed();
}
void ReceiveFirstRechargeUpdate(const TSM_FIRST_RECHARGE_UPDATE& message) {
  FirstRechargeDataManager& payments = FirstRechargeDataManager::Ins();
  MergeBy(payments.CurrentFirstRechargeList, *message.recharge, &TFirstRecharge::stdid);
  payments.FirstRechageUpdateCallback();
  StoreEvents::Ins().changed();
}

}  // namespace

std::span<const StageMessage> FirstRechargeMessages() {
  constexpr auto kCards = PROTO_CMD_TYPE::CMD_TYPE_CARD;
  // Static, because the returned span refers to it after the call.
  static constexpr StageMessage kMessages[] = {
      {kCards, SM_FIRST_RECHARGE_LIST, HandledBy<ReceiveFirstRechargeList>},
      {kCards, SM_FIRST_RECHARGE_UPDATE, HandledBy<ReceiveFirstRechargeUpdate>},
  };
  return kMessages;
}
