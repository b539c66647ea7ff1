/*
 * Keeps the state of the PvE modes: the calendar and today's modes, tries, victories by
 * difficulty, the tower's floors, and the goals of the current battle. The Take overloads store
 * one server message each. Those for calendar, tries and victories then call OnChange, and the two
 * for the tower call OnReceiveSweepResult; the one for a battle's scene calls neither. The queries
 * work out their answers from these members, so they are as recent as the last message.
 */
#include "state/match/pve/PVEDataManager.h"

#include "core/util/ServerCalendar.h"
#include "rules/battle/ModeFunctions.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/rows_activity.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_TEAM;

namespace {
// Victories, the hint about tries that are left, and IsMission go by this list, so a mode that
// isn't in it takes no part in them.
constexpr EMatchMode kMissions[] = {EMatchMode::EMatchModePVEEscort, EMatchMode::EMatchModePVEDefend};
}

void PVEDataManager::Take(const TSM_TEAM_PVEMODEL& week) {
  TodayPveModel = week.Model;
  S_DayModelList.assign(week.DayModel.begin(), week.DayModel.end());
  TodayOPenModeList.assign(week.OpenModel.begin(), week.OpenModel.end());
  OnChange();
}
void PVEDataManager::Take(const TSM_TEAM_PVECOUNT& counts) {
  // Modes that the message doesn't name keep their earlier counts.
  for (const TPVEDATE& one : counts.PveDate) PveDataDic[one.Model] = one;
  OnChange();
}
void PVEDataManager::Take(const TSM_TEAM_STARS_COUNT& victories) {
  for (const EMatchMode mission : kMissions) {
    const auto mode = std::uint32_t(mission);
    // A mission's own counts go before the common ones, unless they are empty. With [1, 0, 0] for
    // defend alone and [2, 1, 0] in common, defend gets the first and escort the second. If both
    // are empty, the earlier victories stay.
    const auto own = std::ranges::find(victories.StarData, mode, &TStarData::Model);
    const bool counted = own != victories.StarData.end() && !own->Count.empty();
    const auto& counts = counted ? own->Count : victories.Count;
    if (!counts.empty()) Victories[mode] = counts;
  }
  OnChange();
}

void PVEDataManager::Take(const TSM_TEAM_CLIMB_TOWER& tower) {
  ListClimbTowerDate.assign(tower.ClimbTowerDate.begin(), tower.ClimbTowerDate.end());
  SweepDataList.assign(tower.SweepData.begin(), tower.SweepData.end());
  ClimbTowerUseCount = tower.UsedCount;
  ClimbTowerMaxCount = tower.MaxCount;
  LastCompletedEliteLevel = tower.LastEliteLevelID;
  IsAllCleanUp = tower.AllCleanUp != 0;
  OnReceiveSweepResult();
}
void PVEDataManager::Take(const TSM_TEAM_SWEEP_LEVEL_RESULT& swept) {
  ClimbTowerUseCount = swept.UsedCount;
  const TSweepData& now = *swept.SweepData;
  // The count replaces the known one and isn't added to it. A floor without an entry gets one.
  const auto known = std::ranges::find(SweepDataList, now.LevelID, &TSweepData::LevelID);
  if (known == SweepDataList.end())
    SweepDataList.push_back(now);
  else
    known->Count = now.Count;
  OnReceiveSweepResult();
}
bool PVEDataManager::isComplete(std::int64_t floor) const {
  // The list may contain floors that aren't completed, so an entry alone proves nothing.
  return std::ranges::any_of(ListClimbTowerDate,
                             [&](const TCLIMBTOWERDATE& won) { return won.PassLevel == floor && won.Completed; });
}
std::uint32_t PVEDataManager::GetSweepNum(std::int64_t floor) const {
  const auto swept = std::ranges::find(SweepDataList, floor, &TSweepData::LevelID);
  return swept == SweepDataList.end() ? 0 : swept->Count;
}

bool PVEDataManager::IsTodayOpen(std::uint32_t mode) const {
  // A list from the server decides alone; TodayPveModel counts only if that list is empty.
  return TodayOPenModeList.empty() ? mode == TodayPveModel : std::ranges::count(TodayOPenModeList, mode) > 0;
}

// Weekdays end at 6, so GetDayModeByBattleMode doesn't find an entry with 7.
bool PVEDataManager::HasSurprise() const { return std::ranges::count(S_DayModelList, 7u, &TDayModel::DayID) > 0; }

std::string PVEDataManager::WhyClosed(std::uint32_t mode) const {
  // Without a list no refusal is shown, although IsTodayOpen may be false for the mode.
  const bool closed = !TodayOPenModeList.empty() && !IsTodayOpen(mode);
  return closed ? UICommon::TextOfRefusal(eTeam_Closed) : "";
}

// The result points into S_DayModelList: don't keep it beyond the next calendar message, which
// refills the list. Null if the mode has no entry for the server's weekday.
const TDayModel* PVEDataManager::GetDayModeByBattleMode(std::uint32_t mode) const {
  const auto today = std::uint32_t(ServerCalendar::Now().tm_wday);
  const auto found = std::ranges::find_if(
      S_DayModelList, [&](const TDayModel& day) { return day.Model == mode && day.DayID == today; });
  return found == S_DayModelList.end() ? nullptr : &*found;
}

std::uint32_t PVEDataManager::GetPveSurplusTimes(std::uint32_t mode) const {
  const auto found = PveDataDic.find(mode);
  if (found == PveDataDic.end()) return 0;
  const auto& [used, most] = std::pair(found->second.UsedCount, found->second.MaxCount);
  // The counts are unsigned: 3 - 5 would be a huge number instead of a negative one, so the
  // comparison comes first.
  return most > used ? most - used : 0;
}

bool PVEDataManager::IsSpent(std::uint32_t mode) const {
  const auto found = PveDataDic.find(mode);
  // GetPveSurplusTimes is also 0 for a mode without data and for a limit of 0. Neither counts as
  // spent, hence the tests before it.
  return found != PveDataDic.end() && found->second.MaxCount > 0 && GetPveSurplusTimes(mode) == 0;
}

bool PVEDataManager::IsFirstCompleteByDiff(std::uint32_t mode, int difficulty) const {
  const auto found = Victories.find(mode);
  // Difficulties begin at 1, the vector at 0. A difficulty of 0 gives -1, which becomes a huge
  // index as size_t and fails the range test below. Missing data thus gives false, not a first
  // victory that is still to come.
  const auto of = std::size_t(difficulty - 1);
  return found != Victories.end() && of < found->second.size() && found->second[of] == 0;
}

bool PVEDataManager::IsPveTimesCount() const {
  return std::ranges::any_of(kMissions, [this](EMatchMode mode) {
    return IsTodayOpen(std::uint32_t(mode)) && GetPveSurplusTimes(std::uint32_t(mode)) > 0 &&
           FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionOfMode(mode)));
  });
}

const char* PVEDataManager::DifficultyId(int difficulty) {
  constexpr const char* kNames[] = {"ID_Diff_Easy", "ID_Diff_Normal", "ID_Diff_Difficult"};
  return difficulty >= 1 && difficulty <= int(std::size(kNames)) ? kNames[difficulty - 1] : "";
}
std::string PVEDataManager::GetPveDiffTextByDiff(int difficulty) {
  // An unknown difficulty has an empty id, which is returned without asking for a translation.
  const std::string id = DifficultyId(difficulty);
  return id.empty() ? id : L(id);
}

bool PVEDataManager::IsMission(const StdTeamMode* mode) {
  // Null is allowed, so the result of a table lookup can be passed on unchecked.
  return mode && std::ranges::find(kMissions, EMatchMode(mode->battle_mode)) != std::end(kMissions);
}

const StdTeamMode* PVEDataManager::GetTeamModeDataByBattleModeAndDiff(std::uint32_t mode, int difficulty) {
  // Tables needn't give these a difficulty.
  const bool any =
      EMatchMode(mode) == EMatchMode::EMatchModeInfinite || EMatchMode(mode) == EMatchMode::EMatchModeLegionWar;
  for (const StdTeamMode& row : GetMetaDataMap<StdTeamMode>())
    if (row.battle_mode == std::int64_t(mode) && (any || row.difficulty == difficulty)) return &row;
  return nullptr;
}

std::vector<PROTO_ARENA_LOADING::TPurposeStatus> PVEDataManager::Purposes() const {
  const auto list = [](const auto& rule) { return std::vector(rule.purpose.begin(), rule.purpose.end()); };
  // The escort rule goes first if both are set. A battle with neither has an empty list.
  return SM_escortRule         ? list(*SM_escortRule)
         : SM_DefendAthenaRule ? list(*SM_DefendAthenaRule)
                               : decltype(Purposes()){};
}

void PVEDataManager::Take(const PROTO_ARENA_LOADING::TSM_SCENE_INFO& scene) {
  const auto first = [](const auto& all) { return all.empty() ? std::nullopt : std::optional(all.front()); };
  const auto rule = first(scene.rule);
  // A rule that this scene lacks is reset, so the goals of an earlier battle don't stay in
  // Purposes. Where a list has several entries, the first one counts.
  SM_escortRule = rule ? first(rule->escort) : std::nullopt;
  SM_DefendAthenaRule = rule ? first(rule->athena) : std::nullopt;
  Pve_difficultLevel = rule ? rule->difficultLevel : 0;
  // Otherwise the player fights on the floor that they have selected.
  if (EBattleMode(scene.battleMode) == EBattleMode::EBattleModeClimbingTower &&
      GetMetaData<StdClimbingTower>(scene.climbTowerLevel))
    mCurSelectClimbTower = scene.climbTowerLevel;
}
