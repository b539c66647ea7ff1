/*
 * Answers, for each permanent offer, whether something can be claimed, tried or bought, and claims
 * it. An offer is named by the function that unlocks it; funds and the subscription have their own
 * data, and the rest are looked up as cards through CardRow. Nothing is stored here, so the
 * answers are as current as the data classes behind them. Waits and CanTry give nothing for a
 * locked function.
 */
#include "economy/giftbags/Welfare.h"

#include "economy/giftbags/CardPanel.h"
#include "net/session/NetSubsystem.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/giftbags/SubscriptionDatas.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

namespace {

// One function can open several cards. Those that CardDatas doesn't know are left out, so the list
// may be empty but holds no null.
std::vector<const CardDatas::Card*> CardsOf(FunctionType function) {
  std::vector<const CardDatas::Card*> cards;
  for (const CardRow& row : CardRow::All())
    if (row.function == function)
      if (const auto* card = CardDatas::Ins().GetCardByName(row.card)) cards.push_back(card);
  return cards;
}

}  // namespace

int Welfare::Waits(FunctionType function) {
  if (!FunctionUnlockManager::QueryFunctionUnlockState(int(function))) return 0;
  if (function == FunctionType::Fund) return GrowFundDataManager::Ins().ClaimsCount();
  if (function == FunctionType::Subscription) return SubscriptionDatas::Ins().CanClaim();
  const CardDatas& cards = CardDatas::Ins();
  // The bonus for having both cards counts as a gift of its own. With a gift waiting on each of
  // the two cards as well, the result is 3.
  const bool both = function == FunctionType::MonthCard && cards.bothCardStatus == PROTO_CARD::ECARDTYPE_CanGet;
  return int(both) + int(std::ranges::count_if(CardsOf(function), [&cards](const CardDatas::Card* card) {
           return cards.CanClaim(*card) || cards.CanChoose(*card);
         }));
}

int Welfare::AllWait() {
  int all = 0;
  // Locked rows need no test here, as both calls check the lock. A row with two gifts and a
  // vehicle to try adds 3.
  for (const StdWelfare& row : GetMetaDataMap<StdWelfare>())
    if (row.isShow == 1) all += Waits(FunctionType(row.functionopenID)) + int(CanTry(FunctionType(row.functionopenID)));
  return all;
}

bool Welfare::LendsVehicle() {
  const auto* card = CardDatas::Ins().GetCardByName(Cards::kVehicle);
  // Gift2 is recorded under the card's name once it has been received, which ends the offer.
  return card && !card->isbuy && !CardDatas::IsReplaced(*card) &&
         !TimedBagDatas::Ins().IsReceive(PROTO_FLASHSALEGIFT::emTaskRewardType_Gift2, Cards::kVehicle);
}
bool Welfare::CanTry(FunctionType function) {
  return TagOf(function) == Cards::kVehicle && FunctionUnlockManager::QueryFunctionUnlockState(int(function)) &&
         LendsVehicle();
}

bool Welfare::Owns(FunctionType function) {
  if (function == FunctionType::Fund) return GrowFundDataManager::Ins().IsAnyFundBuy();
  if (function == FunctionType::Subscription) return SubscriptionDatas::Ins().IsSubscription();
  return std::ranges::any_of(CardsOf(function), &CardDatas::Card::isbuy);
}

std::string_view Welfare::TagOf(FunctionType function) {
  if (function == FunctionType::Fund) return {};
  if (function == FunctionType::Subscription) return "dingyue";
  for (const CardRow& row : CardRow::All())
    if (row.function == function && CardDatas::Ins().GetCardByName(row.card)) return row.card;
  return {};
}

bool Welfare::Take(FunctionType function) {
  if (function == FunctionType::Subscription) {
    NetSubsystem::Send(PROTO_SUBSCRIBE::TCM_SUBSCRIBE_GETREWARD{.subuscribeId = SubscriptionDatas::kId});
    return true;
  }
  bool any = false;
  // One request goes out per claimable card. Cards that only wait for a choice, and the bonus for
  // both cards, are counted by Waits but not claimed here; if nothing else is left, the result is
  // false and the caller opens the offer's screen.
  for (const auto* card : CardsOf(function))
    if (CardDatas::Ins().CanClaim(*card)) {
      NetSubsystem::Send(PROTO_CARD::TCM_GET_CARD_REWARD{.cardname = card->cardname});
      any = true;
    }
  return any;
}
