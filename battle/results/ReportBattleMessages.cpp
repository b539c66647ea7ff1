// A battle is over: its report is kept until the player has seen the result.
#include "battle/results/BattleReportDataManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;
using Manager = BattleReportDataManager;

namespace {

template <class Record>
void Keep(const MessageObject& Msg, Manager::EReportFlag kind, std::optional<Record> Manager::*slot, EMatchMode mode) {
  const auto report = Msg.Rec<Record>();
  if (!report) return;
  Manager& reports = Manager::Ins();
  reports.ReportFlag = kind;
  if (GlobalDatas::Datas().IsLookBattle) return;  // it wasn't his
  reports.ReprotMatchMode = mode;
  reports.*slot = *report;
}

void ReceiveBattleReport(const MessageObject& Msg) {
  if (const auto report = Msg.Rec<TSM_BATTLE_REPORT>())
    Keep(Msg, Manager::EReportFlag::EFlag_Arena, &Manager::ArenaReportData, EMatchMode(report->matchMode));
}
void ReceivePveReport(const MessageObject& Msg) {
  if (const auto report = Msg.Rec<TSM_PVE_REPORT>())
    Keep(Msg, Manager::EReportFlag::EFlag_Pve, &Manager::PVEReportData, EMatchMode(report->matchMode));
}
void ReceiveRaceReport(const MessageObject& Msg) {
  Keep(Msg, Manager::EReportFlag::EFlag_PVERace, &Manager::PVERaceReportData, EMatchMode::EMatchModeRace);
  if (auto& race = Manager::Ins().PVERaceReportData)
    std::ranges::stable_sort(race->reports, std::less(), &TRaceReport::ranking);
}
void ReceiveClimbTowerReport(const MessageObject& Msg) {
  Keep(Msg, Manager::EReportFlag::EFlag_ClimbingTower, &Manager::PVEClimbTowerReportData,
       EMatchMode::EMatchModeClimbingTower);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_BATTLE_REPORT, ReceiveBattleReport},
    {kLogic, SM_PVE_REPORT, ReceivePveReport},
    {kLogic, SM_RACE_REPORT, ReceiveRaceReport},
    {kLogic, SM_CLIMB_TOWER_REPORT, ReceiveClimbTowerReport},
};

}  // namespace

std::span<const StageMessage> ReportBattleMessages() { return kMessages; }
