#include "tests/rig/OddRequests.h"

#include "base/Format.h"
#include "localserver/economy/Fuel.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROLE.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace {

using namespace localserver;

// Two players with modified clients send random requests, while a third one does nothing: the third one must keep
// everything they own, and no amount may become negative. Returns whether all requests have been granted by now.
bool Attack(std::uint32_t seed, const std::shared_ptr<OddRequests::Seen>& seen) {
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient vera(world, "Vera"), eve(world, "Eve"), mallory(world, "Mallory");
  const std::vector<Player> players = world.lobby.Online();
  OddRequests odd(world, seed, seen);
  odd.Prepare(players[0]);
  vera.Settle();

  const auto columns = [&](const std::string& table) {
    return world.db.Rows<std::string, std::string>("SELECT name, type FROM pragma_table_info(?)", table);
  };
  const auto tables =
      world.db.Rows<std::string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'");
  const auto hers = [&] {
    static const std::set<std::string> kOfBoth = {"friend", "friend_request", "chat_heard"};
    std::map<std::string, std::vector<std::string>> all;
    for (const std::string& table : tables) {
      std::string row;
      bool owned = false;
      for (const auto& [name, type] : columns(table)) {
        row += Format("{0}quote({1})", row.empty() ? "" : " || ',' || ", name);
        owned |= name == "role";
      }
      if (owned && !kOfBoth.contains(table))
        all[table] = world.db.Rows<std::string>(Format("SELECT {0} FROM {1} WHERE role = ? ORDER BY 1", row, table),
                                                players[0].role);
    }
    return all;
  };
  const auto before = hers();
  EXPECT_FALSE(before.at("equip").empty() || before.at("crew").empty() || before.at("item").empty());

  std::size_t answered = 0;
  const auto isMark = [](const MessageObject& one) {
    return one.Is(PROTO_CMD_TYPE::CMD_TYPE_ROLE, PROTO_ROLE::SM_NO_ROLE);
  };
  const auto settle = [&answered](LobbyClient& one) {
    one.Settle();
    answered += one.received.size();
    return std::exchange(one.received, {});
  };
  for (int i = 0; i < 6000; ++i) {
    const bool fights = i % 4 == 0;  // players who wait for a battle or fight can't do much else
    const Player& sender = players[fights ? 1 : 2];
    if (const auto request = odd.Next(sender.role, fights)) {
      const bool awaits = odd.AwaitsAnswer(*request);
      // What comes after it is the answer. To wait until all earlier messages have come would take most of the time.
      if (awaits) sender.Send(PROTO_CMD_TYPE::CMD_TYPE_ROLE, PROTO_ROLE::SM_NO_ROLE);
      if (odd.Try(sender.role, *request).granted && awaits) {
        const std::vector<MessageObject> all = settle(fights ? eve : mallory);
        const auto mark = std::find_if(all.rbegin(), all.rend(), isMark);
        EXPECT_NE(mark, all.rend());
        odd.SeeAnswers(*request, {mark.base(), all.end()});
      }
    }
    if (i % 5000 == 0)
      for (const Player& one : {players[1], players[2]}) odd.Prepare(one);
    if (i % 20) continue;
    clock.Advance(0.02);
    for (LobbyClient* one : {&eve, &mallory, &vera}) settle(*one);
  }
  EXPECT_GT(answered, 2000u);
  EXPECT_EQ(world.lobby.Online().size(), 3u);
  // The exception: whoever ends a friendship lets the last gift of fuel arrive by mail, as one of the day's ten.
  const auto byMail = world.db.Run("DELETE FROM mail WHERE role = ? AND template = ? AND items = ?", players[0].role,
                                   kUnclaimedMail, Format("{0}|5", Fuel::Item()));
  EXPECT_EQ(byMail, players[0].Tally("friend.gifts", Period::Day));
  EXPECT_LE(byMail, 10);
  world.db.Run("DELETE FROM tally WHERE role = ? AND name = 'friend.gifts'", players[0].role);
  const auto now = hers();
  for (const auto& [table, rows] : before) EXPECT_THAT(now.at(table), testing::ContainerEq(rows)) << table;
  constexpr std::int64_t kLongestText = 2000;  // so that nobody fills the disk
  for (const std::string& table : tables)
    for (const auto& [name, type] : columns(table)) {
      const auto [least, longest] =
          world.db.First<std::int64_t, std::int64_t>(Format("SELECT MIN({0}), MAX(LENGTH({0})) FROM {1}", name, table))
              .value_or(std::tuple(0, 0));
      if (type == "INTEGER" && table + "." + name != "setting.number" && name != "buyer") {
        EXPECT_GE(least, 0) << table << "." << name;
      }
      EXPECT_LE(longest, kLongestText) << table << "." << name;
    }
  return odd.KnowsAll();
}

TEST(OddRequestsTest, TakeNothingFromOthersAndLeaveNothingBelowZero) {
  UseTables();
  constexpr std::uint32_t kMost = 12;  // worlds
  const auto seen = std::make_shared<OddRequests::Seen>();
  for (std::uint32_t seed = 1; seed <= kMost && !Attack(seed, seen) && !HasFailure(); ++seed) {
  }
  World world(std::make_shared<IoLoop>(), {});
  const OddRequests odd(world, 0, seen);
  // These requests aren't tested: OddRequests.h needs to know what their fields mean.
  for (const std::string& request : odd.NeverGranted()) ADD_FAILURE() << "never granted: " << request;
  for (const std::string& request : odd.NeverAnswered())
    ADD_FAILURE() << request << ": the game waits for an answer of protocol/schema/commands.tsv";
  for (const std::string& claim : odd.OpenClaims())
    ADD_FAILURE() << claim << " gives goods: what happens to players who are too late? Its file in tests/rig/requests "
                  << "needs a \"late\" line (tests/rig/OddRequests.h)";
}

}  // namespace
