/*
 * Decides whether a player returns to the start screen of a special mode after a battle, and opens
 * that screen. The decision joins the mode of the last match, its opening times and the stored
 * reports with a flag for results that were already closed in the battle. ResultClosedInBattle
 * sets the flag, ReturnsToModePage reads it, and ReturnToModePage uses it up.
 */
#include "battle/results/ModePage.h"

#include "battle/arena/BattleReportDataManager.h"
#include "core/state/ArenaMatch.h"
#include "core/state/LoginDatas.h"
#include "state/lobby/GuideDatas.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "widgets/teams/TeamRooms.h"

// Declarations are enough here, since the classes serve just as arguments of kScreenType.
class LegionWarUILogic;
class MeleeFightUILogic;
class PVEInterminableMainUILogic;
class PVEUILogic;
class PveModeBattleRaceUILogic;
class TowerOfChallengeUILogic;

const ScreenType& ModePageOf(std::uint32_t mode) {
  switch (EMatchMode(mode)) {
    case EMatchMode::EMatchModeRace: return kScreenType<PveModeBattleRaceUILogic>;
    case EMatchMode::EMatchModeNormalScuffle: return kScreenType<MeleeFightUILogic>;
    case EMatchMode::EMatchModeClimbingTower: return kScreenType<TowerOfChallengeUILogic>;
    case EMatchMode::EMatchModeInfinite: return kScreenType<PVEInterminableMainUILogic>;
    case EMatchMode::EMatchModeLegionWar: return kScreenType<LegionWarUILogic>;
    default: return kScreenType<PVEUILogic>;
  }
}
void OpenModePage(std::uint32_t mode) { UISubsystem::PushUIPlugin(ModePageOf(mode), {}, mode); }

namespace {
struct ClosedInBattle : LoginDatas<ClosedInBattle> {
  bool now = false;
};
}  // namespace

// After watching a friend's battle, an earlier result may be unread, whose mode is another one.
static bool HasResultOf(std::uint32_t mode) {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  switch (EMatchMode(mode)) {
    case EMatchMode::EMatchModeRace: return reports.PVERaceReportData.has_value();
    case EMatchMode::EMatchModeClimbingTower: return reports.PVEClimbTowerReportData.has_value();
    case EMatchMode::EMatchModeInfinite: return reports.EndlessReportData.has_value();
    // These modes share two kinds of report, so the mode stored in the report has to match as
    // well.
    default:
      return (reports.PVEReportData && reports.PVEReportData->matchMode == mode) ||
             (reports.ArenaReportData && reports.ArenaReportData->matchMode == mode);
  }
}

void ResultClosedInBattle() { ClosedInBattle::Ins().now = true; }

bool ReturnsToModePage() {
  const auto mode = std::uint32_t(ArenaMatch::Ins().MatchMode);
  const auto* row = GetMetaData<StdPveMode>(mode);
  // The guild war asks its own manager whether it is open. Other modes need a row in the table
  // that allows the return, and must be open today; a mode without a row has no screen.
  const bool hasScreen = mode == LegionWarManger::kMode
                             ? LegionWarManger::Ins().IsOpenActivity()
                             : row && row->IsInBattle == 1 && PVEDataManager::Ins().IsTodayOpen(mode);
  return hasScreen && !OwnTeamRoom() && GuideDatas::IsFinished() && (HasResultOf(mode) || ClosedInBattle::Ins().now);
}

void ReturnToModePage() {
  if (ReturnsToModePage()) OpenModePage(std::uint32_t(ArenaMatch::Ins().MatchMode));
  // Cleared even if no screen was opened, or the flag would count for a later battle. It has to
  // come after the check above, which reads it.
  ClosedInBattle::Ins().now = false;
}
