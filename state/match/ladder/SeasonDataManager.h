#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SEASON.h"
#include "state/activities/tasks/TaskData.h"

#include <cstdint>
#include <optional>
#include <vector>

// The season of ranked battles: its end, the player's scores, and the rewards of each grade. Single players and teams
// have separate scores and grades (StdSports, StdTeamSports).
struct SeasonDataManager : LoginDatas<SeasonDataManager> {
  enum Ladder : std::uint32_t { Team, Alone };  // as the records have it

  std::optional<PROTO_SEASON::TSM_SEASON_INFO> SeasionInfo;
  std::optional<PROTO_SEASON::TSM_SEASON_GRADE_AWARD> SeasonGradeAward;
  bool IsSingleOrTeam = false;                  // false: there is one score, with the grades of single players
  void SplitLadder(std::uint32_t rank_switch);  // 1: single players and teams have separate ladders
  VoidFunctionCallback changed;

  std::uint32_t CurrentGradeScore(Ladder ladder) const;  // the best of this season; 0 until its first battle
  static std::int64_t HeldGrade(Ladder ladder);          // as everybody sees it: the id of its row
  bool HasReward(Ladder ladder) const;                   // that can be claimed
  bool IsShowRed() const;                                // for any reward
  // The grades as a list shows them, by the ids of their rows.
  std::vector<TaskData> GetAwardDataList(Ladder ladder) const;
  static void SendSeasonGetGradeAward(std::uint32_t row, Ladder ladder);

  bool IsSettling() const;  // the last minutes of a season: a battle may end in the next one
  // Asks before a ranked battle that begins in these minutes; otherwise `go` runs at once.
  static void CheckRankSeasonIsEnd(std::int64_t matchMode, VoidFunctionCallback go, VoidFunctionCallback cancel = {});
  // The next grade with a reward, to show while the player waits for a ranked battle. None near the season's end.
  std::optional<TaskData> NextLadderGradeSportData(Ladder ladder) const;
};
