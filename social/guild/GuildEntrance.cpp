/*
 * Puts the guild on the main screen: a menu button for the guild, an event button for the guild
 * war, and a greeting for players who were accepted into a guild. GuildEntrance hands
 * MainEntrances only functions, which read LegionDataMod and LegionWarManger when they are called,
 * so the entries follow the player's state without being registered again.
 */
#include "lobby/main/MainEntrances.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

// Declarations are enough, since these screens are only named as template arguments here.
class LegionCreateUILogic;
class LegionMainUILogic;
class LegionWarUILogic;

namespace {

// Players without a guild can't take part, and learn of the war from its page in the carousel.
void ShowWarTag(const Ref<engine::Node>& button) {
  // Three conditions must hold for the tag: the player has a guild, the war is unlocked for him,
  // and it is open now. It is set either way, so it also disappears when one of them ends.
  const bool fights = LegionDataMod::Ins().Exist() &&
                      FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::LegionWar));
  UISetters::UpdateActive(UIBinding::GetUIGameObject(button, "WarTag"),
                          fights && LegionWarManger::Ins().IsOpenActivity());
}

void OpenWar() {
  // Without a guild the tap still leads somewhere: the toast gives the reason, and the screen
  // below it offers guilds.
  if (LegionDataMod::Ins().Exist()) return UISubsystem::PushUIPlugin<LegionWarUILogic>();
  UIHelper::ShowToast({L("ID_ArmyBattle_NeedsGuild")});
  UISubsystem::PushUIPlugin<LegionCreateUILogic>();
}

}  // namespace

void GuildEntrance(MainEntrances& main) {
  const auto open = [] {
    // Decided at the tap, not at registration, since the player may join or leave a guild in
    // between.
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
            .red =
                [] {
                  const LegionDataMod& guild = LegionDataMod::Ins();
                  // War tasks count only for members of a guild. The first part checks for a guild
                  // itself.
                  return guild.IsShowLegionRedPoint() || (guild.Exist() && LegionWarManger::Ins().Tasks.Waits());
                },
            .tick = ShowWarTag});
  main.Add({.name = "GuildWarButton",
            .place = MainPlace::Events,
            .order = 21,
            .text = "ID_ArmyBattle_tip6",
            .function = FunctionType::LegionWar,
            .open = OpensBy<LegionWarUILogic>(OpenWar),
            .shown = [] { return LegionWarManger::Ins().IsOpenActivity(); },
            .ask =
                [] {
                  // Only members send this request; for others the tap goes without it.
                  if (LegionDataMod::Ins().Exist()) DepotStageEvent::RequestLegionArmyHours();
                },
            .page = 28,
            .ends = [] { return std::int64_t(LegionWarManger::Ins().mArmyBattleTimerInfo->endTime); }});
  // Players whom a guild has accepted in the meantime see it as soon as they are on the main screen.
  main.Greet({.order = 50,
              .due = [] { return LegionDataMod::Ins().invites; },
              .open = Opens<LegionMainUILogic>(),
              .later = true});
}
