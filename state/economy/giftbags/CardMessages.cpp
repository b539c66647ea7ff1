// Server messages about cards.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/recharge/ChargeDatas.h"

#include <algorithm>

namespace {

using namespace PROTO_CARD;

// The reward for the first payment is claimed automatically, since there is nothing to choose.
void GetFirstAward() {
  const TCARD* first = CardDatas::Ins().GetCardByName(Cards::kFirstPayment);
  if (!first || !first->isbuy || first->isfirstReward) return;
  ChargeEvents::Ins().firstPaid();
  if (!first->choosebox.empty())
    NetSubsystem::Send(TCM_GET_CHOOSE_REWARD{.cardname = first->cardname, .rewardid = first->choosebox[0]});
}

void ReceiveCardList(const TSM_CARD_LIST& told) {
  CardDatas::Ins().cardList = told.List;
  GetFirstAward();
  CardDatas::Ins().changed();
}

void ReceiveCardUpdate(const TSM_CARD_UPDATE& told) {
  auto& cards = CardDatas::Ins().cardList;
  const auto card = std::ranges::find(cards, told.card->cardname, &TCARD::cardname);
  if (card == cards.end()) return;
  *card = *told.card;
  CardDatas::Ins().changed();
  if (card->cardname == Cards::kFirstPayment) GetFirstAward();
}

void ReceiveBothCardAward(const TSM_DOUBLE_CARD_REWARD_INFO& told) {
  CardDatas& cards = CardDatas::Ins();
  cards.bothCardStatus = told.get_status;
  cards.bothCardAward = CardDatas::ItemsOf(told.reward_items);
  cards.changed();
}

void ReceiveCardError(const TSM_CARD_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> CardMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_CARD;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_CARD, SM_CARD_LIST, Told<ReceiveCardList>},
      {CMD_TYPE_CARD, SM_CARD_UPDATE, Told<ReceiveCardUpdate>},
      {CMD_TYPE_CARD, SM_DOUBLE_CARD_REWARD_INFO, Told<ReceiveBothCardAward>},
      {CMD_TYPE_CARD, SM_CARD_ERROR, Told<ReceiveCardError>},
  };
  return kMessages;
}
