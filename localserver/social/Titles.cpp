/*
 * Keeps which titles and decorations players own, wear and show, in the tables title and
 * title_worn. Of is the base: it merges the stored titles that haven't expired with those that
 * follow from last week's scores or have no condition, and Worn, Wear and ChangeLook judge
 * ownership by its result. Expired rows stay stored and are only left out on reading. The methods
 * that change something send nothing, so their callers follow them with Send or SendToAll.
 */
#include "localserver/social/Titles.h"

#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/NeedRow.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Friends.h"
#include "rules/lobby/Errors.h"
#include "tables/hall_themes.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_social.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <set>

namespace localserver {

using namespace PROTO_TITLE;

Titles::Titles(Lobby& lobby) : lobby_(lobby) {
  // The theme rows must be copied into title_worn before their table is dropped. The inserts below
  // name no columns, so they rely on this order: role, title, until, look and role, kind, title,
  // before. An until of 0 means permanently.
  lobby.Tables(
      "theme",
      // Players could only choose the theme of their hall at first.
      {"CREATE TABLE theme (role INTEGER PRIMARY KEY, id INTEGER)",
       "CREATE TABLE title (role INTEGER, title INTEGER, until INTEGER, look INTEGER, PRIMARY KEY (role, title)) "
       "WITHOUT ROWID",
       "CREATE TABLE title_worn (role INTEGER, kind INTEGER, title INTEGER, PRIMARY KEY (role, kind)) WITHOUT ROWID",
       "INSERT INTO title_worn SELECT role, 5, id FROM theme", "DROP TABLE theme",
       // The permanent one that is worn again when the title expires
       "ALTER TABLE title_worn ADD COLUMN before INTEGER NOT NULL DEFAULT 0"});
}

// Whether the player has it permanently.
static bool Lasts(const std::vector<Titles::Record>& all, std::uint32_t title) {
  return std::ranges::any_of(all,
                             [title](const Titles::Record& one) { return one.title_id == title && one.expire == 0; });
}

// Goes through the rows of StdTitle, not the stored ones, so a stored title without a row there is
// left out.
std::vector<Titles::Record> Titles::Of(const Player& player) const {
  std::map<std::uint32_t, Record> given;
  for (const auto& [title, until, look] : player.db.Rows<std::uint32_t, std::uint64_t, std::uint32_t>(
           "SELECT title, until, look FROM title WHERE role = ? AND (until = 0 OR until > ?)", player.role,
           Clock::UnixTime()))
    given[title] = {.title_id = title, .expire = until, .show_id = look};
  const Scores& scores = lobby_.Part<Scores>();
  std::vector<Record> all;
  for (const StdTitle& row : GetMetaDataMap<StdTitle>()) {
    const auto id = std::uint32_t(row.ID);
    const auto own = given.find(id);
    // A stored title takes precedence over a derived one. Titles of the week are never stored: in
    // week 10 the first of week 9 has them until week 11 begins. Rows with neither Task nor
    // TaskComplete belong to everybody.
    if (own != given.end())
      all.push_back(own->second);
    else if (row.Task > 0 && scores.Of(std::uint32_t(row.Task), player.role, lobby_.Week() - 1).place == 1)
      all.push_back({.title_id = id, .expire = std::uint64_t(Scores::WeekBegins(lobby_.Week() + 1))});
    else if (!row.Task && !row.TaskComplete)
      all.push_back({.title_id = id});
    else
      continue;
    // A look without a row, such as the 0 that Give stores, means the title's own look.
    if (!GetMetaData<StdTitle>(all.back().show_id)) all.back().show_id = id;
  }
  return all;
}

// Doesn't change title_worn: a title that has expired stays there and is worn again as soon as the
// player owns it again.
std::vector<Titles::Record> Titles::Worn(const Player& player) const {
  const std::vector<Record> all = Of(player);
  std::vector<Record> worn;
  bool theme = false;
  for (const auto& [kind, title, before] : player.db.Rows<int, std::uint32_t, std::uint32_t>(
           "SELECT kind, title, before FROM title_worn WHERE role = ? ORDER BY kind", player.role)) {
    auto own = std::ranges::find(all, title, &Record::title_id);
    if (own == all.end()) own = std::ranges::find(all, before, &Record::title_id);  // it has expired
    if (own == all.end()) continue;
    worn.push_back(*own);
    theme |= kind == eTitleType_Theme;
  }
  if (!theme) worn.push_back({.title_id = std::uint32_t(kFirstHallTheme), .show_id = std::uint32_t(kFirstHallTheme)});
  return worn;
}

std::vector<std::uint32_t> Titles::WornBy(const Player& player) const {
  std::vector<std::uint32_t> looks;
  for (const Record& one : Worn(player)) looks.push_back(one.show_id);
  return looks;
}

std::uint32_t Titles::ThemeOf(const Player& player) const {
  return player.db
      .First<std::uint32_t>("SELECT title FROM title_worn WHERE role = ? AND kind = ?", player.role,
                            int(eTitleType_Theme))
      .value_or(std::uint32_t(kFirstHallTheme));
}

// Comparing with 0 is only true if there is a row and it is permanent; a missing row passes. So a
// permanent title is never cut short by a timed one.
void Titles::Give(const Player& player, const StdTitle& title, std::int64_t seconds) {
  const auto until =
      player.db.First<std::int64_t>("SELECT until FROM title WHERE role = ? AND title = ?", player.role, title.ID);
  if (until == 0) return;
  // Time that is left is added to: 24 hours on top of 1 remaining hour make 25. If the title has
  // expired or is new, the time counts from now.
  const std::int64_t from = std::max(until.value_or(0), Clock::UnixTime());
  // On conflict only until changes, so a look chosen earlier survives.
  player.db.Run("INSERT INTO title VALUES (?, ?, ?, 0) ON CONFLICT (role, title) DO UPDATE SET until = excluded.until",
                player.role, title.ID, seconds ? from + seconds : 0);
}

// Reads the table instead of using Of, since only permanent ownership counts here: a title held
// for a limited time can still be earned, and GiveEarned then makes it permanent.
std::vector<std::uint32_t> Titles::Earned(const Player& player) const {
  const auto had = player.db.Rows<std::int64_t>("SELECT title FROM title WHERE role = ? AND until = 0", player.role);
  const std::set<std::int64_t> given(had.begin(), had.end());
  std::vector<std::uint32_t> earned;
  for (const StdTitle& row : GetMetaDataMap<StdTitle>()) {
    const auto* condition = row.TaskComplete ? GetMetaData<StdTaskComplete>(row.TaskComplete) : nullptr;
    if (condition && !given.contains(row.ID) &&
        lobby_.Part<TaskCounts>().Ever(player, *condition) >= condition->ConditionP1)
      earned.push_back(std::uint32_t(row.ID));
  }
  return earned;
}

bool Titles::GiveEarned(const Player& player) const {
  const std::vector<std::uint32_t> earned = Earned(player);
  for (const std::uint32_t id : earned)
    player.db.Run("INSERT INTO title VALUES (?, ?, 0, 0) ON CONFLICT (role, title) DO UPDATE SET until = 0",
                  player.role, id);
  return !earned.empty();
}

// All checks come before the first write, so a refused request leaves the worn titles as they
// were.
void Titles::Wear(const Player& player, const std::vector<std::uint32_t>& ids) const {
  const std::vector<Record> all = Of(player);
  std::map<int, std::uint32_t> worn;
  for (const std::uint32_t id : ids) {
    if (!id) continue;  // 0: nothing of this kind
    const bool own = std::ranges::count(all, id, &Record::title_id) > 0;
    // The emplace fails for a second title of the same kind, also if the same id is sent twice.
    if (!own || !worn.emplace(NeedRow<StdTitle>(id).Type, id).second) throw Refused(eRoom_NotForSale);
  }
  // Added after the ownership check, so a stored theme that has expired, or the default one,
  // doesn't make the request fail.
  worn.try_emplace(eTitleType_Theme, ThemeOf(player));  // there is always a theme
  std::map<int, std::uint32_t> permanent;
  // Finds what each kind falls back to, and must run before the rows are deleted. With permanent
  // 101 worn, putting on timed 102 stores 101 as before; changing to timed 103 keeps 101, because
  // 102 doesn't last. When 103 expires, Worn returns 101.
  for (const auto& [kind, title, before] : player.db.Rows<int, std::uint32_t, std::uint32_t>(
           "SELECT kind, title, before FROM title_worn WHERE role = ?", player.role))
    permanent[kind] = Lasts(all, title) ? title : before;
  player.db.Run("DELETE FROM title_worn WHERE role = ?", player.role);
  for (const auto& [kind, id] : worn)
    player.db.Run("INSERT INTO title_worn VALUES (?, ?, ?, ?)", player.role, kind, id,
                  Lasts(all, id) ? 0 : permanent[kind]);
}

// Both titles must be owned permanently and be of the same kind, and the look must differ from the
// current one.
void Titles::ChangeLook(const Player& player, const Record& request) const {
  const std::vector<Record> all = Of(player);
  if (!Lasts(all, request.title_id) || !Lasts(all, request.show_id)) throw Refused(eRoom_NotForSale);
  const auto own = std::ranges::find(all, request.title_id, &Record::title_id);
  const int kind = NeedRow<StdTitle>(request.title_id).Type;
  if (kind != NeedRow<StdTitle>(request.show_id).Type || kind == eTitleType_Theme || kind == eTitleType_Broadcast ||
      own->show_id == request.show_id)
    throw Refused(eRoom_NotForSale);
  // Going back to the title's own look is free.
  const StdOther* price = GetMetaData<StdOther>(OtherRow::TitleLookPrice);
  if (request.show_id != request.title_id && price)
    player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), price->type_int});
  // Inserts because titles that everybody has may have no row yet. Storing until as 0 is right, as
  // the title was found to be permanent above.
  player.db.Run("INSERT INTO title VALUES (?1, ?2, 0, ?3) ON CONFLICT (role, title) DO UPDATE SET look = ?3",
                player.role, request.title_id, request.show_id);
}

// The list of worn titles contains their own ids, not their looks; the looks are in title_list.
void Titles::Send(const Player& player) const {
  TSM_TITLE message{.title_list = Of(player), .can_unlock = Earned(player)};
  for (const Record& one : Worn(player)) message.equip_list.push_back(one.title_id);
  player.Send(std::move(message));
}

void Titles::SendToAll(const Player& player) const {
  Send(player);
  lobby_.Part<Friends>().SendSummary(player);
}

}  // namespace localserver
