#include "battle/stage/RunMapStageEvent.h"
#include "core/state/GlobalDatas.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"

class DepotHelpUILogic;

namespace {

constexpr std::uint32_t kNewcomer = 5;  // up to this rank the button to drive alone is here, later in the help

}  // namespace

void ToolsEntrance(MainEntrances& main) {
  main.Add({.name = "DriveButton",
            .order = 1000,
            .text = "ID_DriveAlone",
            .open = {.run = [] { RunMapStageEvent::Enter(""); }},
            .shown = [] { return GlobalDatas::Datas().Militaryrank() <= kNewcomer; }});
  main.Add({.name = "HelpButton",
            .place = MainPlace::Options,
            .order = 70,
            .text = "ID_Help",
            .open = Opens<DepotHelpUILogic>(),
            .sound = 17});
  main.Add(
      {.name = "QuitButton", .place = MainPlace::Options, .order = 90, .text = "ID_Quit", .open = {.run = [] {
                                                                                            SDKChannelManager::Quit();
                                                                                          }}});
}
