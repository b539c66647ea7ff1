#include "lobby/main/MainEntrances.h"
#include "social/guild/LegionDataMod.h"

class LegionCreateUILogic;
class LegionMainUILogic;

void GuildEntrance(MainEntrances& main) {
  const auto open = [] {
    if (LegionDataMod::Ins().Exist())
      UISubsystem::PushUIPlugin<LegionMainUILogic>();
    else
      UISubsystem::PushUIPlugin<LegionCreateUILogic>();
  };
  main.Add({.name = "ArmyGroupButton", .place = MainPlace::Menu, .order = 80, .text = "ID_ArmyGroup",
            .function = FunctionType::ArmyGroup, .open = OpensBy<LegionMainUILogic>(open),
            .red = [] { return LegionDataMod::Ins().IsShowLegionRedPoint(); }});
}
