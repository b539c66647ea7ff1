/*
 * Opens a result screen for each report that a battle has left in BattleReportDataManager. Every
 * kind of report has a slot and a screen of its own, and a Show function pushes its screen only
 * while that slot is filled, so calling it without a report does nothing. The console command
 * takes the same road: it fills the arena slot with a sample and calls the ordinary Show function.
 */
#include "battle/results/ShowResults.h"

#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/SampleReport.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "ui/UISubsystem.h"

#include <sstream>

// The screens only serve as template arguments here, so their names are enough.
class BattleRaceResultMainUILogic;
class BattleResultClimbTowerUILogic;
class BattleResultMainUILogic;
class BattleResultPveMainUILogic;
class PVEInterminableBattleResultMainUILogic;

void ShowBattleResultUI() {
  if (BattleReportDataManager::Ins().ArenaReportData) UISubsystem::PushUIPlugin<BattleResultMainUILogic>();
}

void ShowBattleResultPveUI() {
  if (BattleReportDataManager::Ins().PVEReportData) UISubsystem::PushUIPlugin<BattleResultPveMainUILogic>();
}

void ShowBattleResultRaceUI() {
  if (BattleReportDataManager::Ins().PVERaceReportData) UISubsystem::PushUIPlugin<BattleRaceResultMainUILogic>();
}

void ShowBattleResultClimbTowerUI() {
  if (BattleReportDataManager::Ins().PVEClimbTowerReportData)
    UISubsystem::PushUIPlugin<BattleResultClimbTowerUILogic>();
}

void ShowBattleResultPveIntermainaleUI() {
  if (BattleReportDataManager::Ins().EndlessReportData)
    UISubsystem::PushUIPlugin<PVEInterminableBattleResultMainUILogic>();
}

// The slots are tested one by one, not as alternatives: with two of them filled, two screens are
// pushed, in this order. A new kind of result has to be added here and in IsResultOpen.
void ShowUnreadResult() {
  ShowBattleResultUI();
  ShowBattleResultPveUI();
  ShowBattleResultRaceUI();
  ShowBattleResultClimbTowerUI();
  ShowBattleResultPveIntermainaleUI();
}

bool IsResultOpen() {
  return UISubsystem::IsTop<BattleResultMainUILogic>() || UISubsystem::IsTop<BattleResultPveMainUILogic>() ||
         UISubsystem::IsTop<BattleRaceResultMainUILogic>() || UISubsystem::IsTop<BattleResultClimbTowerUILogic>() ||
         UISubsystem::IsTop<PVEInterminableBattleResultMainUILogic>();
}

void RegisterResultCommand() {
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  if (!console) return;
  console->RegisterCommand("Result", "[won|lost] [PLAYERS] [EXPERIENCE]: shows the result of a made-up battle",
                           [](const std::string& arguments) {
                             SampleReport sample;
                             std::string outcome;
                             std::istringstream words(arguments);
                             // Reading stops where the words end, and the sample keeps its
                             // defaults for the rest: "lost 14" gives 14 players and still 640
                             // experience.
                             words >> outcome >> sample.players >> sample.experience;
                             // Whatever is not exactly "lost" counts as won, also no word at all.
                             sample.won = outcome != "lost";
                             BattleReportDataManager& reports = BattleReportDataManager::Ins();
                             reports.ArenaReportData = sample.Make();
                             // Needs the report from the line above, whose id it copies. Rank and
                             // experience are the player's present ones.
                             reports.mArenaBeforeBattle = reports.ArenaReportData->battleID;
                             reports.mArenaBeforeMiliRank = GlobalDatas::Datas().Militaryrank();
                             reports.mArenaBeforeExp = GlobalDatas::Datas().Exp;
                             ShowBattleResultUI();
                           });
}
