/*
 * Keeps a log of what players won in each draw, in the table "winning". Note adds one row for each
 * item won, trims the draw's log and returns the new entries; Latest reads the entries of one run
 * back. The growing id gives the order and lets a caller ask only for what it hasn't seen.
 */
#include "localserver/economy/Winnings.h"

#include "base/Clock.h"
#include "localserver/lobby/Lobby.h"

namespace localserver {

Winnings::Winnings(Lobby& lobby) : lobby_(lobby) {
  // The index on draw and id serves both the trimming in Note and the ordered reading in Latest.
  lobby.Tables("winnings",
               {"CREATE TABLE winning (id INTEGER PRIMARY KEY AUTOINCREMENT, draw TEXT, run INTEGER, role INTEGER, "
                "item INTEGER, count INTEGER, mark INTEGER, time INTEGER);"
                "CREATE INDEX winning_of_draw ON winning (draw, id)"});
}

std::vector<Winnings::Win> Winnings::Note(const Player& player, std::string_view draw, const GotItems& got,
                                          const About& about) {
  std::vector<Win> wins;
  const std::string name = player.Name();
  const std::int64_t now = Clock::UnixTime();
  for (const GotItem& one : got) {
    lobby_.db.Run("INSERT INTO winning (draw, run, role, item, count, mark, time) VALUES (?, ?, ?, ?, ?, ?, ?)", draw,
                  about.run, player.role, one.item, one.count, about.mark, now);
    wins.push_back({lobby_.db.LastId(), player.role, name, one.item, one.count, about.mark, now});
  }
  // The offset skips the newest kKept rows. With 53 rows it lands on the 51st newest, and that one
  // and the two older ones go. With 50 or fewer the subquery is null and nothing is deleted. All
  // runs of a draw share this limit.
  lobby_.db.Run(
      "DELETE FROM winning WHERE draw = ? AND id <= (SELECT id FROM winning WHERE draw = ? "
      "ORDER BY id DESC LIMIT 1 OFFSET ?)",
      draw, draw, kKept);
  return wins;
}

// Names come from the role table at reading time, so entries show the current name, and those
// without a role row are left out.
std::vector<Winnings::Win> Winnings::Latest(std::string_view draw, std::int64_t run, std::int64_t after) const {
  std::vector<Win> wins;
  for (auto& [id, role, name, item, count, mark, time] :
       lobby_.db.Rows<std::int64_t, RoleId, std::string, std::uint32_t, std::int64_t, std::int64_t, std::int64_t>(
           "SELECT winning.id, winning.role, role.name, item, count, mark, time FROM winning "
           "JOIN role ON role.id = winning.role WHERE draw = ? AND run = ? AND winning.id > ? ORDER BY winning.id",
           draw, run, after))
    wins.push_back({id, role, name, item, count, mark, time});
  return wins;
}

}  // namespace localserver
