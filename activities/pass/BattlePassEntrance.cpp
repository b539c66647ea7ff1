/*
 * Adds the menu button that opens the battle pass, with one red count for both passes.
 */
#include "lobby/main/MainEntrances.h"
#include "resources/looks/Players.h"
#include "state/activities/career/CareerManager.h"
#include "state/activities/pass/BattlePassManager.h"

class BattlePassMainUILogic;

void BattlePassEntrance(MainEntrances& main) {
  main.Add({.name = "BattlePassButton",
            .place = MainPlace::Menu,
            .order = 120,
            .text = "ID_BattlePass_Main_Tittle",
            .function = FunctionType::BattlePass,
            .open = Opens<BattlePassMainUILogic>(int(PassKind::Battle)),
            .red =
                [] {
                  const auto waits = [](PassKind kind, FunctionType function) {
                    const BattlePassManager& pass = BattlePassManager::Of(kind);
                    if (!UICommonUtil::GetFuntionOpenData(int(function)) || !pass.CheckRedBattlePass()) return 0;
                    // The 1 keeps the mark alive when CheckRedBattlePass holds but nothing can be
                    // claimed. With 2 rewards and 3 waiting tasks a pass gives 6, with neither it
                    // gives 1, and a pass whose function is closed gives 0.
                    return int(pass.GetCanRewardListID().size()) + pass.Tasks.tasks.CountWaiting() + 1;
                  };
                  return waits(PassKind::Battle, FunctionType::BattlePass) +
                         waits(PassKind::Career, FunctionType::CareerWarMakes);
                },
            .reminds = true,
            .ask = [] { CareerManager::Ins().RequestData(); }});
}
