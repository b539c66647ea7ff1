/*
 * Connects the result frames of missions and of the tower to their reports in
 * BattleReportDataManager. LoadResource builds the panels, the getters read the report for the
 * base class, and Forget clears it. ReloadDatas and Won dereference the report, so they need
 * HasReport to hold and must not run between Forget and the next report.
 */
#include "battle/results/pve/PveResults.h"

#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/OwnStatistics.h"
#include "battle/results/pve/MissionAwards.h"
#include "battle/results/pvp/PlayersTable.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <array>

void BattleResultPveMainUILogic::LoadResource() {
  ResultFrame::LoadResource();
  // The order of the tabs must match the array in PanelOf: index 1 is WarStatisticsBtn and gives
  // mPlayers.
  for (const char* tab : {"AwardStatisticsBtn", "WarStatisticsBtn", "OneselfStatisticsBtn"}) AddTab(tab);
  mAwards = AddSubUI<BattlePveScortAwardUILogic>("PVEEscortModeAward");
  mPlayers = AddPlayers<BattleNormalModeAwardLogic>("PVEEscortModeBattle");
  mOwnStatistics = AddPanel<BattleOneSelfSatitstiscLogic>("OneSelfSatitstics");
}

void BattleResultPveMainUILogic::ReloadDatas() {
  const auto& report = *BattleReportDataManager::Ins().PVEReportData;
  const StdPveMode* mode = GetMetaData<StdPveMode>(report.matchMode);
  UpdateLabel("UI_PveModeLabel", mode ? L(mode->name) : "");
  // Only 1 to 3 are passed on to DifficultySign; with 0 or 4 the sprite name is empty.
  const bool known = report.difficultLevel >= 1 && report.difficultLevel <= 3;
  UpdateSprite("UI_DifficultIcon", known ? PVEDataManager::DifficultySign(int(report.difficultLevel)) : "");
}

// tab must be below 3, the size of the array.
Ref<UIBase> BattleResultPveMainUILogic::PanelOf(std::size_t tab) const {
  return std::array{mAwards, mPlayers, mOwnStatistics}[tab];
}
ReportPanel::Shown BattleResultPveMainUILogic::Report() const { return BattleReportDataManager::Ins().ShownPve(); }
bool BattleResultPveMainUILogic::HasReport() const { return BattleReportDataManager::Ins().PVEReportData.has_value(); }
void BattleResultPveMainUILogic::Forget() { BattleReportDataManager::Ins().PVEReportData.reset(); }

// Adds no tabs, as there is a single panel.
void BattleResultClimbTowerUILogic::LoadResource() {
  ResultFrame::LoadResource();
  mAwards = AddSubUI<ClimbTowerAwards>("Award");
}
bool BattleResultClimbTowerUILogic::HasReport() const {
  return BattleReportDataManager::Ins().PVEClimbTowerReportData.has_value();
}
bool BattleResultClimbTowerUILogic::Won() const {
  return BattleReportDataManager::Ins().PVEClimbTowerReportData->success;
}
void BattleResultClimbTowerUILogic::Forget() { BattleReportDataManager::Ins().PVEClimbTowerReportData.reset(); }
