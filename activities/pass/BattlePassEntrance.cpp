#include "lobby/main/MainEntrances.h"

class BattlePassMainUILogic;

void BattlePassEntrance(MainEntrances& main) {
  main.Add({.name = "BattlePassButton",
            .place = MainPlace::Menu,
            .order = 120,
            .text = "ID_BattlePass_Main_Tittle",
            .function = FunctionType::BattlePass,
            .open = Opens<BattlePassMainUILogic>(0)});
}
