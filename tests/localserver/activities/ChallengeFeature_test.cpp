/*
 * Checks the daily challenges through the messages a player sends and gets: claiming, exchanging
 * and its price, the missions that a rank may see, and the mail for unclaimed rewards. The tests
 * change the player inside the lobby's Do, then use Ask for a request and List for the tasks of
 * the day. List restarts first, so an exchange has to outlive a restart to show up in it.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "tables/rows_task.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/TestTables.h"

#include <set>

namespace challenge_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_TASKCHALLENGE;

struct Challenges : KeptWorld {
  Challenges() {
    world->lobby.Do("rank", [&] { Her().SetLevel(6); });
    Restart();
  }
  // Forget drops older messages, so an error found afterwards belongs to this request. 0 only
  // means that no error came; whether the request had its effect is for the test to check.
  template <class T> std::uint32_t Ask(T request) {  // 0: granted
    ann->Settle();
    ann->Forget();
    ann->Send(std::move(request));
    ann->Settle();
    return ann->Received(CMD_TYPE_TASKCHALLENGE, SM_TASKCHALLENGE_ERROR) ? ann->Await<TSM_TASKCHALLENGE_ERROR>().error
                                                                         : 0;
  }
  TSM_TASKCHALLENGE_LIST List() {
    Restart();
    return ann->Await<TSM_TASKCHALLENGE_LIST>();
  }
};

TEST_F(Challenges, AreClaimedOnceAndExchangedSevenTimesADay) {
  const auto morning = List();
  ASSERT_EQ(morning.task.size(), 3u);
  EXPECT_EQ(morning.free_count, 2u);
  EXPECT_NE(Ask(TCM_TASKCHALLENGE_GETREWARD{.idx = 1}), 0u) << "not done";
  world->lobby.Do("silver", [&] { Her().Give({MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), 100'000}); });
  const std::int64_t silver = Her().Count(2002);
  // Two are free and five cost 15,000 together. The eighth is refused with silver left, so it is
  // the number that ends it. Slots count from 1: idx 2 is task[1].
  for (int i = 0; i < 7; ++i) {
    const auto before = List();
    EXPECT_EQ(Ask(TCM_TASKCHALLENGE_REFRESH{.idx = 2}), 0u) << i;
    const auto after = List();
    EXPECT_NE(after.task[1].taskstdid, before.task[1].taskstdid);
    EXPECT_EQ(after.task[1].status, 0u);
    EXPECT_EQ(after.task[0].taskstdid, before.task[0].taskstdid);
  }
  EXPECT_EQ(Her().Count(2002), silver - 15'000) << "five of them cost";
  EXPECT_NE(Ask(TCM_TASKCHALLENGE_REFRESH{.idx = 2}), 0u);
  world->lobby.Do("done", [&] {
    Player her = Her();
    world->lobby.Part<TaskCounts>().Finish(her, "challenge");
  });
  EXPECT_NE(Ask(TCM_TASKCHALLENGE_REFRESH{.idx = 1}), 0u) << "done ones stay";
  EXPECT_EQ(Ask(TCM_TASKCHALLENGE_GETREWARD{.idx = 1}), 0u);
  EXPECT_NE(Ask(TCM_TASKCHALLENGE_GETREWARD{.idx = 1}), 0u) << "claimed";
  // The slots are 1 to 3. 0 would wrap around when 1 is taken off, 4 is just past the end, and the
  // largest value would wrap when 1 is added.
  for (const std::uint32_t slot : {0u, 4u, 0xffffffffu}) {
    EXPECT_NE(Ask(TCM_TASKCHALLENGE_GETREWARD{.idx = slot}), 0u);
    EXPECT_NE(Ask(TCM_TASKCHALLENGE_REFRESH{.idx = slot}), 0u);
  }
}

TEST_F(Challenges, CostAsMuchAsBeforeIfTheTableHasNoFurtherPrice) {
  const TestTables tables({{&StdTaskChallengePrice::kClass, "ID currencyType currencyCount\n1 2 1000\n"}},
                          TestTables::Others::OfTheGame);
  world->lobby.Do("silver", [&] { Her().Give({MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), 100'000}); });
  const std::int64_t silver = Her().Count(2002);
  // After the two free ones, the first paid exchange costs the 1000 of row 1, and the four without
  // a row cost the same: 5 * 1000.
  for (int i = 0; i < 7; ++i) EXPECT_EQ(Ask(TCM_TASKCHALLENGE_REFRESH{.idx = 2}), 0u) << i;
  EXPECT_EQ(Her().Count(2002), silver - 5000);
}

struct StoppedClock {
  Clock::Stepped clock{1767571200 + 12 * 3600};
};
// Bases are built from left to right, so the clock is stopped before Challenges starts its world.
// As a member it would come too late.
struct ChallengesOfDays : StoppedClock, Challenges {};

// On some days the only open missions need rank 7.
TEST_F(ChallengesOfDays, NeverAskForMissionsThatThePlayersRankKeepsClosed) {
  constexpr std::uint32_t kWinMissions = 17;
  std::set<std::uint32_t> seen;
  // Rank 7 shows that the mission does come up within eight days; without it, its absence at rank
  // 6 would prove nothing.
  for (const std::uint32_t rank : {6u, 7u}) {
    world->lobby.Do("rank", [&] { Her().SetLevel(rank); });
    seen.clear();
    for (int day = 0; day < 8; ++day) {  // all 24 challenges
      clock.Advance(86400);
      for (const auto& task : List().task) seen.insert(task.taskstdid);
    }
    EXPECT_EQ(seen.contains(kWinMissions), rank >= 7) << rank;
  }
}

TEST_F(ChallengesOfDays, AreOnlyMailedToPlayersWhoCouldClaimThem) {
  constexpr std::uint32_t kCoin = 2026;  // each challenge gives some
  // The lower rank goes first: mails aren't cleared between the rounds, so one sent at rank 6
  // could be taken for one at rank 5.
  for (const std::uint32_t rank : {5u, 6u}) {
    world->lobby.Do("done", [&] {
      Player her = Her();
      her.SetLevel(rank);
      world->lobby.Part<TaskCounts>().Finish(her, "challenge");
    });
    clock.Advance(86400);
    Restart();
    bool mailed = false;
    for (const Mails::Record& mail : world->lobby.Part<Mails>().Of(Her().role))
      for (const auto& one : mail.items) mailed |= mail.template_ == kUnclaimedMail && one.id == kCoin;
    EXPECT_EQ(mailed, rank >= 6) << rank;
  }
}

}  // namespace challenge_test
