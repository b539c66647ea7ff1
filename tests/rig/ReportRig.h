#pragma once

#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/SampleReport.h"
#include "tests/rig/PlayerRig.h"

// A PlayerRig whose player has returned from a simulated battle:
//
//   ReportRig ui({.players = 7, .won = false});
//   UISubsystem::PushUIPlugin<BattleResultMainUILogic>();
//   ui.Look("defeat");   // screenshots
class ReportRig : public PlayerRig {
public:
  explicit ReportRig(const SampleReport& sample = {}, std::uint32_t rank = 5, std::uint32_t experience = 60) {
    battle_.RegisteStageEvents(AllBattleMessages());
    GlobalDatas::Datas().Uid = "Ann";
    GlobalDatas::Datas().Name = "Ann";
    GlobalDatas::Datas().SetMilitaryrank(rank);
    GlobalDatas::Datas().Exp = experience;
    Receive(sample.Make(), rank, experience);
  }
  using PlayerRig::Receive;
  // Handles the report as if it came from the battle server.
  void Receive(PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT report, std::uint32_t rank, std::uint32_t experience) {
    BattleReportDataManager::Ins().mArenaBeforeBattle = report.battleID;
    BattleReportDataManager::Ins().mArenaBeforeMiliRank = rank;
    BattleReportDataManager::Ins().mArenaBeforeExp = experience;
    Receive(std::move(report));
  }

private:
  IStageEventProcessor battle_;
};
