#include "economy/recharge/SingleFirstRechargeUILogic.h"
#include "economy/store/StorePage.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"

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
          .began = [] { return EventBegan(EventId::RechargeEvent); },
          .param =
              [] {
                return Param(FirstRechargeParam{0, E_Activity});
              }};
}
