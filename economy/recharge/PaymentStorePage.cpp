/*
 * Describes the store page that embeds SingleFirstRechargeUILogic. The conditions and times are
 * callbacks, so they follow the state of FirstRechargeDataManager whenever they are called.
 */
#include "economy/recharge/SingleFirstRechargeUILogic.h"
#include "economy/store/StorePage.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

#include <algorithm>

// The event that rewards a payment on several days.
StorePage PaymentStorePage() {
  using enum FirstRechargeType;
  return {.type = ENewStoreType::DianFeng,
          .name = "ID_DianFeng",
          .panel = ShopTab::Of<SingleFirstRechargeUILogic>(),
          .open =
              [] {
                // The event must be open and its function unlocked for this player.
                return FirstRechargeDataManager::Ins().IsOpen(E_Activity) &&
                       FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::ActivityRecharge));
              },
          .red = [] { return FirstRechargeDataManager::Ins().ClaimsCount(E_Activity) > 0; },
          .began =
              [] {
                // The latest start counts, so a new offer beside older ones raises the value:
                // starts of 100 and 250 give 250, and no offers give 0.
                std::int64_t newest = 0;
                for (const auto* offer : FirstRechargeDataManager::Ins().GetFirstRecharges(E_Activity))
                  newest = std::max(newest, std::int64_t(offer->showbegin));
                return newest;
              },
          .param = [] { return Param(FirstRechargeParam{0, E_Activity}); }};
}
