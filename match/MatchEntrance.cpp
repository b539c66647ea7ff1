#include "lobby/main/MainEntrances.h"
#include "lobby/main/Search.h"
#include "match/GamePlayType.h"
#include "ui/ScreenTable.h"

class BattleModeSelectUILogic;
class FreedomModeRoomListUILogic;
class MatchTimeUILogic;

namespace {

void FindBattle() {
  if (ScreenTable::Ins().Find(kScreenType<MatchTimeUILogic>))
    UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Single_Game);
  else
    SearchOpponents();
}

}  // namespace

void MatchEntrance(MainEntrances& main) {
  main.Add({.name = "SingleGameButton", .place = MainPlace::Modes, .order = 10, .text = "ID_SingleGame",
            .open = {.run = FindBattle}});
  main.Add({.name = "PveGameButton", .place = MainPlace::Modes, .order = 30, .text = "ID_TitleBattle",
            .function = FunctionType::BattleSelectEnter, .open = Opens<BattleModeSelectUILogic>()});
  main.Add({.name = "RoomGameButton", .place = MainPlace::Modes, .order = 40, .text = "ID_FreedomModeTitle",
            .function = FunctionType::FreedomMode, .open = Opens<FreedomModeRoomListUILogic>()});
  main.Return({.order = 40, .text = "ID_Searching", .due = [] { return Search::Ins().on; }, .open = SearchOpponents});
}
