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

void ReceiveCardList(const TSM_CARD_LIST& message) {
  CardDatas::Ins().cardList = message.List;
  GetFirstAward();
  CardDatas::Ins().changed();
}

void ReceiveCardUpdate(const TSM_CARD_UPDATE& message) {
  auto& cards = CardDatas::Ins().cardList;
  const auto card = std::ranges::find(cards, message.card->cardname, &TCARD::cardname);
  if (card == cards.end()) return;
  // The server may leave out what a purchase or a reward doesn't change.
  card->isbuy = message.card->isbuy;
  card->cardduetime = message.card->cardduetime;
  card->duetimeadded = message.card->duetimeadded;
  card->isAwardToday = message.card->isAwardToday;
  card->choosedboxid = message.card->choosedboxid;
  card->isfirstReward = message.card->isfirstReward;
  // The card brings something else to whoever has its vehicle already, but not to whoever got it with the card.
  if (!message.card->describe.empty()) card->describe = message.card->describe;
  if (!message.card->itemimmediately.empty()) {
    card->itemimmediately = message.card->itemimmediately;
    card->had = message.card->had;
  }
  CardDatas::Ins().changed();
  if (card->cardname == Cards::kFirstPayment) GetFirstAward();
}

void ReceiveBothCardAward(const TSM_DOUBLE_CARD_REWARD_INFO& message) {
  CardDatas& cards = CardDatas::Ins();
  cards.bothCardStatus = message.get_status;
  // After a claim, for example, the server may leave them out.
  if (!message.reward_items.empty()) cards.bothCardAward = CardDatas::ItemsOf(message.reward_items);
  cards.changed();
}

void ReceiveCardError(const TSM_CARD_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> CardMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_CARD;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_CARD, SM_CARD_LIST, HandledBy<ReceiveCardList>},
      {CMD_TYPE_CARD, SM_CARD_UPDATE, HandledBy<ReceiveCardUpdate>},
      {CMD_TYPE_CARD, SM_DOUBLE_CARD_REWARD_INFO, HandledBy<ReceiveBothCardAward>},
      {CMD_TYPE_CARD, SM_CARD_ERROR, HandledBy<ReceiveCardError>},
  };
  return kMessages;
}
