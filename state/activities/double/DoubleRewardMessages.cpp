/*
 * Replaces the player's whole set of reward cards with each list that the server sends, drops
 * those that are used up or have no StdDouble row, and then tells the listeners.
 */
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/double/DoubleRewards.h"
#include "tables/rows_match.h"
#include "tables/store.h"

std::span<const StageMessage> DoubleRewardMessages() {
  using namespace PROTO_DOUBLE_REWARD;
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_DOUBLEREWARD, SM_DOUBLE_REWARD,
       [](const TSM_DOUBLE_REWARD& list) {
         // The assignment yields the stored list, so the erasure below filters that one and not
         // the message.
         auto& cards = DoubleRewards::Ins().all = list.double_list;
         // Other servers also list used cards, and some that we don't know.
         std::erase_if(cards,
                       [](const stDouble& card) { return !card.count || !GetMetaData<StdDouble>(card.card_id); });
         DoubleRewards::Ins().OnReceiveDoubleRewardCallBack();
       }},
  };
  return kMessages;
}
