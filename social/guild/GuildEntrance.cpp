#include "lobby/main/MainEntrances.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "ui/binding.h"

class LegionCreateUILogic;
class LegionMainUILogic;

namespace {

void ShowWarTag(const Ref<engine::Node>& button) {
  const bool fights = FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::LegionWar));
  UISetters::UpdateActive(UIBinding::GetUIGameObject(button, "WarTag"),
                          fights && LegionWarManger::Ins().IsOpenActivity());
}

}  // namespace

void GuildEntrance(MainEntrances& main) {
  const auto open = [] {
    if (LegionDataMod::Ins().Exist())
      UISubsystem::PushUIPlugin<LegionMainUILogic>();
    else
      UISubsystem::PushUIPlugin<LegionCreateUILogic>();
  };
  main.Add({.name = "ArmyGroupButton",
            .place = MainPlace::Menu,
            .order = 80,
            .text = "ID_ArmyGroup",
            .function = FunctionType::ArmyGroup,
            .open = OpensBy<LegionMainUILogic>(open),
            .red = [] { return LegionDataMod::Ins().IsShowLegionRedPoint() || LegionWarManger::Ins().Tasks.Waits(); },
            .marksNew = true,
            .tick = ShowWarTag});
}
