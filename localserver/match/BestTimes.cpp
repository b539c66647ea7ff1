/*
 * Keeps one row per board and role in best_time and turns the rows into ranked places. The static
 * functions build a board's name, Note writes under that name, and Places and Of read it back.
 * Both reads rank by time and then by role, so a player's own place agrees with the list. Nothing
 * is cached here: each call goes to the database.
 */
#include "localserver/match/BestTimes.h"

#include "localserver/lobby/Lobby.h"

namespace localserver {

BestTimes::BestTimes(Lobby& lobby) : db_(lobby.db) {
  // The second entry moves old race tallies to the names that Race builds: "race12" loses its
  // first four letters and becomes board "race 12", with vehicle 0 because the tally held none.
  lobby.Tables("best_times", {"CREATE TABLE best_time (board TEXT, role INTEGER, seconds INTEGER, vehicle INTEGER, "
                              "PRIMARY KEY (board, role)) WITHOUT ROWID;"
                              "CREATE INDEX best_time_order ON best_time (board, seconds, role)",
                              "ALTER TABLE best_time RENAME COLUMN seconds TO time;"
                              "INSERT OR IGNORE INTO best_time SELECT 'race ' || substr(name, 5), role, count, 0 FROM "
                              "tally WHERE name GLOB 'race[0-9]*' AND count > 0;"
                              "DELETE FROM tally WHERE name GLOB 'race[0-9]*'",
                              // Deleted accounts once stayed in these lists, which never end.
                              "DELETE FROM best_time WHERE role NOT IN (SELECT id FROM role)"});
  lobby.OnDelete([](Player& player) { player.db.Run("DELETE FROM best_time WHERE role = ?", player.role); });
}

// These names are stored as keys, so rows written under another format would no longer be found.
// The spaces keep numbers apart: mode 1 with difficulty 12 differs from mode 11 with difficulty 2.
std::string BestTimes::Pve(std::uint32_t matchMode, std::uint32_t difficulty) {
  return "pve " + std::to_string(matchMode) + " " + std::to_string(difficulty);
}
std::string BestTimes::Tower(std::uint32_t level, std::int64_t season) {
  return "tower " + std::to_string(level) + " " + std::to_string(season);
}

std::string BestTimes::Race(std::uint32_t map) { return "race " + std::to_string(map); }

// Only a strictly smaller time replaces the stored one, and the vehicle changes with it. After 90,
// a 95 or another 90 changes nothing, while 85 replaces both time and vehicle.
void BestTimes::Note(const std::string& board, RoleId role, std::int64_t time, std::uint32_t vehicle) {
  db_.Run(
      "INSERT INTO best_time VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET time = excluded.time, "
      "vehicle = excluded.vehicle WHERE excluded.time < time",
      board, role, time, vehicle);
}

// A `from` of 0 counts as 1, an inverted range gives an empty list, and at most 200 rows are
// returned. For 11 to 20 the query skips 10 rows and reads 10, and the first gets place 11.
std::vector<BestTimes::Time> BestTimes::Places(const std::string& board, std::uint32_t from, std::uint32_t to) {
  constexpr std::uint32_t kMost = 200;
  std::vector<Time> places;
  from = std::max(from, 1u);
  if (to < from) return places;
  for (const auto& [role, time, vehicle] : db_.Rows<RoleId, std::uint32_t, std::uint32_t>(
           "SELECT role, time, vehicle FROM best_time WHERE board = ? ORDER BY time, role LIMIT ? OFFSET ?", board,
           std::min(to - from + 1, kMost), from - 1))
    places.push_back({from + std::uint32_t(places.size()), role, time, vehicle});
  return places;
}

BestTimes::Time BestTimes::Of(const std::string& board, RoleId role) {
  const auto own = db_.First<std::uint32_t, std::uint32_t>(
      "SELECT time, vehicle FROM best_time WHERE board = ? AND role = ?", board, role);
  // Place stays 0 for a player without a time on this board.
  if (!own) return {.role = role};
  const auto [time, vehicle] = *own;
  // Counts the rows that come before the player's in the order of Places. Equal times are split by
  // the lower role, so no two players share a place.
  const auto better = db_.First<std::uint32_t>(
      "SELECT COUNT(*) FROM best_time WHERE board = ? AND (time < ? OR (time = ? AND role < ?))", board, time, time,
      role);
  return {better.value_or(0) + 1, role, time, vehicle};
}

}  // namespace localserver
