/*
 * Stores the machine's times and the player's round from the server, and derives from them what is
 * open and whether the player has something to do. The machine closes at ActivityEndTime, the shop
 * after ActivityPreEndTime. Comparisons use the server's time.
 */
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"

#include "rules/economy/CapsuleRules.h"
#include "state/garage/items/ItemManager.h"

bool CapsuleToyUIManager::IsShown() const {
  return GlobalDatas::Datas().CurServerTime() >= std::int64_t(ActivityBeginTime) && IsTimeToOpen();
}
// With a machine end of 1000 and a shop end of 2000, this gives 1000 at 999 and 2000 from 1000 on.
std::int64_t CapsuleToyUIManager::Ends() const {
  return std::int64_t(IsTimeToClose() ? ActivityPreEndTime : ActivityEndTime);
}
bool CapsuleToyUIManager::IsTimeToOpen() const {
  return GlobalDatas::Datas().CurServerTime() <= std::int64_t(ActivityPreEndTime);
}
bool CapsuleToyUIManager::IsTimeToClose() const {
  return GlobalDatas::Datas().CurServerTime() >= std::int64_t(ActivityEndTime);
}

// Later capsules take more than one ticket. In the last days there is only the reward of an open round: afterwards the
// mail brings it, without a choice.
bool CapsuleToyUIManager::Waits() const {
  if (IsTimeToClose()) return IsTimeToOpen() && StarNum > 0;
  if (MustClaim()) return true;
  // The price depends on the level reached. Without a price there is nothing to draw, whatever
  // tickets the player has.
  const auto* price = CapsuleRules::PriceAt(ActivityGroupId, StarNum);
  return price && ItemManager::CanPay(Items{{CapsuleRules::TicketItem(), price->CurrencyNum}});
}

void CapsuleToyUIManager::RefrshCapsuleToyBasicInfo(const PROTO_GASHAPON::TSM_ACTIVITY_INFO& message) {
  ActivityBeginTime = message.BeginTime;
  ActivityEndTime = message.EndTIme;
  ActivityPreEndTime = message.RewardTime;
  ActivityGroupId = int(message.ActivityID);
}

void CapsuleToyUIManager::RefrshCapsuleToyData(const PROTO_GASHAPON::TSM_GASHAPON_INFO& round) {
  IsGetReward = round.IsGetReward;
  // A taken reward ends the round, whatever level the message still has. With 0, Waits looks up
  // the price for a new round and Window returns 0.
  StarNum = IsGetReward ? 0 : int(round.StarLevel);
  LastColor = round.LastGashaponInfo->color;
  CurFigure = round.CurGashaponInfo->star;
  CurColor = round.CurGashaponInfo->color;
  IsGameOver = round.IsEnd;
  IsFirstRound = round.IsFirstRound;
  SafeLeft = IsFirstRound ? 0 : round.BonusLeftCount;
}
