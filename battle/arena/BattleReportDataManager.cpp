/*
 * Turns the stored reports of a finished battle into what the result screens show: a ranked list
 * of players, the outcome for the player, and fixed lists of statistics. ShownOf builds the
 * ranking for the arena, PVE and endless reports alike, while the outcome is worked out from the
 * arena report alone. The results of ShownOf point into the report instead of copying it, so they
 * are valid only while that report stays stored and unchanged.
 */
#include "battle/arena/BattleReportDataManager.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"

#include <algorithm>
#include <span>
#include <tuple>

using namespace BATTLEPROP;
using PROTO_ARENA_LOGIC::TStat;
using Stats = BattleReportDataManager::Stats;

namespace {

// Null tells a missing statistic from one whose value is 0, which StatOf can't do. The pointer
// leads into the given list.
const TStat* Find(const Stats& stats, std::uint32_t stat) {
  const auto found = std::ranges::find(stats, stat, &TStat::statID);
  return found == stats.end() ? nullptr : &*found;
}

constexpr EBattleStat kHighlights[] = {
    EBattleStatGunHit,         EBattleStatCannonHit,  EBattleStatRocketHit,   EBattleStatHJPHit,
    EBattleStatArtilleryHit,   EBattleStatMissileHit, EBattleStatMineHit,     EBattleStatLDPHit,
    EBattleStatAssistAtk,      EBattleStatLighter,    EBattleStatBaoji,       EBattleStatDetonation,
    EBattleStatChuanjia,       EBattleStatBuffFire,   EBattleStatBuffBroken,  EBattleStatBreakWeapon,
    EBattleStatPeiJianSunHuai, EBattleStatOccupyFlag, EBattleStatDefenceFlag, EBattleStatAssistFlag};

// Lists the kinds of damage in the same order as kTaken, so that entry i of both results is about
// the same kind. Change the two together.
constexpr EBattleStat kDealt[] = {EBattleStatJQAtkOut,  EBattleStatJPAtkOut,  EBattleStatHPAtkOut,
                                  EBattleStatHJDAtkOut, EBattleStatDDAtkOut,  EBattleStatDLAtkOut,
                                  EBattleStatFireOut,   EBattleStatHJPAtkOut, EBattleStatLDPAtkOut};

constexpr EBattleStat kTaken[] = {EBattleStatJQHurt,   EBattleStatJPHurt,  EBattleStatHPHurt,
                                  EBattleStatHJDHurt,  EBattleStatDDHurt,  EBattleStatDLHurt,
                                  EBattleStatFireHurt, EBattleStatHJPHurt, EBattleStatLDPHurt};

// After the four kinds of kills come pairs, hits before shots: entry 4 is EBattleStatGunHit and
// entry 5 is EBattleStatGunAtk.
constexpr EBattleStat kWork[] = {
    EBattleStatKillRazi,     EBattleStatKillHelicopter, EBattleStatKillArmouredCar, EBattleStatKillHuoJianPaoChe,
    EBattleStatGunHit,       EBattleStatGunAtk,         EBattleStatCannonHit,       EBattleStatCannonAtk,
    EBattleStatArtilleryHit, EBattleStatArtilleryAtk,   EBattleStatRocketHit,       EBattleStatRocketAtk,
    EBattleStatMissileHit,   EBattleStatMissileAtk,     EBattleStatMineHit,         EBattleStatMineAtk,
    EBattleStatHJPHit,       EBattleStatHJPAtk,         EBattleStatLDPHit,          EBattleStatLDPAtk};

constexpr EBattleStat kComplaint[] = {
    EBattleStatAtkCount,     EBattleStatAtkHit,       EBattleStatAtkKill,    EBattleStatAtkOut,
    EBattleStatArtilleryAtk, EBattleStatArtilleryHit, EBattleStatCannonAtk,  EBattleStatCannonHit,
    EBattleStatGunHit,       EBattleStatGunAtk,       EBattleStatMissileAtk, EBattleStatMissileHit,
    EBattleStatRocketAtk,    EBattleStatRocketHit,    EBattleStatMineAtk,    EBattleStatMineHit,
    EBattleStatAssistAtk,    EBattleStatDie,          EBattleStatOccupyFlag, EBattleStatDefenceFlag,
    EBattleStatAssistFlag,   EBattleStatJQAtkOut,     EBattleStatJPAtkOut,   EBattleStatHPAtkOut,
    EBattleStatHJDAtkOut,    EBattleStatDDAtkOut,     EBattleStatDLAtkOut,   EBattleStatFireOut,
    EBattleStatJQKill,       EBattleStatJPKill,       EBattleStatHPKill,     EBattleStatHJDKill,
    EBattleStatDDKill,       EBattleStatDLkill,       EBattleStatFallDie,    EBattleStatHJPAtk,
    EBattleStatHJPHit,       EBattleStatHJPAtkOut,    EBattleStatHJPKill,    EBattleStatLDPAtk,
    EBattleStatLDPHit,       EBattleStatLDPAtkOut,    EBattleStatLDPKill};

// Missing statistics are 0, so that entry i always belongs to line i.
Stats Pick(const BattleReportDataManager::RoleReport& own, std::span<const EBattleStat> ids) {
  Stats picked;
  for (const EBattleStat id : ids) picked.push_back({.statID = std::uint32_t(id), .value = StatOf(own, id)});
  return picked;
}

// First the server's three best players, who wear the medals; then by score in melees, and by kills elsewhere.
template <class Report> BattleReportDataManager::Shown ShownOf(const std::optional<Report>& report, EMatchMode mode) {
  // Without a report, the mode is still set, own is null and places stays empty.
  BattleReportDataManager::Shown shown{.mode = mode, .own = OwnEntryOf(report)};
  if (!report) return shown;
  // Taken by reference, because places keeps the address of each entry.
  for (const auto& entry : report->reports)
    if (!entry.roleName.empty()) shown.places.push_back(&entry);  // buildings have no player
  // Sorts by the whole tuple in descending order, so a later value counts only when all before it
  // are equal. Even names therefore run backwards, and entries equal in everything keep the
  // report's order.
  std::ranges::stable_sort(shown.places, std::greater(), [](const BattleReportDataManager::RoleReport* entry) {
    // Turns the medal's rank around for the descending order: mvp 1 gives 3, 2 gives 2 and 3 gives
    // 1. Any other number gives 0, which leaves the order to the scores.
    const std::uint32_t medal = entry->mvp >= 1 && entry->mvp <= 3 ? 4 - entry->mvp : 0;  // others may number everybody
    return std::tuple(medal, entry->scuffle_score, StatOf(*entry, EBattleStatAtkKill),
                      StatOf(*entry, EBattleStatAtkOut), std::string_view(entry->roleName));
  });
  return shown;
}

}  // namespace

// Sends nothing while any of the five reports is still stored, so the report just closed has to be
// reset before this call.
void BattleReportDataManager::ConfirmUnlessUnread() const {
  if (!IsHaveReportData()) NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_MATCH::CM_ROOM_FIGHT_END);
}

std::uint32_t StatOf(const PROTO_ARENA_LOGIC::TRoleReport& report, EBattleStat stat) {
  const TStat* found = Find(report.stats, std::uint32_t(stat));
  return found ? found->value : 0;
}

int BattleReportDataManager::Shown::OwnPlace() const {
  // places never holds null, so a null own isn't found and gives 0. The same happens to an own
  // entry without a name, as ShownOf leaves it out of places.
  const auto found = std::ranges::find(places, own);
  return found == places.end() ? 0 : int(found - places.begin()) + 1;
}

const BattleReportDataManager::RoleReport* BattleReportDataManager::Shown::Find(const std::string& role) const {
  const auto found = std::ranges::find_if(places, [&role](const RoleReport* entry) { return entry->roleID == role; });
  return found == places.end() ? nullptr : *found;
}

BattleReportDataManager::Shown BattleReportDataManager::Of(
    const std::optional<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT>& report) {
  return ShownOf(report, EMatchMode(report ? report->matchMode : 0));
}
BattleReportDataManager::Shown BattleReportDataManager::ShownArena() const { return Of(ArenaReportData); }
BattleReportDataManager::Shown BattleReportDataManager::ShownPve() const {
  return ShownOf(PVEReportData, EMatchMode(PVEReportData ? PVEReportData->matchMode : 0));
}
BattleReportDataManager::Shown BattleReportDataManager::ShownEndless() const {
  return ShownOf(EndlessReportData, EMatchMode::EMatchModeInfinite);
}

// Takes the mode from the stored arena report, so own should be an entry of that report. A
// desertion level alone isn't enough: with a rank score gain above 0 the player counts as having
// stayed.
bool BattleReportDataManager::HasForfeited(const RoleReport& own) const {
  return own.deserterLevel && own.incRankScore <= 0 && ArenaReportData &&
         EMatchMode(ArenaReportData->matchMode) == EMatchMode::EMatchModeLadder;
}

bool BattleReportDataManager::VictoryorLoser() const {
  if (!ArenaReportData) return false;
  // Comes before the search for the own entry, so a melee counts as won even when the player isn't
  // in the report.
  if (EMatchMode(ArenaReportData->matchMode) == EMatchMode::EMatchModeNormalScuffle) return true;
  const RoleReport* own = MySelfReprot();
  // Leaving a ranked battle outweighs the side's victory: the player has lost even if their camp
  // is the winner.
  return own && own->camp == ArenaReportData->winnerCamp && !HasForfeited(*own);
}

bool BattleReportDataManager::IsEven() const {
  const RoleReport* own = MySelfReprot();
  // Who has left a ranked battle that ends in a draw gets false here and from VictoryorLoser too,
  // which makes it a defeat for them.
  return ArenaReportData && IsDraw(*ArenaReportData) && !(own && HasForfeited(*own));
}

bool BattleReportDataManager::IsDraw(const PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT& report) {
  // Other servers can number the sides differently.
  return report.winnerCamp > 1 && !std::ranges::count(report.reports, report.winnerCamp, &RoleReport::camp);
}

Stats BattleReportDataManager::BattleShowTime(const RoleReport& own) { return Pick(own, kHighlights); }
Stats BattleReportDataManager::BattleDamage(const RoleReport& own) { return Pick(own, kDealt); }
Stats BattleReportDataManager::BattleTakeDamage(const RoleReport& own) { return Pick(own, kTaken); }
Stats BattleReportDataManager::BattleDataSatitstisc(const RoleReport& own) { return Pick(own, kWork); }

// Unlike Pick, this leaves out missing statistics, so a position in the result says nothing and
// the receiver has to go by statID. The order is that of kComplaint, not that of the given list.
Stats BattleReportDataManager::GetReportPropParam(const Stats& stats) {
  Stats picked;
  for (const EBattleStat id : kComplaint)
    if (const TStat* found = Find(stats, std::uint32_t(id))) picked.push_back(*found);
  return picked;
}
