#include "lobby/main/MainEntrances.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/DailyRechargeGiftDataManager.h"
#include "widgets/offers/NotToday.h"

class DailyRechargeUILogic;

// The screen of the gift packs has a button for this one, which may also open by itself after a login: after any other
// offer, and until the player hides it for the day.
void DailyRechargeEntrance(MainEntrances& main) {
  constexpr int kPopUp = 1;
  main.Greet({.order = 65,
              .due =
                  [] {
                    const DailyRechargeGiftDataManager& gifts = DailyRechargeGiftDataManager::Ins();
                    return ChargeDatas::Ins().MayOpen(FunctionType::DailyGift) && gifts.IsHaveDailyBagInfo() &&
                           !gifts.IsBought() && !NotToday::IsSet("PrefsType_DailyRecharge");
                  },
              .open = Opens<DailyRechargeUILogic>(kPopUp)});
}
