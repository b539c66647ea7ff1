// A later version of the game has no row any more for something that players own, such as a vehicle or an item.
#include "base/Guard.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Tables.h"

#include <set>
#include <string>
#include <vector>

namespace removed_rows_test {

using namespace localserver;

// Columns with the ids of rows. The others of the table are copied from something that the player has.
struct Owned {
  const char *table, *column;
};
// A table with two such columns stands here twice, as paint_worn does with paint and before, so
// that each of them gets a missing id while the other keeps a copied value.
constexpr Owned kOwned[] = {{"vehicle", "vehicle"},     {"part", "part"},
                            {"vehicle_skill", "skill"}, {"equip", "kind"},
                            {"equip_skill", "skill"},   {"equip_forge", "attribute"},
                            {"advance_part", "kind"},   {"advance_attribute", "number"},
                            {"item", "item"},           {"crew", "member"},
                            {"commander", "id"},        {"command_piece", "kind"},
                            {"paint", "paint"},         {"paint_worn", "paint"},
                            {"paint_look", "look"},     {"title", "title"},
                            {"title_worn", "title"},    {"blueprint", "id"},
                            {"blueprint_skill", "id"},  {"science", "skill"},
                            {"research", "id"},         {"strategy", "skill"},
                            {"study", "node"},          {"study_task", "task"},
                            {"achievement", "id"},      {"friendship", "member"},
                            {"surplus", "goods"},       {"fund", "fund"},
                            {"card", "name"},           {"winning", "item"},
                            {"medal_box", "item"},      {"career_vehicle", "vehicle"},
                            {"paint_worn", "before"},   {"title_worn", "before"}};

// The exception report below captures nothing and reaches its list through this variable.
std::vector<std::string> sFaults;

TEST(RemovedRows, TakeNothingElseFromTheirOwners) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  ann.comparesMeanings = false;
  const localserver::Player player = world.lobby.Online().front();
  OddRequests odd(world, 3);
  odd.Prepare(player);
  ann.Settle();
  // Logs in again and returns the type and number of each message received, such as "12/3".
  const auto enter = [&] {
    clock.Advance(60);
    ann.Login();
    ann.Enter();
    ann.Settle();
    std::multiset<std::string> sent;
    for (const MessageObject& one : ann.received) sent.insert(Format("{0}/{1}", one.CmdType, one.Cmd));
    return sent;
  };
  // The result is dropped, so that what only the first of these logins brings isn't expected of
  // the last one.
  enter();
  const auto before = enter();
  for (const auto& [table, column] : kOwned) {
    std::string columns, copied, invented;
    // SQLite gives each column's name and its place in the primary key, which is 0 for columns
    // outside the key.
    for (const auto& [name, isKey] :
         world.db.Rows<std::string, int>("SELECT name, pk FROM pragma_table_info(?)", table)) {
      const char* const between = columns.empty() ? "" : ", ";
      // A key named id gets NULL, for which SQLite picks a free number, unless the id itself is
      // what has to be unknown, as for commander.
      const bool isId = name == column, generated = name == "id" && isKey && !isId;
      columns += between + name;
      // For columns id, item and count with item under test, this would become "NULL, 99999999,
      // count", and the invented row "NULL, 99999999, 1".
      copied += between + (isId ? "99999999" : generated ? "NULL" : name);
      invented += between + std::string(isId ? "99999999" : generated ? "NULL" : "1");
    }
    // An empty table has no row to copy, hence the second statement, which fills the other columns
    // with 1.
    if (!world.db.Run(Format("INSERT OR REPLACE INTO {0} ({1}) SELECT {2} FROM {0} LIMIT 1", table, columns, copied)))
      world.db.Run(Format("INSERT INTO {0} ({1}) VALUES ({2})", table, columns, invented));
  }
  // Faults count from here on, so that only the login with the unknown rows is judged.
  sFaults.clear();
  SetExceptionReport([](std::string_view context, std::string_view what) {
    sFaults.push_back(std::string(context) + ": " + std::string(what));
  });
  const auto after = enter();
  SetExceptionReport(nullptr);
  for (const std::string& fault : sFaults) ADD_FAILURE() << fault;
  // As a set, each kind of message has to come at least once; how often it comes doesn't matter.
  for (const std::string& message : std::set(before.begin(), before.end()))
    EXPECT_TRUE(after.contains(message)) << message << " is missing";
}

}  // namespace removed_rows_test
