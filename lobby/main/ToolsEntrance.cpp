#include "battle/stage/RunMapStageEvent.h"
#include "core/state/GlobalDatas.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"
#include "ui/ScreenTable.h"

class DepotHelpUILogic;
class TitleNameUILogic;
class UserInfoUILogic;

namespace {

constexpr std::uint32_t kNewcomer = 5;  // up to this rank he can drive alone from here, later from the help

}  // namespace

void ToolsEntrance(MainEntrances& main) {
  main.Add({.name = "DriveButton", .order = 1000, .text = "ID_DriveAlone",
            .open = {.run = [] { RunMapStageEvent::Enter(""); }},
            .shown = [] { return GlobalDatas::Datas().Militaryrank() <= kNewcomer; }});
  main.Add({.name = "HallButton", .place = MainPlace::Events, .order = 1010, .text = "ID_Themes", .open = Opens<TitleNameUILogic>(),
            .shown = [] { return !ScreenTable::Ins().Find(kScreenType<UserInfoUILogic>); }});  // which will have it, too
  main.Add({.name = "HelpButton", .place = MainPlace::Options, .order = 70, .text = "ID_Help",
            .open = Opens<DepotHelpUILogic>(), .sound = 73});
  main.Add({.name = "QuitButton", .place = MainPlace::Options, .order = 90, .text = "ID_Quit",
            .open = {.run = [] { SDKChannelManager::Quit(); }}});
}
