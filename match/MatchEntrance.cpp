/*
 * Fills the main screen with the ways into battle. Add registers the buttons among the modes,
 * while Return registers offers that carry a condition, due, for when they apply: going back to a
 * room or team, the guide's battle, or another battle in a mode already chosen. Where a handler
 * picks the mode itself, it writes SingleModeSelect in the shared MatchDatas before it opens the
 * queue's screen.
 */
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/MainEntrances.h"
#include "match/queue/MatchModeProfile.h"
#include "match/team/MatchTeamUILogic.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/GamePlayType.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "widgets/teams/TeamRooms.h"

// These screens serve only as template arguments here, so their declarations are enough.
class BattleModeSelectUILogic;
class FreedomModeRoomListUILogic;
class MatchTimeUILogic;

namespace {

// Shared by ChooseBattle and the red dot of its button, so that both speak of the same function.
constexpr FunctionType kRanked = FunctionType::HighLadderBattle;

// Opens the choice of modes, which includes ranked battles.
void ChooseBattle() {
  FunctionUnlockManager::OpenFunction(kRanked);
  UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Single_Game);
}

// During the guide the player gets a normal battle, without a choice of modes.
void StartGuidedBattle() {
  MatchDatas::Ins().SingleModeSelect = std::uint32_t(EMatchMode::EMatchModeNormal);
  UISubsystem::PushUIPlugin(
      kScreenType<MatchTimeUILogic>,
      [](const Ref<UIBase>& ui) {
        // The request waits until the screen is there. If it couldn't be opened, ui is null and no
        // battle is asked for.
        if (ui) DepotStageEvent::SendToServerStartRoomMatch();
      },
      GamePlayType::Guide_Game);
}

// Once the player has chosen a mode, one click on BATTLE starts the next battle in it.
void AddAgain(MainEntrances& main, int order, EMatchMode mode, std::string_view text) {
  // The lambdas hold a copy of mode, because they run long after this function has returned.
  main.Return({.order = order,
               .modes = true,
               .text = text,
               .due = [mode] { return MatchModeProfile::CanRepeat(mode); },
               .open =
                   [mode] {
                     // Set at each click, since another way into battle may have changed the mode
                     // in the meantime.
                     MatchDatas::Ins().SingleModeSelect = std::uint32_t(mode);
                     UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Again_Game);
                   }});
}

}  // namespace

void MatchEntrance(MainEntrances& main) {
  main.Add({.name = "SingleGameButton",
            .place = MainPlace::Modes,
            .order = 10,
            .text = "ID_SingleGame",
            .open = OpensBy<MatchTimeUILogic>(ChooseBattle),
            .sound = "点击单人模式",
            .red = [] { return FunctionUnlockManager::QueryRedPointState(kRanked); }});
  // A team exists only once the server has made it, so this button sends a request where others
  // just open a screen.
  main.Add({.name = "MoreGameButton",
            .place = MainPlace::Modes,
            .order = 20,
            .text = "ID_MoreGame",
            .function = FunctionType::Team,
            .open = OpensBy<MatchTeamUILogic>(DepotStageEvent::SendToServerCtreatTeam),
            .sound = "点击组队模式"});
  main.Add({.name = "PveGameButton",
            .place = MainPlace::Modes,
            .order = 30,
            .text = "ID_TitleBattle",
            .function = FunctionType::BattleSelectEnter,
            .locks = {FunctionType::PVEScort, FunctionType::PVEDefendAthera, FunctionType::EndlessPattern},
            .open = Opens<BattleModeSelectUILogic>(),
            .red = [] { return PVEDataManager::Ins().IsPveTimesCount(); },
            .reminds = true});
  main.Add({.name = "RoomGameButton",
            .place = MainPlace::Modes,
            .order = 40,
            .text = "ID_FreedomModeTitle",
            .function = FunctionType::FreedomMode,
            .open = Opens<FreedomModeRoomListUILogic>()});
  // Custom rooms and teams share ReturnToTeam and differ in their text and condition.
  main.Return({.order = 5,
               .text = "ID_ReturnFreedomRoom",
               .due = [] { return bool(FreedomModeDataManager::Ins().team); },
               .open = ReturnToTeam});
  main.Return(
      {.order = 10, .text = "ID_BackTeam", .due = [] { return OwnTeamRoom() != nullptr; }, .open = ReturnToTeam});
  // The function itself is passed, not its result: the guide's progress is read when due is asked,
  // not at registration.
  main.Return(
      {.order = 90, .text = "ID_EnterGame", .due = FunctionGuideSubsystem::LeadsIntoBattle, .open = StartGuidedBattle});
  // Each mode needs an order of its own, as several of them may be repeatable at the same time.
  AddAgain(main, 91, EMatchMode::EMatchModeNormal, "ID_EnterGame");
  AddAgain(main, 92, EMatchMode::EMatchModeLadder, "ID_TeamMode_201");
  AddAgain(main, 93, EMatchMode::EMatchModePVPDefend, "ID_TeamMode_1001");
}
