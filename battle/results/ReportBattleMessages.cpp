// Messages at the end of a battle: its report is kept until the player has seen the result.
#include "battle/arena/BattleReportDataManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"

#include <algorithm>
#include <optional>

using namespace PROTO_ARENA_LOGIC;
using Manager = BattleReportDataManager;

namespace {

// One function serves all five kinds of report, as the member pointer names the slot to fill. The
// flag is set even if a spectator's report is then dropped; the slot and the event stay untouched
// in that case.
template <class Record>
void Keep(const Record& report, Manager::EReportFlag kind, std::optional<Record> Manager::* slot) {
  Manager& reports = Manager::Ins();
  reports.ReportFlag = kind;
  // Spectators have no result, but perhaps that of a battle which they have left.
  if (GlobalDatas::Datas().IsLookBattle && !OwnEntryOf(std::optional(report))) return;
  reports.*slot = report;
  // Fired after the slot is filled, so that listeners find the new report in the manager.
  BattleEvents::Ins().reportArrived();
}

void ReceiveBattleReport(const TSM_BATTLE_REPORT& report) {
  Keep(report, Manager::EReportFlag::EFlag_Arena, &Manager::ArenaReportData);
}
void ReceivePveReport(const TSM_PVE_REPORT& report) {
  Keep(report, Manager::EReportFlag::EFlag_Pve, &Manager::PVEReportData);
}
void ReceiveRaceReport(const TSM_RACE_REPORT& report) {
  Keep(report, Manager::EReportFlag::EFlag_PVERace, &Manager::PVERaceReportData);
  // The slot may be empty, since `Keep` can drop a spectator's report. The stable sort leaves
  // racers with equal ranking in the order in which they arrived.
  if (auto& race = Manager::Ins().PVERaceReportData)
    std::ranges::stable_sort(race->reports, std::less(), &TRaceReport::ranking);
}
void ReceiveClimbTowerReport(const TSM_CLIMB_TOWER_REPORT& report) {
  Keep(report, Manager::EReportFlag::EFlag_ClimbingTower, &Manager::PVEClimbTowerReportData);
}

void ReceiveEndlessReport(const TSM_ENDLESS_FIGHT_REPORT& report) {
  Keep(report, Manager::EReportFlag::EFlag_Intermianble, &Manager::EndlessReportData);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_BATTLE_REPORT, HandledBy<ReceiveBattleReport>},
    {kLogic, SM_PVE_REPORT, HandledBy<ReceivePveReport>},
    {kLogic, SM_RACE_REPORT, HandledBy<ReceiveRaceReport>},
    {kLogic, SM_CLIMB_TOWER_REPORT, HandledBy<ReceiveClimbTowerReport>},
    {kLogic, SM_ENDLESS_FIGHT_REPORT, HandledBy<ReceiveEndlessReport>},
};

}  // namespace

// `ReportMessages.cpp` searches this table, too, so that a report repeated by the lobby server
// runs through the same handlers as one from the battle.
std::span<const StageMessage> ReportBattleMessages() { return kMessages; }
