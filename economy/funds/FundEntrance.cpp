/*
 * Registers the funds with the main screen: a button among the events, and an offer that opens by
 * itself. Both lead to GrowFundLogic, and their conditions read the managers anew at each call.
 */
#include "lobby/main/ActivityPageUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

class GrowFundLogic;
class WelfareUILogic;

void FundEntrance(MainEntrances& main) {
  constexpr int kPage = 5;
  main.Add({.name = "FundButton",
            .place = MainPlace::Events,
            .order = 145,
            .text = "ID_Fund",
            .function = FunctionType::Fund,
            .open = Opens<GrowFundLogic>(),
            .shown =
                [] {  // the welfare screen has a button for the funds, too
                  // Without the page the button still shows as long as the welfare screen isn't
                  // written; an empty list of funds hides it in either case.
                  return (ActivityPageUILogic::Has(kPage) || !MainEntrances::IsWritten(Opens<WelfareUILogic>())) &&
                         !GrowFundDataManager::Ins().GetStdGrowthFunds().empty();
                },
            .red = [] { return GrowFundDataManager::Ins().ClaimsCount(); },
            .reminds = true,
            .page = kPage});
  // GrowFundLogic compares its parameter with this value to decide about the checkbox.
  constexpr int kPopUp = 1;
  main.Greet({.order = 64,
              .due =
                  [] {
                    // One bought fund is enough to stop the offer for all.
                    const GrowFundDataManager& funds = GrowFundDataManager::Ins();
                    return ChargeDatas::Ins().MayOffer(FunctionType::Fund) && !funds.IsAnyFundBuy() &&
                           !funds.GetStdGrowthFunds().empty() &&
                           FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Fund));
                  },
              .open = Opens<GrowFundLogic>(kPopUp),
              .offer = true});
}
