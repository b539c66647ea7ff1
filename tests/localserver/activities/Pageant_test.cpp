/*
 * Checks the rule that turns points into places by itself, and then plays the event through Ann's
 * client on a running server. Items become points, points bring rewards for a place and for a
 * score, and what isn't claimed comes by mail at the end. The helpers of the fixture settle and
 * forget earlier messages before they send, so that an answer or an error found afterwards belongs
 * to that request. The last tests give points directly and look at the progress that the players
 * share.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PAGEANT.h"
#include "rules/activities/PageantPlaces.h"
#include "tables/rows_activity.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/Tables.h"

namespace pageant_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_PAGEANT;

// These rules need the tables and no server, so the tables are loaded once for the suite.
struct Places : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
};

TEST_F(Places, StayFreeUntilAPlayerHasEnoughPoints) {
  using All = std::vector<std::uint32_t>;
  const auto of = [](All points) { return PageantPlaces(points); };
  EXPECT_EQ(of({}), All{});
  // 1100 points aren't enough for place 1, which stays free, so the best player here has place 2.
  // 49 points bring no place, which is 0.
  EXPECT_EQ(of({1100, 1050, 90, 49}), (All{2, 3, 21, 0}));
  EXPECT_EQ(of({2000, 1900, 1800, 1700}), (All{1, 2, 3, 4})) << "equals move down";
  EXPECT_EQ(of({700, 60, 60}), (All{4, 21, 22}));
}

TEST_F(Places, BelowAllBracketsHaveThePrizeOfTheLastOne) {
  // Place 0 means no place and has no bracket. Any place behind the last bracket falls into it,
  // however large the number.
  EXPECT_EQ(PageantBracket(0), nullptr);
  EXPECT_EQ(PageantBracket(3)->id, 2);
  EXPECT_EQ(PageantBracket(20'000), PageantBracket(9999));
}

struct Pageant : KeptWorld {
  Pageant() {
    world->lobby.Do("rank", [&] { Her().SetLevel(10); });
    Activities& events = world->lobby.Part<Activities>();
    world->lobby.Do("run", [&] { events.Start("pageant", 600); });
    // Closes the run that was on before, so that its end doesn't fall into a test.
    world->lobby.Do("the one before ends", [&] { events.Turn(); });
    ann->Settle();
  }
  void Use(std::uint32_t item, std::uint32_t count) {
    ann->Settle();
    ann->Forget();
    ann->Send(TCM_ACTIVITY_PAGEANT_INC_SCORE{.item_list = {{.ItemID = item, .ItemCount = count}}});
    ann->Settle();
  }
  std::uint32_t ReachedByAll() {
    ann->Settle();
    ann->Forget();
    ann->Send(CMD_TYPE_PAGEANT, CM_ACTIVITY_PAGEANT);
    return ann->Await<TSM_ACTIVITY_PAGEANT_SERVER>().score_server;
  }
  // True means that no error of this event came back. What was really given has to be checked by
  // the counts.
  template <class T> bool Granted(T request) {
    ann->Settle();
    ann->Forget();
    ann->Send(std::move(request));
    ann->Settle();
    return !ann->Received(CMD_TYPE_PAGEANT, SM_ERROR);
  }
};

TEST_F(Pageant, ItemsBringPointsAndWhatIsntClaimedComesByMail) {
  EXPECT_TRUE(world->lobby.Do("items", [&] { Her().Give(Items{{2303, 5}, {2305, 20}}); }));
  // She has 5 of these, so 61 are refused as a whole, and silver brings no points.
  Use(2303, 61);
  Use(2002, 1);
  EXPECT_EQ(world->lobby.Part<Scores>().Of(107, Her().role).points, 0u);
  // 14 items with 50 points each make 700, and 20 - 14 = 6 are left.
  Use(2305, 14);
  EXPECT_EQ(world->lobby.Part<Scores>().Of(107, Her().role).points, 700u);
  EXPECT_EQ(Her().Count(2305), 6);
  const std::int64_t silver = Her().Count(2002);
  EXPECT_TRUE(Granted(TCM_ACTIVITY_PAGEANT_REWARD{.reward_id = 5}));
  EXPECT_EQ(Her().Count(2002), silver + 4000) << "the first one, whichever was requested";
  EXPECT_TRUE(Granted(TCM_ACTIVITY_PAGEANT_SCORE_REWARD{.reward_id = 1}));
  EXPECT_FALSE(Granted(TCM_ACTIVITY_PAGEANT_SCORE_REWARD{.reward_id = 1}));
  EXPECT_FALSE(Granted(TCM_ACTIVITY_PAGEANT_SCORE_REWARD{.reward_id = 5}));

  const auto run = *world->lobby.Part<Activities>().Now("pageant");
  world->lobby.Do("the end", [&] {
    localserver::Run ended = run;
    // Both ends lie in the past, so that the turn below finishes the run and also stops showing
    // it.
    ended.end = ended.showEnd = Clock::UnixTime() - 1;
    world->lobby.Part<Activities>().Put("pageant", ended);
    world->lobby.Part<Activities>().Turn();
  });
  ann->Settle();
  // The mails are read after a restart, so they have to be in the database by then.
  Restart();
  std::int64_t gold = 0, steel = 0;
  int mails = 0;
  for (const auto& mail : world->lobby.Part<Mails>().Of(Her().role))
    for (const auto& one : mail.items) {
      // Counts a mail once for each of its items, so one mail with two items makes 2.
      mails += mail.template_ == kPageantMail;
      gold += one.id == 2001 ? one.count : 0;
      steel += one.id == 1001 ? one.count : 0;
    }
  EXPECT_EQ(mails, 2) << "place 4 gives two items";
  EXPECT_EQ(gold, 40 + 15 + 10);
  EXPECT_EQ(steel, 6 + 8 + 5 + 8);
  EXPECT_EQ(Her().Count(2305), 0) << "they are worth nothing any more";
}

TEST_F(Pageant, TheCommonProgressKeepsThePointsOfDeletedAccounts) {
  LobbyClient ben(*world, "Ben");
  const Player his = ben.OnServer();
  world->lobby.Do("items", [&] {
    his.SetLevel(10);
    his.Give({2305, 14});
  });
  ben.Send(TCM_ACTIVITY_PAGEANT_INC_SCORE{.item_list = {{.ItemID = 2305, .ItemCount = 14}}});
  ben.Settle();
  const std::uint32_t before = ReachedByAll();
  EXPECT_GT(before, 0u);
  ben.DeleteAccount();
  // Ben's points and his share in the number of players must both stay, or the progress would move
  // when he leaves.
  EXPECT_EQ(ReachedByAll(), before);
}

TEST_F(Pageant, TheCommonProgressIsSharedByThoseWhoCanTakePart) {
  LobbyClient ben(*world, "Ben"), newcomer(*world, "Eve");
  world->lobby.Do("Ben's rank", [&] { ben.OnServer().SetLevel(10); });
  world->lobby.Do("another run", [&] {
    const std::int64_t begin = Clock::UnixTime() - 60;
    const localserver::Run run{.shown = begin, .begin = begin, .end = begin + 600, .showEnd = begin + 600};
    world->lobby.Part<Activities>().Put("pageant", run);
  });
  world->lobby.Do("points", [&] { world->lobby.Part<Scores>().Add(107, Her().role, 700); });
  // Ann's 700 points are divided by the two who have the rank, her and Ben. With Eve it would be
  // 233.
  EXPECT_EQ(ReachedByAll(), 350u);
}

TEST_F(Pageant, PlayersWhoHaveComeSinceDontLowerTheCommonProgressByAnUpdate) {
  world->lobby.Do("points", [&] { world->lobby.Part<Scores>().Add(107, Her().role, 700); });
  ASSERT_EQ(ReachedByAll(), 700u);
  // Ben comes after the points were made. Counted in, he would halve the 700 to 350.
  LobbyClient ben(*world, "Ben");
  world->lobby.Do("an older server", [&] {
    ben.OnServer().SetLevel(10);
    // Without this row the server has to work the number of players out again when it restarts.
    world->db.Run("DELETE FROM tables WHERE subject = 'pageant'");
  });
  Restart();
  EXPECT_EQ(ReachedByAll(), 700u);
}

}  // namespace pageant_test
