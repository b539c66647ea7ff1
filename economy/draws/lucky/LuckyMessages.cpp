// Messages about the lucky draw. Its prizes arrive separately.
#include "core/stage/IStageEventProcessor.h"
#include "economy/draws/lucky/LuckyDrawDataManager.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace PROTO_ACTIVITY;

namespace {

// Serves both the answer to a purchase and the answer to a draw. The pack's info is optional in
// them, and listeners are told even if it is absent.
template <class T> void ReceiveLuckyInfo(const T& message) {
  if (message.lucky_buy_info) LuckyDrawDataManager::Ins().ReplaceBuyInfo(*message.lucky_buy_info);
  LuckyDrawEvents::Ins().changed();
}

}  // namespace

std::span<const StageMessage> LuckyMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  // Static, because the returned span only refers to this array.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LUCKY_BUY_LIST,
       [](const TSM_ACTIVITY_LUCKY_BUY_LIST& list) {
         // The list must be stored before the event, because the listening page reads it at once.
         LuckyDrawDataManager::Ins().ReceiveActivityLuckyBuyList(list.lucky_buy_list);
         LuckyDrawEvents::Ins().changed();
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LUCKY_BUY, HandledBy<ReceiveLuckyInfo<TSM_ACTIVITY_LUCKY_BUY>>},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LUCKY_REWARD, HandledBy<ReceiveLuckyInfo<TSM_ACTIVITY_LUCKY_REWARD>>},
  };
  return kMessages;
}
