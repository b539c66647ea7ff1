#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/BATTLEPROP.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <cstdint>
#include <optional>
#include <ranges>
#include <string>
#include <vector>

// The player's own entry of a report; null without a report, or when they aren't in it.
template <class Report, class Entry = std::ranges::range_value_t<decltype(Report::reports)>>
const Entry* OwnEntryOf(const std::optional<Report>& report) {
  if (report)
    for (const Entry& entry : report->reports)
      if (GlobalDatas::Datas().IsSelf(entry.roleID)) return &entry;
  return nullptr;
}

// The report of a finished battle, kept until the player has closed its result screen. The lobby opens that screen
// whenever it is entered with a report (lobby/stage/Steps.cpp).
//
//   const auto& reports = BattleReportDataManager::Ins();
//   if (const auto* own = reports.MySelfReprot()) kills = StatOf(*own, BATTLEPROP::EBattleStatAtkKill);
struct BattleReportDataManager : LoginDatas<BattleReportDataManager> {
  using RoleReport = PROTO_ARENA_LOGIC::TRoleReport;
  using Stats = std::vector<PROTO_ARENA_LOGIC::TStat>;

  // The kind of the last report of the current battle, by its name in logs.
  enum class EReportFlag {
    EFlag_UnKnown,
    EFlag_Arena,
    EFlag_Pve,
    EFlag_ClimbingTower,
    EFlag_PVERace,
    EFlag_LegionBoss,
    EFlag_Intermianble
  };
  EReportFlag ReportFlag = EReportFlag::EFlag_UnKnown;

  std::optional<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT> ArenaReportData;  // of one side against the other, and of melees
  std::optional<PROTO_ARENA_LOGIC::TSM_PVE_REPORT> PVEReportData;       // convoys and defences
  std::optional<PROTO_ARENA_LOGIC::TSM_RACE_REPORT> PVERaceReportData;
  std::optional<PROTO_ARENA_LOGIC::TSM_CLIMB_TOWER_REPORT> PVEClimbTowerReportData;
  std::optional<PROTO_ARENA_LOGIC::TSM_ENDLESS_FIGHT_REPORT> EndlessReportData;
  bool IsHaveReportData() const {
    return PVERaceReportData || PVEReportData || ArenaReportData || PVEClimbTowerReportData || EndlessReportData;
  }
  // Confirms to the server that the player has closed all results. Until then it sends them again after each login.
  void ConfirmUnlessUnread() const;

  // The last battle that this game has entered since the login, also as a spectator, and the player's rank and
  // experience when it began; rank 0: unknown.
  std::string mArenaBeforeBattle;
  std::uint32_t mArenaBeforeMiliRank = 0, mArenaBeforeExp = 0;
  // Whether the report is that battle's. If not, neither do ArenaMatch and ArenaRoster belong to it.
  // Other servers may leave its id empty.
  bool IsOfLastBattle() const {
    return ArenaReportData && (ArenaReportData->battleID.empty() || ArenaReportData->battleID == mArenaBeforeBattle);
  }

  // The player's own entries, or null.
  const RoleReport* MySelfReprot() const { return OwnEntryOf(ArenaReportData); }
  const RoleReport* MySelfPVEReprot() const { return OwnEntryOf(PVEReportData); }
  const RoleReport* MySelfClimbTowerReprot() const { return OwnEntryOf(PVEClimbTowerReportData); }
  const RoleReport* MySelfEndlessReport() const { return OwnEntryOf(EndlessReportData); }
  const PROTO_ARENA_LOGIC::TRaceReport* MySelfRaceReprot() const { return OwnEntryOf(PVERaceReportData); }

  // Whether they won. All players win a melee; who has left a ranked battle has lost it.
  bool VictoryorLoser() const;
  bool IsEven() const;  // neither side has won
  // They have left a ranked battle. Other servers may also count desertions for players who have stayed and won.
  bool HasForfeited(const RoleReport& own) const;
  static bool IsDraw(const PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT& report);

  // A report as its result screen shows it: others may wait behind it.
  struct Shown {
    EMatchMode mode = EMatchMode::EMatchModeNormal;
    const RoleReport* own = nullptr;                        // null: the player isn't in it
    std::vector<const RoleReport*> places = {};             // the best first
    int OwnPlace() const;                                   // from 1; 0: the player isn't in it
    const RoleReport* Find(const std::string& role) const;  // null: they aren't in it
  };
  static Shown Of(const std::optional<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT>& report);
  Shown ShownArena() const;
  Shown ShownPve() const;
  Shown ShownEndless() const;

  // A player's statistics for the lists of a result screen, each with every entry of its kind.
  static Stats BattleShowTime(const RoleReport& own);    // the highlights
  static Stats BattleDamage(const RoleReport& own);      // dealt, by weapon
  static Stats BattleTakeDamage(const RoleReport& own);  // taken, by weapon
  // Kills by kind of vehicle, then hits and shots of each weapon.
  static Stats BattleDataSatitstisc(const RoleReport& own);

  // The statistics of another player that are sent with a complaint about them.
  static Stats GetReportPropParam(const Stats& stats);
};

// 0 when the entry lacks it.
std::uint32_t StatOf(const PROTO_ARENA_LOGIC::TRoleReport& report, BATTLEPROP::EBattleStat stat);
