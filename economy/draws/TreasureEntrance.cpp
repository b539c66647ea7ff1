/*
 * Adds the main screen's buttons for the treasure and the medal lottery. Both read their managers
 * through functions, so that the answers are current when the main screen asks.
 */
#include "lobby/main/MainEntrances.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "state/economy/draws/treasure/TreasureDataNewManager.h"

class MedalLotteryUILogic;
class TreasureUILogic;

void TreasureEntrance(MainEntrances& main) {
  // Visibility, red point and end time all come from static functions of one manager.
  main.Add({.name = "TreasureButton",
            .place = MainPlace::Events,
            .order = 180,
            .text = "ID_OP_Treasure",
            .function = FunctionType::Treasure,
            .open = Opens<TreasureUILogic>(),
            .shown = TreasureDataNewManager::IsShowTreasure,
            .red = [] { return int(TreasureDataNewManager::IsShowRed()); },
            .page = 16,
            .ends = TreasureDataNewManager::ShowEndTime});
  // Hidden while the list of lotteries is empty. The red value is 1 at most, however many boxes
  // are closed.
  main.Add(
      {.name = "MedalLotteryBtn",
       .place = MainPlace::Events,
       .order = 190,
       .text = "ID_DayGiftMedal_Title",
       .function = FunctionType::MedalLottery,
       .open = Opens<MedalLotteryUILogic>(),
       .shown = [] { return !MedalLotteryManager::Ins().GetMedalLotteryList().empty(); },
       .red = [] { return int(MedalLotteryManager::Ins().ClosedBoxes() > 0); },  // always some, so it only `reminds`
       .reminds = true});
}
