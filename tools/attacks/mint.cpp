// Searches for combinations of requests that create goods from nothing:
//
//   attack_mint [SECONDS] [SEED] [OUT]
//
// Two players send all requests of the lobby, while the clock is stopped. Triggers record each row of the database that
// a granted request changes, and mint.py searches the average costs and gains of each kind of request for a cycle that
// returns to its start with a profit. OUT keeps them: `mint.py OUT…` searches those of several runs together. Prints
// how often each request was granted, with its time, requests that take goods from other players, and balances below 0.
#include "tests/rig/LobbyClient.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"
#include "tools/attacks/RealTime.h"

#include <nlohmann/json.hpp>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <set>
#include <string>
#include <vector>

using namespace localserver;

namespace {

// How the rows of a table are counted: `what` names the thing and `amount` its number. With `steps`, a player owns all
// levels up to that of the row. The rows of tables that aren't listed are counted one by one.
struct Thing {
  // `letter` is the first word of the thing's name in the book. If it is empty, the name is made
  // of the table and the contents of the whole row.
  std::string table, letter;
  std::vector<std::string> what;
  // Without `amount` a row counts as 1. With `steps`, the column named here holds the level.
  std::string amount = "", steps = "";
};
// A table may stand here several times, and a row is then booked once for each entry. A crew
// member who gains a level is one `crew` thing less and another one more, while `crewexp` follows
// the experience.
const std::vector<Thing> kThings = {{"money", "money", {"currency"}, "amount"},
                                    {"item", "item", {"item"}, "count"},
                                    {"tally", "tally", {"name", "period"}, "count"},
                                    {"vehicle", "vehicle", {"vehicle"}, "", "rank"},
                                    {"part", "part", {"part"}, "", "rank"},
                                    {"equip", "equip", {"kind", "rank", "level"}},
                                    {"advance_part", "advance", {"kind", "rank"}},
                                    {"crew", "crew", {"member", "level", "stage"}},
                                    {"crew", "crewexp", {"member", "level", "stage"}, "exp"},
                                    {"command_piece", "piece", {"kind", "level", "step"}},
                                    {"commander", "commander", {"id", "level", "rank"}},
                                    {"commander", "commanderexp", {"id", "level", "rank"}, "exp"},
                                    {"commander", "commanderfailed", {"id", "rank"}, "failed"},
                                    {"friendship", "friendship", {"member"}, "points"},
                                    {"study", "study", {"vehicle", "node"}, "", "level"},
                                    {"science", "science", {"page", "skill"}, "", "level"},
                                    {"science_point", "point", {"page", "tier"}, "points"},
                                    {"research", "research", {"id"}, "", "level"},
                                    {"research", "researchexp", {"id"}, "exp"},
                                    {"vehicle_skill", "ability", {"vehicle", "skill"}, "", "level"},
                                    {"blueprint", "blueprint", {"id"}, "", "level"},
                                    {"blueprint_skill", "blueskill", {"id"}, "", "level"},
                                    {"strategy", "strategy", {"page", "skill"}},
                                    {"paint", "paint", {"paint"}},
                                    {"title", "title", {"title"}},
                                    {"science_page", "page", {"page"}},
                                    {"shop_bought", "bought", {"buyer", "goods"}, "count"}};
// Tables whose rows are worth nothing.
const std::set<std::string> kNothing = {
    "equip_skill", "equip_forge", "advance_attribute", "paint_worn", "paint_look",   "title_worn",
    "science_use", "chat",        "chat_heard",        "last_seen",  "charge_order", "setting",
    "guild_log",   "picture",     "strategy_page",     "winning",    "last_battle"};
// Requests with random results, of which the averages count.
const std::set<std::string> kByChance = {"15/CM_ITEM_USE",
                                         "21/CM_LOTTERY_REQUEST",
                                         "82/CM_LOTTERY_REQUEST",
                                         "82/CM_PRESENT_GIFT",
                                         "38/CM_SALVAGE_REQUEST",
                                         "104/CM_WELFARE_RANDOM",
                                         "56/CM_COMMANDER_RANK_UP",
                                         "25/CM_ACTIVITY_MEDAL",
                                         "25/CM_ACTIVITY_LUCKY_REWARD",
                                         "59/CM_SNATCH_TREASURE_LOTTERY",
                                         "36/CM_SHOOT",
                                         "31/CM_OPEN_REQUEST",
                                         "68/CM_GASHAPON_PLAY"};

// Triggers that write each change of a row into temp.change.
void KeepBook(Database& db) {
  // SQLite runs delete triggers for rows that a REPLACE pushes out only if recursive triggers are
  // on. Without them the old row would never be subtracted, and each replacement would look like a
  // gain. The table is temporary, as are the triggers, since a trigger of the main database can't
  // write into another one.
  db.Execute("PRAGMA recursive_triggers = ON; CREATE TEMP TABLE change (thing TEXT, role INTEGER, amount INTEGER)");
  int triggers = 0;
  for (const std::string& table :
       db.Rows<std::string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'")) {
    if (kNothing.contains(table)) continue;
    // SQL that joins the contents of a row to a text. quote() turns NULL into the word NULL, where
    // a bare NULL would make the whole text NULL. `id` is left out, so that equal rows with
    // different ids are the same thing, and `role` has its own column in the book.
    std::string all;
    bool owned = false;
    for (const std::string& column : db.Rows<std::string>("SELECT name FROM pragma_table_info(?)", table)) {
      owned |= column == "role";
      if (column != "role" && column != "id") all += " || ' ' || quote(@." + column + ")";
    }
    std::vector<Thing> rows;
    std::ranges::copy_if(kThings, std::back_inserter(rows), [&](const Thing& one) { return one.table == table; });
    if (rows.empty()) rows.push_back({table, "", {}});
    // Rows without a role are booked for owner 0, which main adds to the player who sent the
    // request.
    const std::string owner = owned ? "@.role" : "0";
    // Builds the trigger's statements for one side of a change. Column names are written as
    // @.column, and each @ becomes NEW or OLD at the end. The sign is empty for what appears and
    // "-" for what goes, so an item row with count 3 that is deleted gives -3.
    const auto write = [&](const std::string& row, const std::string& sign) {
      std::string text;
      for (const Thing& one : rows) {
        std::string what = one.letter.empty() ? "'row " + table + "'" + all : "'" + one.letter + "'";
        for (const std::string& column : one.what) what += " || ' ' || @." + column;
        const std::string amount = one.amount.empty() ? "1" : "@." + one.amount;
        constexpr int kMostSteps = 10;  // triggers can't loop
        if (one.steps.empty())
          text += "INSERT INTO change VALUES (" + what + ", " + owner + ", " + sign + amount + ");";
        // One statement for each level from 0 to 10 that the row has reached. Going from rank 2 to
        // 3 subtracts steps 0 to 2 and adds steps 0 to 3, so only +1 of `step 3` remains. Levels
        // above 10 add no further steps.
        for (int step = 0; !one.steps.empty() && step <= kMostSteps; ++step)
          text += "INSERT INTO change SELECT " + what + " || ' step " + std::to_string(step) + "', " + owner + ", " +
                  sign + "1 WHERE @." + one.steps + " >= " + std::to_string(step) + ";";
      }
      // The search goes on from the replaced place, which no longer holds an @.
      for (std::size_t at = 0; (at = text.find('@', at)) != text.npos;) text.replace(at, 1, row);
      return text;
    };
    const std::string name = "temp.t" + std::to_string(++triggers);
    db.Execute("CREATE TRIGGER " + name + "i AFTER INSERT ON main." + table + " BEGIN " + write("NEW", "") + " END");
    db.Execute("CREATE TRIGGER " + name + "d AFTER DELETE ON main." + table + " BEGIN " + write("OLD", "-") + " END");
    // An update books the old row as lost and the new one as gained. Once summed, what stayed the
    // same cancels out: gold that goes from 1000 to 970 leaves -30.
    db.Execute("CREATE TRIGGER " + name + "u AFTER UPDATE ON main." + table + " BEGIN " + write("OLD", "-") +
               write("NEW", "") + " END");
  }
}

// All requests with the same costs and gains; if the gains are random, with the same costs.
struct Kind {
  long count = 0;
  // `all` holds sums, which WriteKinds divides by `count`.
  std::map<std::string, double> all, least;  // least: the smallest gain
  void Add(const std::map<std::string, double>& change) {
    // A thing that this request didn't change counts as 0 here, so a gain that sometimes fails to
    // come has a smallest gain of at most 0.
    for (auto& [thing, amount] : least)
      if (!change.contains(thing)) amount = std::min(amount, 0.0);
    for (const auto& [thing, amount] : change) {
      all[thing] += amount;
      // A thing that first appears after other requests was 0 in those, so its least starts at 0
      // or below. Gains of 5, nothing and 8 give a least of 0. `count` must still be the number of
      // earlier requests here, which is why it is raised last.
      const auto [known, first] = least.try_emplace(thing, count ? std::min(amount, 0.0) : amount);
      if (!first) known->second = std::min(known->second, amount);
    }
    ++count;
  }
};

// The requests of one kind.
struct Served {
  // Both `changed` and `unchanged` requests were granted; `sum` and `longest` cover those and
  // leave out refused ones.
  long changed = 0, unchanged = 0, refused = 0;
  double sum = 0, longest = 0;  // ms
};

// Writes one JSON object per line, with the average change of each thing and its smallest one.
void WriteKinds(const std::string& file, const std::map<std::string, Kind>& kinds) {
  std::ofstream out(file);
  for (const auto& [key, kind] : kinds) {
    // Cutting at 300 bytes can split a UTF-8 character. The error handler given to dump replaces
    // such remains, where the strict one would throw.
    nlohmann::json line = {{"key", key.substr(0, 300)}, {"count", kind.count}};
    for (const auto& [thing, amount] : kind.all) line["change"][thing] = amount / double(kind.count);
    for (const auto& [thing, amount] : kind.least) line["least"][thing] = amount;
    out << line.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace) << "\n";
  }
}

void PrintServed(const std::map<std::string, Served>& served) {
  std::puts("changed something, nothing, refused; ms for a granted one, and for the longest:");
  for (const auto& [name, one] : served)
    std::printf("  %-52s %7ld %7ld %7ld %8.2f %8.2f\n", name.c_str(), one.changed, one.unchanged, one.refused,
                one.sum / double(std::max(1l, one.changed + one.unchanged)), one.longest);
}

// Looks at the smallest value of each column declared INTEGER and returns how many are negative.
// No value, as from an empty table, counts as 0. The column `buyer` and the table `setting` are
// left out whatever they hold.
int PrintNumbersBelowZero(Database& db) {
  int found = 0;
  for (const auto& [table, column] :
       db.Rows<std::string, std::string>("SELECT m.name, c.name FROM sqlite_master m, pragma_table_info(m.name) c "
                                         "WHERE m.type = 'table' AND c.type = "
                                         "'INTEGER' AND m.name NOT LIKE 'sqlite%'"))
    if (column != "buyer" && table != "setting" &&
        db.First<std::int64_t>("SELECT MIN(" + column + ") FROM " + table).value_or(0) < 0) {
      ++found;
      std::printf("BELOW 0: %s.%s\n", table.c_str(), column.c_str());
    }
  return found;
}

}  // namespace

int main(int count, char** texts) {
  const double seconds = count > 1 ? std::atof(texts[1]) : 60;
  const auto seed = std::uint32_t(count > 2 ? std::atoi(texts[2]) : 1);
  const TempFolder folder("attack_mint");
  const std::string changes = count > 3 ? std::string(texts[3]) : (folder / "changes").string();
  UseTables();
  // Measured in real time, because the clock that the server sees moves only when it is advanced
  // below.
  const double end = RealTime() + seconds;
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {.seed = seed});
  Database& db = world.db;
  // Eve does nothing. She is the first, since before.txt makes the third player the veteran of the second.
  LobbyClient eve(world, "Eve"), ann(world, "Ann"), bob(world, "Bob");
  const std::vector<Player> players = world.lobby.Online();
  OddRequests odd(world, seed);
  for (const Player& player : players) odd.Prepare(player);
  // Comes after the first preparations, so that the goods they hand out aren't booked.
  KeepBook(db);

  std::map<std::string, Kind> kinds;
  std::map<std::string, Served> served;
  std::map<std::string, long> thefts;
  long requests = 0;
  while (RealTime() < end) {
    // Lets the clients take their messages and drop them, which would otherwise pile up over the
    // whole run.
    if (++requests % 50 == 0)
      for (LobbyClient* client : {&ann, &bob, &eve}) {
        client->Turn();
        client->Forget();
      }
    if (requests % 10'000 == 0)
      for (const Player& player : players) odd.Prepare(player);
    // A day passes, so that what can be had once a day can be asked for again.
    if (requests % 40'000 == 0) clock.Advance(86'400);
    // Index 1 or 2, which is Ann or Bob; Eve at index 0 sends nothing.
    const Player& player = players[1 + odd.Below(2)];
    const auto request = odd.Next(player.role, false);
    if (!request) continue;
    const std::string name = odd.NameOf(*request);
    // Also removes what preparations, the clock and refused requests have booked since the last
    // granted one, so that the book holds this request alone.
    db.Run("DELETE FROM temp.change");
    const double start = RealTime();
    const bool granted = odd.Try(player.role, *request).granted;
    Served& record = served[name];
    if (!granted) {
      ++record.refused;
      continue;
    }
    const double took = (RealTime() - start) * 1000;
    record.sum += took;
    record.longest = std::max(record.longest, took);
    // What the sender gains and loses, including rows without an owner. What others gain isn't
    // kept, and what they lose counts as taken from them, except for whole rows and tallies.
    std::map<std::string, double> change;
    for (const auto& [thing, owner, amount] : db.Rows<std::string, RoleId, std::int64_t>(
             "SELECT thing, role, SUM(amount) FROM temp.change GROUP BY thing, role HAVING SUM(amount) <> 0"))
      if (owner == player.role || !owner)
        change[thing] += double(amount);
      else if (amount < 0 && !thing.starts_with("row ") && !thing.starts_with("tally "))  // such as an ended friendship
        ++thefts[name + ": " + thing.substr(0, 60)];
    ++(change.empty() ? record.unchanged : record.changed);
    if (change.empty()) continue;
    // Costs are always part of the key, and gains only if the request isn't left to chance. A
    // purchase thus gets a key such as "name | item 5 1 | money 1 -30", while all draws at the
    // same price share one key and are averaged.
    std::string key = name;
    for (const auto& [thing, amount] : change)
      if (amount < 0 || !kByChance.contains(name)) key += " | " + thing + " " + std::to_string(std::int64_t(amount));
    kinds[key].Add(change);
  }

  WriteKinds(changes, kinds);
  PrintServed(served);
  for (const std::string& line : odd.NeverGranted())  // requests for battles aren't sent
    if (line.find(": refused") != line.npos) std::printf("NEVER GRANTED %s\n", line.c_str());
  for (const auto& [what, times] : thefts) std::printf("TAKES FROM ANOTHER PLAYER %6ld %s\n", times, what.c_str());
  const int belowZero = PrintNumbersBelowZero(db);
  // Without this, the output of the script could appear before the lines above when the output
  // goes to a file or pipe.
  std::fflush(stdout);
  // Any result other than 0 counts as a find, which includes a script that couldn't run.
  const bool mints = std::system(("python3 tools/attacks/mint.py " + changes).c_str()) != 0;
  std::printf("%ld requests, %zu kinds of changes: %s, %zu take from others, %d balances below 0\n", requests,
              kinds.size(), mints ? "SOMETHING COMES FROM NOTHING" : "nothing comes from nothing", thefts.size(),
              belowZero);
  return mints || !thefts.empty() || belowZero > 0;
}
