/*
 * Draws prizes from sheets written for each test and checks them against the odds, guarantees and
 * pools that the server tells. A row belongs to one or more draws and to a part of them, and a
 * take brings one prize from each part. Counts towards guarantees, pools and the log of winnings
 * last from one take to the next, so the order of the takes matters.
 */
#include "localserver/economy/Draws.h"

#include "localserver/economy/Winnings.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_SHOP.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <cmath>
#include <fstream>
#include <map>
#include <set>

namespace draws_test {

using namespace localserver;

struct DrawsTest : testing::Test {
  const TempFolder data{"draws"};
  std::optional<World> world;
  std::optional<LobbyClient> ann;

  // Has to come first in a test: the world and the client don't exist before it, and the world
  // needs the sheet.
  void Begin(std::string_view lines) {
    Write(lines);
    world.emplace(std::make_shared<IoLoop>(), World::Options{.data = data});
    ann.emplace(*world, "Ann");
  }
  void Write(std::string_view lines) const {
    std::ofstream(data / "draws.tsv") << "draws\tpart\titems\tcount\tweight\tlatest\trow\tturn\tpot\tshared\n" << lines;
  }
  Player Ann() { return world->lobby.Online().front(); }
  Draws& Sheet() { return world->lobby.Part<Draws>(); }
  void Do(const std::function<void()>& work) { ASSERT_TRUE(world->lobby.Do("a test", work)); }
};

TEST_F(DrawsTest, EverybodyHearsOfGuaranteedPrizes) {
  Begin("one\tfind\t2002\t100\t0\none\tfind\t3101\t1\t1\t5\n");
  LobbyClient bob(*world, "Bob");
  Do([&] { Sheet().Take(Ann(), "one"); });
  const auto heard = bob.Await<PROTO_CHAT::TSM_CHAT_ROLLINGBULLETIN>();
  ASSERT_EQ(heard.ParamList.size(), 2u);
  EXPECT_EQ(std::string(heard.ParamList[0]), "Ann");
  EXPECT_EQ(std::string(heard.ParamList[1]), "3101");
}

// The odds that players see are the real ones, guaranteed prizes included.
TEST_F(DrawsTest, OddsAreWhatTheDrawsBring) {
  // Weights of 90, 9 and 1 give the last prize a share of 1 in 100, but being due within 20 draws
  // lifts its average above 1 in 20. The rows of the other part take turns, and a list such as
  // 3101|3102 is told as two chances, which makes seven in all.
  Begin(
      "one\tfind\t2002\t100\t90\n"
      "one\tfind\t2001\t5\t9\n"
      "one\tfind\t2001\t50\t1\t20\n"
      "one\tround\t3101|3102\t1\t3\t\t\t1\n"
      "one\tround\t3103\t1\t1\t\t\t1\n"
      "one\tround\t3104\t1\t1\t\t\t2\n");
  constexpr int kDraws = 100'000;
  std::map<std::pair<int, std::int64_t>, double> came;
  Do([&] {
    for (const Won& won : Sheet().Take(Ann(), "one", kDraws)) came[{won.item.id, won.item.count}] += 1. / kDraws;
  });
  double sum = 0;
  const auto odds = Sheet().OddsOf(Ann(), "one");
  ASSERT_EQ(odds.size(), 7u);
  for (const Chance& one : odds) {
    EXPECT_NEAR((came[{one.item.id, one.item.count}]), one.average, .006) << one.item.id;
    sum += one.average;
  }
  EXPECT_NEAR(sum, 2, 1e-9) << "one of each part";
  EXPECT_NEAR(odds[2].share, .01, 1e-9);
  EXPECT_GT(odds[2].average, .05);
}

TEST_F(DrawsTest, GuaranteedPrizesComeInTimeAlsoIfTheEventEndsBefore) {
  Begin(
      "luck|other\tfind\t2002\t1\t1000000\n"
      "luck|other\tfind\t2001\t1\t1\t10\n");
  Do([&] {
    // Six and three draws make nine without the prize, counted over both names and over a change
    // of the run, so the tenth must bring it. Its weight of one to a million keeps it from coming
    // early in practice.
    Sheet().Take(Ann(), "luck", 6);
    EXPECT_EQ(Sheet().Guarantees(Ann(), "other").front().missed, 6) << "they stand together";
    Sheet().Take(Ann(), "luck", 3, 7);
    EXPECT_EQ(Sheet().OddsOf(Ann(), "luck", 8).back().within, 1);
    EXPECT_TRUE(Sheet().Take(Ann(), "luck", 1, 8).front().best);
    EXPECT_EQ(Sheet().Guarantees(Ann(), "luck").front().missed, 0);
  });
}

TEST_F(DrawsTest, AGuaranteedPrizeWaitsForItsTurn) {
  Begin(
      "one\tfind\t2002\t1\t1\t\t\t1\n"
      "one\tfind\t2001\t1\t1\t2\t\t2\n");
  Do([&] { EXPECT_EQ(Sheet().Take(Ann(), "one", 20).size(), 20u); });
}

TEST_F(DrawsTest, DrawnPrizesReturnOnlyWithTheNextPool) {
  Begin(
      "own\tbox\t2002\t1\t\t\t\t\t2\n"
      "own\tbox\t2001\t1\t\t\t\t\t1\n"
      "all\tbox\t2002\t1\t\t\t\t\t9\t1\n"
      "all\tbox\t2001\t1\t\t1\t\t\t1\t1\n");
  LobbyClient ben(*world, "Ben");
  const Player other = world->lobby.Online().back();
  Do([&] {
    // Two of 2002 and one of 2001 are in the pool: three takes empty it, and the next pass finds
    // three again.
    for (int round = 0; round < 20; ++round) {
      std::multiset<int> came;
      for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Sheet().LeftInPool(Ann(), "own"), 3 - i);
        came.insert(Sheet().Take(Ann(), "own").front().item.id);
      }
      EXPECT_EQ(came, (std::multiset{2001, 2002, 2002}));
    }
    EXPECT_EQ(Sheet().LeftInPool(other, "own"), 3) << "it is Ann's";
    // One player looks and the other draws, each time with another run number, to show that the
    // pool is shared. The best prize has a chance of 1/10, then 1/9 and so on, and ends the pool
    // even if others are left.
    for (std::int64_t left = 10; left > 0; --left) {
      EXPECT_EQ(Sheet().LeftInPool(left % 2 ? Ann() : other, "all", left), left) << "a new run changes nothing";
      EXPECT_NEAR(Sheet().OddsOf(other, "all").back().share, 1. / double(left), 1e-9);
      if (Sheet().Take(left % 2 ? other : Ann(), "all", 1, left).front().best) break;
    }
    EXPECT_EQ(Sheet().LeftInPool(other, "all"), 10) << "the best one ends the pool";
  });
}

TEST_F(DrawsTest, ReadsTheSheetAgainWhenItHasChangedAndLeavesOutWrongLines) {
  // Just the first row counts: the others have a count of 0, an unknown item and a weight of 0.
  Begin("a\tfind\t2002\t1\t1\na\tfind\t2002\t0\t1\na\tfind\t999999999\t1\t1\na\tfind\t2002\t1\t0\n");
  EXPECT_EQ(Sheet().OddsOf(Ann(), "a").size(), 1u);
  EXPECT_FALSE(Sheet().Has("b"));
  Write("b\tfind\t0\t\t1\nb\tfind\t\t\t1\t\t4\n");
  // A time ahead of the clock makes the change visible even if both writes fall within one tick of
  // the file system.
  std::filesystem::last_write_time(data / "draws.tsv",
                                   std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
  EXPECT_FALSE(Sheet().Has("a"));
  EXPECT_EQ(Sheet().OddsOf(Ann(), "b").size(), 2u);
  EXPECT_FALSE(world->lobby.Do("a test", [&] { Sheet().Take(Ann(), "a"); }));
}

TEST_F(DrawsTest, TheLastWinningsOfEachDrawAreKept) {
  Begin("");
  Do([&] {
    Winnings& log = world->lobby.Part<Winnings>();
    // Fifty entries are kept per draw, over all runs: of 70, numbers 21 to 70 stay, which leaves
    // 40 of run 1 and 10 of run 2.
    for (std::uint32_t i = 1; i <= 70; ++i) log.Note(Ann(), "a", {{2002, i}}, {.run = i <= 60 ? 1 : 2, .mark = i});
    const auto first = log.Note(Ann(), "b", {{2001, 5}, {2002, 6}});
    const auto old = log.Latest("a", 1);
    ASSERT_EQ(old.size(), 40u);
    EXPECT_EQ(old.front().count, 21);
    EXPECT_EQ(old.front().mark, 21);
    EXPECT_EQ(old.front().name, "Ann");
    EXPECT_EQ(log.Latest("a", 2).size(), 10u);
    EXPECT_EQ(log.Latest("b", 0, first.front().id).front().count, 6) << "only newer ones";
  });
}

// The odds of the real draws.tsv add up to whole prizes.
TEST(DrawOdds, AreToldForEveryDrawOfTheShops) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  for (const char* draw : {"17", "31", "42"}) {
    ann.Send(PROTO_SHOP::TCM_DRAW_ODDS{.draw = draw});
    const auto odds = ann.Await<PROTO_SHOP::TSM_DRAW_ODDS>();
    EXPECT_EQ(odds.draw, draw);
    double sum = 0;
    for (const auto& one : odds.list) sum += one.share / 1e6;
    // Each part adds up to one prize, so the sum is a whole number; the check after it rules out a
    // sum of 0.
    EXPECT_NEAR(sum, std::round(sum), .001);
    EXPECT_GE(sum, .99);
  }
  ann.Send(PROTO_SHOP::TCM_DRAW_ODDS{.draw = "nothing"});
  EXPECT_GT(ann.Await<PROTO_SHOP::TSM_SEND_ERROR>().error, 0u);
}

}  // namespace draws_test
