#include "battle/results/pve/PveResults.h"

#include "battle/results/BattleReportDataManager.h"
#include "battle/results/OwnStatistics.h"
#include "battle/results/pve/MissionAwards.h"
#include "battle/results/pvp/PlayersTable.h"

#include <array>

void BattleResultPveMainUILogic::LoadResource() {
  ResultFrame::LoadResource();
  for (const char* tab : {"AwardStatisticsBtn", "WarStatisticsBtn", "OneselfStatisticsBtn"}) AddTab(tab);
  mAwards = AddSubUI<BattlePveScortAwardUILogic>("PVEEscortModeAward");
  mPlayers = AddPlayers<BattleNormalModeAwardLogic>("PVEEscortModeBattle");
  mOwnStatistics = AddPanel<BattleOneSelfSatitstiscLogic>("OneSelfSatitstics");
}

Ref<UIBase> BattleResultPveMainUILogic::PanelOf(std::size_t tab) const {
  return std::array{mAwards, mPlayers, mOwnStatistics}[tab];
}
ReportPanel::Shown BattleResultPveMainUILogic::Report() const { return BattleReportDataManager::Ins().ShownPve(); }
bool BattleResultPveMainUILogic::HasReport() const { return BattleReportDataManager::Ins().PVEReportData.has_value(); }
bool BattleResultPveMainUILogic::Won() const { return BattleReportDataManager::Ins().PVEReportData->success; }
void BattleResultPveMainUILogic::Forget() { BattleReportDataManager::Ins().PVEReportData.reset(); }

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
