#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"
#include "tables/row_names.h"

#include <cstdint>
#include <vector>

namespace localserver {

// Ranked battles. Players have two scores: one for solo battles, one for team battles. Each new season halves them.
// Grades are rows of StdSports and StdTeamSports, whose rewards can be claimed once per season.
class Ladder {
public:
  explicit Ladder(Lobby& lobby);

  enum Kind : std::uint32_t { kTeam, kAlone };  // values of the season records
  static constexpr std::uint32_t kBoards[] = {BoardId::TeamLadder, BoardId::SingleLadder};  // by kind
  static Kind KindOf(std::uint32_t team) { return team ? kTeam : kAlone; }  // SeatPlan::team, TRoleReport::teamMatch

  std::int64_t ScoreOf(const Player& player, Kind kind) const;
  // 0 until the first battle of the season.
  std::int64_t SeasonScoreOf(const Player& player, Kind kind, Period season = Period::Month) const;
  // The season's highest score: players keep the rewards of a grade that they have lost again.
  std::int64_t BestOf(const Player& player, Kind kind, Period season = Period::Month) const;
  std::int64_t HonorOf(const Player& player, Kind kind) const;  // honour for a battle in the player's grade

  // The score change of each seat after a battle.
  static std::vector<int> ChangesOf(const BattleResult& result);
  void Change(const Player& player, Kind kind, int change) const;

  void SendGrades(const Player& player) const;
  void ClaimGrade(const Player& player, std::uint32_t grade, std::uint32_t kind) const;  // `grade`: its lowest score

private:
  struct Grade {
    std::int64_t min = 0, honor = 0;
    Items rewards{};
  };
  static std::vector<Grade> GradesOf(Kind kind);
  static Counter Claimed(const Player& player, Kind kind, const Grade& grade, Period season);
  void Settle(const Player& player, std::int64_t ended) const;
  void Store(const Player& player, Kind kind, std::int64_t score) const;

  Lobby& lobby_;
};

}  // namespace localserver
