#include "tests/rig/OddRequests.h"

#include "base/Format.h"
#include "tables/rows_item.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <map>
#include <set>

namespace {

using namespace localserver;

// Two players with changed games do whatever they can, while a third one looks on: she keeps all that is hers, and
// nobody has less than nothing of anything.
TEST(OddRequestsTest, TakeNothingFromOthersAndLeaveNothingBelowZero) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient vera(world, "Vera"), eve(world, "Eve"), mallory(world, "Mallory");
  const std::vector<Player> players = world.lobby.Online();
  for (const Player& player : players) {
    world.lobby.Do("a rank", [&] { player.SetLevel(60); });
    for (const StdItem& item : GetMetaDataMap<StdItem>())
      if (CurrencyOf(&item) != PROTO_ITEMPACK::CurrencyType_Exp)
        world.lobby.Do("goods", [&] { player.Give({item.id, CurrencyOf(&item) ? 9'000'000 : 5}); });
  }
  vera.Settle();

  const auto columns = [&](const std::string& table) {
    return world.db.Rows<std::string, std::string>("SELECT name, type FROM pragma_table_info(?)", table);
  };
  const auto tables =
      world.db.Rows<std::string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'");
  const auto hers = [&] {
    static const std::set<std::string> kOfBoth = {"friend", "friend_request"};
    std::map<std::string, std::vector<std::string>> all;
    for (const std::string& table : tables) {
      std::string row;
      bool owned = false;
      for (const auto& [name, type] : columns(table))
        row += Format("{0}quote({1})", row.empty() ? "" : " || ',' || ", name), owned |= name == "role";
      if (owned && !kOfBoth.contains(table))
        all[table] = world.db.Rows<std::string>(Format("SELECT {0} FROM {1} WHERE role = ? ORDER BY 1", row, table),
                                                players[0].role);
    }
    return all;
  };
  const auto before = hers();
  ASSERT_FALSE(before.at("equip").empty() || before.at("crew").empty() || before.at("item").empty());

  OddRequests odd(world, 6);
  std::size_t answered = 0;
  for (int i = 0; i < 6000; ++i) {
    const bool first = odd.Below(2) != 0;
    LobbyClient& client = first ? eve : mallory;
    if (const auto request = odd.Next(players[first ? 1 : 2].role)) client.Send(*request);
    if (i % 20) continue;
    clock.Advance(0.05);
    for (LobbyClient* one : {&eve, &mallory, &vera}) {
      one->Settle();
      answered += one->heard.size();
      one->Forget();
    }
  }
  EXPECT_GT(answered, 2000u);
  EXPECT_EQ(world.lobby.Online().size(), 3u);
  EXPECT_EQ(hers(), before);
  for (const std::string& table : tables)
    for (const auto& [name, type] : columns(table))
      if (type == "INTEGER" && table + "." + name != "setting.number" && name != "buyer")
        EXPECT_GE(world.db.First<std::int64_t>(Format("SELECT MIN({0}) FROM {1}", name, table)).value_or(0), 0)
            << table << "." << name;
}

}  // namespace
