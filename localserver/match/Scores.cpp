/*
 * Keeps points in one table with a row for each board, period and participant, and counts places
 * from it in each query instead of storing them. Points go into the board's current period; when
 * its number grows, the old rows stay as the final ranking. For boards with a mail, rewards are
 * sent when `RewardEnded` is called for a role, or at the latest when the hourly `DropOld` deletes
 * the period. `taken` keeps the two from paying twice.
 */
#include "localserver/match/Scores.h"

#include "base/LocalTime.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/social/Mails.h"
#include "rules/activities/RankPrize.h"

#include <ctime>

namespace localserver {

namespace {

std::int64_t Midnight(int year, int month, int day) {  // local time; `month` and `day` may be outside of their range
  std::tm date{};
  date.tm_year = year - 1900;
  date.tm_mon = month;
  date.tm_mday = day;
  return Clock::TimeOf(date);
}

}  // namespace

Scores::Scores(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables("week_scores", {"CREATE TABLE week_score (board INTEGER, week INTEGER, role INTEGER, points INTEGER, "
                               "taken INTEGER DEFAULT 0, PRIMARY KEY (board, week, role)) WITHOUT ROWID;"
                               "CREATE INDEX week_score_order ON week_score (board, week, points DESC, role);"
                               "CREATE INDEX week_score_role ON week_score (role, taken, week)",
                               "ALTER TABLE week_score RENAME TO score;"
                               "ALTER TABLE score RENAME COLUMN week TO period;"
                               "ALTER TABLE score RENAME COLUMN role TO who",
                               // The pageant uses board 107 now, so the guilds' collection has moved.
                               "UPDATE score SET board = board + 100 WHERE board IN (107, 108)"});
  lobby.schedule.Every(Clock::kHour, [this] { DropOld(); });
  lobby.OnDelete([this](Player& player) {
    for (const auto& [board, about] : boards_) {
      if (about.guilds) continue;
      // In ended periods, the place before the last one would otherwise become the last, and lose its reward.
      const std::int64_t from = about.mail ? about.period() : 0;
      lobby_.db.Run("DELETE FROM score WHERE board = ? AND who = ? AND period >= ?", board, player.role, from);
    }
  });
}

std::int64_t Scores::Period(std::uint32_t board) const {
  const auto found = boards_.find(board);
  // Boards without a period count in period 0 forever, and `DropOld` skips them.
  return found == boards_.end() || !found->second.period ? 0 : found->second.period();
}

const Scores::Order* Scores::OrderOf(std::uint32_t board) const {
  const auto found = boards_.find(board);
  // `places` stands for both callbacks: an order must also have `of`, which `ScoreFeature` calls
  // without a check.
  return found == boards_.end() || !found->second.order.places ? nullptr : &found->second.order;
}

std::int64_t Scores::Month() { return MonthOf(Clock::UnixTime()); }
std::int64_t Scores::MonthOf(std::int64_t time) {
  const std::tm date = Clock::LocalDate(time);
  // January 2024 is 2024 * 12 + 0 = 24288, which `MonthBegins` splits into year 2024 and month 0
  // again.
  return (date.tm_year + 1900) * 12 + date.tm_mon;
}
std::int64_t Scores::MonthBegins(std::int64_t month) { return Midnight(int(month / 12), int(month % 12), 1); }
// Weeks begin on Mondays: week 1 gives day 1 * 7 - 3 + 1 = 5, and 5 January 1970 was a Monday.
// Later weeks give days far beyond January, which the conversion carries into the right month and
// year.
std::int64_t Scores::WeekBegins(std::int64_t week) { return Midnight(1970, 0, int(week * 7 - 3) + 1); }

void Scores::Add(std::uint32_t board, std::int64_t who, std::int64_t points) {
  if (points <= 0) return;
  lobby_.db.Run(
      "INSERT INTO score (board, period, who, points) VALUES (?, ?, ?, ?) "
      "ON CONFLICT DO UPDATE SET points = points + excluded.points",
      board, Period(board), who, points);
}

void Scores::Set(std::uint32_t board, std::int64_t who, std::int64_t points) {
  if (points <= 0)
    lobby_.db.Run("DELETE FROM score WHERE board = ? AND period = ? AND who = ?", board, Period(board), who);
  else
    lobby_.db.Run(
        "INSERT INTO score (board, period, who, points) VALUES (?, ?, ?, ?) "
        "ON CONFLICT DO UPDATE SET points = excluded.points",
        board, Period(board), who, points);
}

std::vector<Scores::Place> Scores::Places(std::uint32_t board, std::uint32_t from, std::uint32_t to,
                                          std::int64_t period) const {
  std::vector<Place> places;
  from = std::max(from, 1u);
  if (to < from) return places;
  // Places 11 to 20 are LIMIT 10 OFFSET 10. Equal points are ordered by `who`, and `Of` must count
  // in the same way, or a player's own place would differ from the list.
  for (const auto& [who, points] : lobby_.db.Rows<std::int64_t, std::uint32_t>(
           "SELECT who, points FROM score WHERE board = ? AND period = ? ORDER BY points DESC, who LIMIT ? OFFSET ?",
           board, period, std::min(to - from + 1, kPage), from - 1))
    places.push_back({from + std::uint32_t(places.size()), who, points});
  return places;
}

Scores::Place Scores::Of(std::uint32_t board, std::int64_t who, std::int64_t period) const {
  const auto points = lobby_.db.First<std::uint32_t>(
      "SELECT points FROM score WHERE board = ? AND period = ? AND who = ?", board, period, who);
  if (!points) return {.who = who};
  // With 50 points for role 3 and 40 for roles 7 and 9, role 9 has two better entries and gets
  // place 3.
  const auto better = lobby_.db.First<std::uint32_t>(
      "SELECT COUNT(*) FROM score WHERE board = ? AND period = ? AND (points > ? OR (points = ? AND who < ?))", board,
      period, *points, *points, who);
  return {better.value_or(0) + 1, who, *points};
}

bool Scores::IsLast(std::uint32_t board, std::uint32_t place, std::int64_t period) const {
  const auto count =
      lobby_.db.First<std::uint32_t>("SELECT COUNT(*) FROM score WHERE board = ? AND period = ?", board, period);
  return place >= count;
}

void Scores::Reward(RoleId role, std::uint32_t board, std::uint32_t place, std::uint32_t mail) const {
  const Items prize = RankPrize::Of(board, place);
  if (!prize.empty())
    lobby_.Part<Mails>().Send(role, {.template_ = mail, .params = {std::to_string(place)}, .items = prize});
}

void Scores::RewardEnded(std::uint32_t board, std::int64_t who, std::int64_t ended) const {
  const std::uint32_t place = Of(board, who, ended).place;
  if (!IsLast(board, place, ended)) Reward(who, board, place, boards_.at(board).mail);
}

void Scores::RewardEnded(RoleId role) {
  for (const auto& [board, about] : boards_) {
    if (!about.mail) continue;
    // Read once for both statements, so that a period that ends in between isn't marked as taken
    // without its reward.
    const std::int64_t now = about.period();
    for (const std::int64_t ended : lobby_.db.Rows<std::int64_t>(
             "SELECT period FROM score WHERE board = ? AND who = ? AND taken = 0 AND period < ?", board, role, now))
      RewardEnded(board, role, ended);
    // The rows are only marked, since the places of the others are still counted from them.
    lobby_.db.Run("UPDATE score SET taken = 1 WHERE board = ? AND who = ? AND taken = 0 AND period < ?", board, role,
                  now);
  }
}

void Scores::DropOld() const {
  for (const auto& [board, about] : boards_) {
    if (!about.period) continue;
    // The offset counts periods that have rows, not numbers: with 3 kept and the ended periods 9,
    // 8, 6 and 2, only 2 is dropped. SQLite needs a LIMIT before OFFSET, and -1 means none.
    for (const std::int64_t old : lobby_.db.Rows<std::int64_t>(
             "SELECT DISTINCT period FROM score WHERE board = ? AND period < ? ORDER BY period DESC LIMIT -1 OFFSET ?",
             board, about.period(), about.kept)) {
      // No row may go before all mails of the period are sent, as each place is counted from the
      // rows of the others.
      if (about.mail)
        for (const std::int64_t who : lobby_.db.Rows<std::int64_t>(
                 "SELECT who FROM score WHERE board = ? AND period = ? AND taken = 0", board, old))
          RewardEnded(board, who, old);
      lobby_.db.Run("DELETE FROM score WHERE board = ? AND period = ?", board, old);
    }
  }
}

}  // namespace localserver
