/*
 * Adds up points by board, week and role, and works out places from them when asked. Nothing is
 * reset on a new week: the week is part of the key, so it starts without rows while the past ones
 * remain. TakeEnded hands out past results and marks them as taken. Places and Of must order
 * alike, by points and then by the lower role id, so that a player sees the same place in both.
 */
#include "localserver/lobby/WeekScores.h"

#include "localserver/lobby/Lobby.h"

namespace localserver {

WeekScores::WeekScores(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables("week_scores", {"CREATE TABLE week_score (board INTEGER, week INTEGER, role INTEGER, points INTEGER, "
                               "taken INTEGER DEFAULT 0, PRIMARY KEY (board, week, role)) WITHOUT ROWID;"
                               "CREATE INDEX week_score_order ON week_score (board, week, points DESC, role);"
                               "CREATE INDEX week_score_role ON week_score (role, taken, week)"});
}

void WeekScores::Add(std::uint32_t board, RoleId role, std::int64_t points) {
  if (points <= 0) return;
  // The first points of a week insert the row, later ones are added to it: 30 and then 20 leave
  // one row with 50.
  lobby_.db.Run("INSERT INTO week_score (board, week, role, points) VALUES (?, ?, ?, ?) "
                "ON CONFLICT DO UPDATE SET points = points + excluded.points", board, lobby_.Week(), role, points);
}

std::vector<WeekScores::Place> WeekScores::Places(std::uint32_t board, std::uint32_t from, std::uint32_t to) const {
  constexpr std::uint32_t kMost = 100;
  std::vector<Place> places;
  // Places count from 1, so 0 is raised to 1 before 1 is subtracted for the offset. From 11 to 20
  // gives LIMIT 10 OFFSET 10, and the first row found gets place 11. More than 100 places are cut
  // off.
  from = std::max(from, 1u);
  if (to < from) return places;
  for (const auto& [role, points] : lobby_.db.Rows<RoleId, std::uint32_t>(
           "SELECT role, points FROM week_score WHERE board = ? AND week = ? ORDER BY points DESC, role LIMIT ? OFFSET ?",
           board, lobby_.Week(), std::min(to - from + 1, kMost), from - 1))
    places.push_back({from + std::uint32_t(places.size()), role, points});
  return places;
}

WeekScores::Place WeekScores::Of(std::uint32_t board, RoleId role, std::int64_t week) const {
  const auto points = lobby_.db.First<std::uint32_t>(
      "SELECT points FROM week_score WHERE board = ? AND week = ? AND role = ?", board, week, role);
  if (!points) return {.role = role};
  // His place is one more than the number of roles before him: with two better ones and an equal
  // one of lower id, he is fourth.
  const auto better = lobby_.db.First<std::uint32_t>(
      "SELECT COUNT(*) FROM week_score WHERE board = ? AND week = ? AND (points > ? OR (points = ? AND role < ?))", board,
      week, *points, *points, role);
  return {better.value_or(0) + 1, role, *points};
}

std::vector<std::pair<std::uint32_t, WeekScores::Place>> WeekScores::TakeEnded(RoleId role) {
  std::vector<std::pair<std::uint32_t, Place>> ended;
  // The places must be read before the update below, which uses the same condition and would leave
  // nothing to find. The current week is left out, since its points can still change.
  for (const auto& [board, week] : lobby_.db.Rows<std::uint32_t, std::int64_t>(
           "SELECT board, week FROM week_score WHERE role = ? AND taken = 0 AND week < ?", role, lobby_.Week()))
    ended.emplace_back(board, Of(board, role, week));
  lobby_.db.Run("UPDATE week_score SET taken = 1 WHERE role = ? AND taken = 0 AND week < ?", role, lobby_.Week());
  return ended;
}

}  // namespace localserver
