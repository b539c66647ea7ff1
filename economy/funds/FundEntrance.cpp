#include "economy/funds/GrowFundDataManager.h"
#include "lobby/main/MainEntrances.h"

class GrowFundLogic;
class WelfareUILogic;

void FundEntrance(MainEntrances& main) {
  main.Add({.name = "FundButton",
            .place = MainPlace::Events,
            .order = 145,
            .text = "ID_Fund",
            .function = FunctionType::Fund,
            .open = Opens<GrowFundLogic>(),
            .shown =
                [] {  // the welfare screen leads there, too
                  return !MainEntrances::IsWritten(Opens<WelfareUILogic>()) &&
                         !GrowFundDataManager::Ins().GetStdGrowthFunds().empty();
                },
            .red = [] { return GrowFundDataManager::Ins().ClaimsCount(); },
            .reminds = true});
}
