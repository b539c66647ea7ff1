#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct StdPveMode;
struct StdTeamMode;

// The special modes: when they are open and what the player has played of them, and the battle against the computer
// that they fight. Modes are EMatchModes, and so are the ids of StdPveMode.
struct PVEDataManager : LoginDatas<PVEDataManager> {
  // ---- data of the lobby's server
  std::vector<PROTO_TEAM::TDayModel> S_DayModelList;  // the week: an entry for each mode and day
  std::vector<std::uint32_t> TodayOPenModeList;
  std::uint32_t TodayPveModel = 0;                                // the only one, when that list is empty
  std::map<std::uint32_t, PROTO_TEAM::TPVEDATE> PveDataDic;       // how often they have played today
  std::map<std::uint32_t, std::vector<std::uint32_t>> Victories;  // ever, by difficulty; not known for all modes
  VoidFunctionCallback OnChange;

  void Take(const PROTO_TEAM::TSM_TEAM_PVEMODEL& week);
  void Take(const PROTO_TEAM::TSM_TEAM_PVECOUNT& counts);
  void Take(const PROTO_TEAM::TSM_TEAM_STARS_COUNT& victories);

  bool IsTodayOpen(std::uint32_t mode) const;
  bool HasSurprise() const;  // the week announces one, by an entry for an eighth day
  // What players read in its rooms and on its page when midnight has closed it; empty: it is open.
  std::string WhyClosed(std::uint32_t mode) const;
  const PROTO_TEAM::TDayModel* GetDayModeByBattleMode(std::uint32_t mode) const;  // today's entry, or null
  std::uint32_t GetPveSurplusTimes(std::uint32_t mode) const;                     // left of today
  bool IsSpent(std::uint32_t mode) const;                                         // it has a limit, and none are left
  // The player hasn't won there yet, and will get more.
  bool IsFirstCompleteByDiff(std::uint32_t mode, int difficulty) const;
  bool IsPveTimesCount() const;  // a mission that they can fight today still gives rewards
  static std::string GetPveDiffTextByDiff(int difficulty);
  static const char* DifficultyId(int difficulty);  // the id of that text; empty for what there isn't
  static std::string DifficultySign(int difficulty) { return "pve_difficulty" + std::to_string(14 - difficulty); }
  // Against the computer, with a difficulty that the team selects; null: no.
  static bool IsMission(const StdTeamMode* mode);
  static const StdTeamMode* GetTeamModeDataByBattleModeAndDiff(std::uint32_t mode, int difficulty);

  // ---- the tower, data of the lobby's server. Floors are rows of StdClimbingTower.
  std::vector<PROTO_TEAM::TCLIMBTOWERDATE> ListClimbTowerDate;   // that were won
  std::vector<PROTO_TEAM::TSweepData> SweepDataList;             // how often each was swept today
  std::uint32_t ClimbTowerUseCount = 0, ClimbTowerMaxCount = 0;  // remaining victories of today, and their maximum
  std::uint32_t LastCompletedEliteLevel = 0;                     // which may be fought again; 0: none
  bool IsAllCleanUp = false;                                     // all floors are won
  VoidFunctionCallback OnReceiveSweepResult;                     // any of this has changed

  void Take(const PROTO_TEAM::TSM_TEAM_CLIMB_TOWER& tower);
  void Take(const PROTO_TEAM::TSM_TEAM_SWEEP_LEVEL_RESULT& swept);
  bool isComplete(std::int64_t floor) const;
  std::uint32_t GetSweepNum(std::int64_t floor) const;

  // ---- data of the battle's scene
  std::optional<PROTO_ARENA_LOADING::TEscortRule> SM_escortRule;              // only in convoys
  std::optional<PROTO_ARENA_LOADING::TDefendAthenaRule> SM_DefendAthenaRule;  // only in defences
  // The conditions by which it is rated, and their limits.
  std::vector<PROTO_ARENA_LOADING::TPurposeStatus> Purposes() const;
  int Pve_difficultLevel = 0;              // PVEDifficultType
  std::uint32_t mCurSelectClimbTower = 0;  // floor that is looked at, or fought on; 0: none
  std::uint32_t mCurFightClimbTower = 0;   // the first one that isn't won

  void Take(const PROTO_ARENA_LOADING::TSM_SCENE_INFO& scene);
};
