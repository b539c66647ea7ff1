#include "battle/results/pvp/BattleResultMainUILogic.h"

#include "battle/results/BattleReportDataManager.h"
#include "battle/results/OwnStatistics.h"
#include "battle/results/pvp/Awards.h"
#include "battle/results/pvp/PlayersTable.h"

#include <array>

void BattleResultMainUILogic::LoadResource() {
  ResultFrame::LoadResource();
  for (const char* tab : {"AwardStatisticsBtn", "WarStatisticsBtn", "OneselfStatisticsBtn"}) AddTab(tab);
  mAwards = AddSubUI<BattleNormalModeBattleLogic>("NormalModeAward");
  mPlayers = AddSubUI<BattleNormalModeAwardLogic>("NormalModeBattle");
  mOwnStatistics = AddSubUI<BattleOneSelfSatitstiscLogic>("OneSelfSatitstics");
}

Ref<UIBase> BattleResultMainUILogic::PanelOf(std::size_t tab) const {
  return std::array{mAwards, mPlayers, mOwnStatistics}[tab];
}

bool BattleResultMainUILogic::HasReport() const { return BattleReportDataManager::Ins().ArenaReportData.has_value(); }
bool BattleResultMainUILogic::Won() const { return BattleReportDataManager::Ins().VictoryorLoser(); }
void BattleResultMainUILogic::Forget() { BattleReportDataManager::Ins().ArenaReportData.reset(); }
