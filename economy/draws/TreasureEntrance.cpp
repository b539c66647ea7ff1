#include "activities/ActivityDatas.h"
#include "economy/draws/medals/MedalLotteryManager.h"
#include "lobby/main/MainEntrances.h"

class MedalLotteryUILogic;
class TreasureUILogic;

void TreasureEntrance(MainEntrances& main) {
  main.Add({.name = "TreasureButton",
            .place = MainPlace::Events,
            .order = 180,
            .text = "ID_OP_Treasure",
            .function = FunctionType::Treasure,
            .open = Opens<TreasureUILogic>(),
            .shown = ActivityDatas::Runs<2101>,
            .page = 16,
            .ends = ActivityDatas::Ends<2101>});
  main.Add({.name = "MedalLotteryBtn",
            .place = MainPlace::Events,
            .order = 190,
            .text = "ID_DayGiftMedal_Title",
            .function = FunctionType::MedalLottery,
            .open = Opens<MedalLotteryUILogic>(),
            .shown = [] { return !MedalLotteryManager::Ins().GetMedalLotteryList().empty(); },
            .red = [] { return 1; },  // every day
            .reminds = true});
}
