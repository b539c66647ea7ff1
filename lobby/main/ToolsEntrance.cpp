#include "battle/stage/RunMapStageEvent.h"
#include "core/state/GlobalDatas.h"
#include "lobby/login/LauncherManager.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"

class DepotHelpUILogic;
class LoginNoticeUILogic;

namespace {

constexpr std::uint32_t kNewcomer = 5;  // up to this rank he can drive alone from here, later from the help

}  // namespace

void ToolsEntrance(MainEntrances& main) {
  main.Add({.name = "DriveButton", .order = 1000, .text = "ID_DriveAlone",
            .open = {.run = [] { RunMapStageEvent::Enter(""); }},
            .shown = [] { return GlobalDatas::Datas().Militaryrank() <= kNewcomer; }});
  main.Add({.name = "ActiveNoticeButton", .place = MainPlace::Options, .order = 60, .text = "ID_Notice",
            .function = FunctionType::Notice, .open = Opens<LoginNoticeUILogic>(),
            .shown = [] { return !LauncherManager::Notice().empty(); }, .page = 25});
  main.Add({.name = "HelpButton", .place = MainPlace::Options, .order = 70, .text = "ID_Help",
            .open = Opens<DepotHelpUILogic>(), .sound = 73});
  main.Add({.name = "QuitButton", .place = MainPlace::Options, .order = 90, .text = "ID_Quit",
            .open = {.run = [] { SDKChannelManager::Quit(); }}});
}
