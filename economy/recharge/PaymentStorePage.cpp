#include "economy/recharge/SingleFirstRechargeUILogic.h"
#include "economy/store/StorePage.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

// The event that rewards a payment on several days.
StorePage PaymentStorePage() {
  using enum FirstRechargeType;
  return {.type = ENewStoreType::DianFeng,
          .name = "ID_DianFeng",
          .panel = ShopTab::Of<SingleFirstRechargeUILogic>(),
          .open =
              [] {
                return FirstRechargeDataManager::Ins().IsOpen(E_Activity) &&
                       FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::ActivityRecharge));
              },
          .red = [] { return FirstRechargeDataManager::Ins().ClaimsCount(E_Activity) > 0; },
          .isNew = true,
          .param =
              [] {
                return Param(FirstRechargeParam{0, E_Activity});
              }};
}
