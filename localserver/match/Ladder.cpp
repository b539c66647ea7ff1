/*
 * Keeps a ranked score per player and kind, one for playing alone and one for teams, together with
 * the season's best. ChangesOf computes what a battle is worth, and Change applies it through
 * Store, which also updates the leaderboard. Scores from earlier seasons are halved when read, not
 * rewritten. Grades are reached by the season's best; their rewards are claimed through ClaimGrade
 * or mailed by Settle once the season ends, and a shared tally keeps the two from paying twice.
 */
#include "localserver/match/Ladder.h"

#include "base/Format.h"
#include "localserver/activities/Seasons.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_SEASON.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

using namespace PROTO_SEASON;

Ladder::Ladder(Lobby& lobby) : lobby_(lobby) {
  // In the second entry a tally of 300 is stored as 600, which ScoreOf halves to 300 for the
  // season in progress. The third entry starts `best` from the stored score.
  lobby.Tables("ladder", {"CREATE TABLE ladder (role INTEGER, kind INTEGER, season INTEGER NOT NULL, score INTEGER NOT "
                          "NULL, PRIMARY KEY (role, kind)) WITHOUT ROWID",
                          // There used to be one score without seasons. It is stored as twice as much in the previous
                          // season, so that this season begins with the same score and mails no rewards for it.
                          "INSERT INTO ladder SELECT role, 1, strftime('%Y', 'now', 'localtime') * 12 + strftime('%m', "
                          "'now', 'localtime') - 2, count * 2 FROM tally WHERE name = 'ladder';"
                          "DELETE FROM tally WHERE name = 'ladder'",
                          "ALTER TABLE ladder ADD COLUMN best INTEGER NOT NULL DEFAULT 0; UPDATE ladder SET best = "
                          "score"});
  Seasons& seasons = lobby.Part<Seasons>();
  // The period is passed as a function because the season changes while the server runs.
  for (const std::uint32_t board : kBoards)
    lobby.Part<Scores>().Has(board, {.period = [&seasons] { return seasons.Now(); }, .mail = kLadderMail});
  seasons.OnEnded([this](const Player& player, std::int64_t ended) { Settle(player, ended); });
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_LadderScore,
        [this](const Player& player, auto&) { return std::max(ScoreOf(player, kAlone), ScoreOf(player, kTeam)); });
}

// ---- scores

std::int64_t Ladder::ScoreOf(const Player& player, Kind kind) const {
  // Halves the score once for each season since it was stored: 1000 from two seasons ago counts as
  // 250. The clamp keeps the shift valid, also for a stored season that is later than the present
  // one. The row itself isn't changed.
  const auto stored = player.db.First<std::int64_t, std::int64_t>(
      "SELECT season, score FROM ladder WHERE role = ? AND kind = ?", player.role, kind);
  if (!stored) return 0;
  const auto& [season, score] = *stored;
  return score >> std::clamp<std::int64_t>(lobby_.Part<Seasons>().Now() - season, 0, 62);
}

// Unlike ScoreOf, this finds only a score stored in exactly this season, without halving, and
// gives 0 otherwise.
std::int64_t Ladder::SeasonScoreOf(const Player& player, Kind kind, Period season) const {
  return player.db
      .First<std::int64_t>("SELECT score FROM ladder WHERE role = ? AND kind = ? AND season = ?", player.role, kind,
                           season.Number(lobby_))
      .value_or(0);
}

// There is one row per player and kind, so a season's best can be read only until Store writes the
// row for a later season.
std::int64_t Ladder::BestOf(const Player& player, Kind kind, Period season) const {
  return player.db
      .First<std::int64_t>("SELECT best FROM ladder WHERE role = ? AND kind = ? AND season = ?", player.role, kind,
                           season.Number(lobby_))
      .value_or(0);
}

// `best` doesn't fall with the score: after 500 and then 480 it is still 500, so a grade once
// reached can still be claimed. It has to be read before the row is replaced.
void Ladder::Store(const Player& player, Kind kind, std::int64_t score) const {
  const std::int64_t best = std::max(score, BestOf(player, kind));
  player.db.Run("INSERT OR REPLACE INTO ladder (role, kind, season, score, best) VALUES (?, ?, ?, ?, ?)", player.role,
                kind, lobby_.Part<Seasons>().Now(), score, best);
  lobby_.Part<Scores>().Set(kBoards[kind], player.role, score);
}

void Ladder::Change(const Player& player, Kind kind, int change) const {
  // Has to come before Store, which overwrites the row from which Settle reads the ended season's
  // best.
  lobby_.Part<Seasons>().Begin(player);  // the battle may have begun in the previous season
  // Starts from the halved score and stores it under the present season: 800 from last season and
  // a change of 20 give 420. The score can't fall below 0.
  Store(player, kind, std::max<std::int64_t>(0, ScoreOf(player, kind) + change));
  Did(player, PROTO_TASKCOND::ETaskCondType_LadderScore);
  SendGrades(player);
}

// Returns one change per seat, in the order of result.seats, and stores nothing. Strength is the
// average rankScore of a camp, compared with that of all seats outside it.
std::vector<int> Ladder::ChangesOf(const BattleResult& result) {
  const auto average = [&result](std::uint32_t camp, bool same) {
    int sum = 0, seats = 0;
    for (const BattleResult::Of& of : result.seats)
      if ((of.camp == camp) == same) {
        sum += of.report.rankScore;
        ++seats;
      }
    // A side without seats counts as 0, which also avoids a division by zero.
    return seats ? sum / seats : 0;
  };
  std::vector<int> changes;
  for (const BattleResult::Of& of : result.seats) {
    const bool won = result.Won(of);
    // Smaller changes if the favourite wins, and for losing against better players.
    const int lead = average(of.camp, true) - average(of.camp, false);
    // An even battle is worth 20, and each 50 points of lead move it by 1. With a lead of 250,
    // winning gives 15 and losing costs 25; with a lead of -250 it is 25 and 15. The clamp is
    // reached at a difference of 750.
    const int change = std::clamp(20 - (won ? lead : -lead) / 50, 5, 35);
    // Robots gain nothing by winning. A loss is limited to the seat's own rankScore, so someone
    // with 8 points loses at most 8. Seats that neither won nor lost get 0.
    changes.push_back(won               ? (of.report.robot ? 0 : change)
                      : result.Lost(of) ? -std::min(change, of.report.rankScore)
                                        : 0);
  }
  return changes;
}

// ---- grades

namespace {
template <class Row, class Grade> std::vector<Grade> ReadGrades() {
  std::vector<Grade> grades;
  for (const Row& row : GetMetaDataMap<Row>())
    grades.push_back({.min = row.min,
                      .honor = row.Honor,
                      .rewards = ReadPairs(row, "rewardid{}", "rewardnum{}", PairRule::SkipEmptyIds)});
  // HonorOf relies on this ascending order.
  std::ranges::sort(grades, {}, &Grade::min);
  return grades;
}
}  // namespace

std::vector<Ladder::Grade> Ladder::GradesOf(Kind kind) {
  return kind == kTeam ? ReadGrades<StdTeamSports, Grade>() : ReadGrades<StdSports, Grade>();
}

// The tally's name contains the grade's `min`, so a grade whose `min` is changed in the table
// counts as unclaimed.
Counter Ladder::Claimed(const Player& player, Kind kind, const Grade& grade, Period season) {
  return player.Tally(Format("ladder grade {0} {1}", std::uint32_t(kind), grade.min), season);
}

// The last grade in reach wins: with grades from 100 and 200, a score of 150 gives the honor of
// the first, and 50 gives 0. It follows the present score and not the best, so honor can be lost
// again.
std::int64_t Ladder::HonorOf(const Player& player, Kind kind) const {
  const std::int64_t score = ScoreOf(player, kind);
  std::int64_t honor = 0;
  for (const Grade& grade : GradesOf(kind))
    if (grade.min <= score) honor = grade.honor;
  return honor;
}

// A grade is identified to the game by its `min`, the same number that ClaimGrade expects. Grades
// without rewards are marked as received, as there is nothing to claim.
void Ladder::SendGrades(const Player& player) const {
  const auto listed = [&](Kind kind) {
    std::vector<TGradeAward> awards;
    for (const Grade& grade : GradesOf(kind))
      awards.push_back({.Grade = std::uint32_t(grade.min),
                        .Getted = grade.rewards.empty() || Claimed(player, kind, grade, Period::Month) > 0});
    return awards;
  };
  player.Send(TSM_SEASON_GRADE_AWARD{.Award = listed(kAlone),
                                     .AwardTeam = listed(kTeam),
                                     .GradeScore = std::uint32_t(BestOf(player, kAlone)),
                                     .GradeScoreTeam = std::uint32_t(BestOf(player, kTeam))});
}

void Ladder::ClaimGrade(const Player& player, std::uint32_t min, std::uint32_t single) const {
  const Kind kind = single ? kAlone : kTeam;
  const std::vector<Grade> grades = GradesOf(kind);
  const auto grade = std::ranges::find(grades, std::int64_t(min), &Grade::min);
  // `min` must match a grade exactly. The season's best decides, so points lost since then don't
  // matter.
  if (grade == grades.end() || grade->rewards.empty() || BestOf(player, kind) < grade->min) throw Refused(eSign_NotNow);
  Counter claimed = Claimed(player, kind, *grade, Period::Month);
  if (claimed) throw Refused(eSign_NotNow);
  // This mark stops a second claim, and also stops Settle from mailing the same rewards.
  ++claimed;
  player.Give(grade->rewards);
  player.Send(TSM_SEASON_GRADE_AWARD_CHG{.Grade = min, .Single = kind});
}

// Mails the rewards that a player has reached and not claimed.
void Ladder::Settle(const Player& player, std::int64_t ended) const {
  Items rewards;
  for (const Kind kind : {kAlone, kTeam}) {
    // Read for the ended season, as are the claims below, so the new season's score and claims
    // play no part.
    const std::int64_t best = BestOf(player, kind, ended);
    for (const Grade& grade : GradesOf(kind)) {
      Counter claimed = Claimed(player, kind, grade, ended);
      if (grade.rewards.empty() || grade.min > best || claimed) continue;
      // Marked as claimed so that settling the same season again mails nothing twice.
      ++claimed;
      std::ranges::copy(grade.rewards, std::back_inserter(rewards));
    }
  }
  // Rewards of both kinds go into one mail, with equal items added up. Nothing is mailed if no
  // grade is due.
  if (!rewards.empty()) lobby_.Part<Mails>().Send(player.role, {.template_ = kGradeMail, .items = Summed(rewards)});
  lobby_.Part<Scores>().RewardEnded(player.role);
  SendGrades(player);
}

}  // namespace localserver
