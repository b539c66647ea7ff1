/*
 * Checks that friend requests, lists and summaries stay limited however much a client sends. The
 * fixture raises Ann and Ben to rank 12 and lets the messages of their login pass, so that each
 * test starts with nothing waiting. Ben's client or direct calls to the lobby then cause the load,
 * and the tests count what Ann receives or what the database holds.
 */
#include "localserver/social/Friends.h"

#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "tests/rig/LobbyClient.h"

#include <algorithm>

namespace friends_test {

using namespace localserver;
using namespace PROTO_FRIEND;

struct FriendsTest : testing::Test {
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, ben{world, "Ben"};  // friends from the start
  FriendsTest() {
    for (Player player : world.lobby.Online()) world.lobby.Do("a rank", [&] { player.SetLevel(12); });
    for (LobbyClient* one : {&ben, &ann}) one->Settle();
    // Ten seconds and a turn let delayed messages go out now, before Forget drops them.
    clock.Advance(10);
    ann.Turn();
    ann.Forget();
  }
  template <class T> std::vector<T> TakenByAnn() {
    // Ben goes first: his requests must be served before Ann can receive what they cause.
    ben.Settle();
    ann.Settle();
    std::vector<T> all;
    for (const MessageObject& one : ann.received)
      if (const auto record = one.Rec<T>()) all.push_back(*record);
    // This drops records of other types as well, so a test can ask for one type per step.
    ann.Forget();
    return all;
  }
};

// Blocking somebody takes the own request back, so it could be made again and again.
TEST_F(FriendsTest, NobodyIsFloodedWithRequests) {
  // No time passes during the 300 messages, so the limit can't recover between them.
  for (int i = 0; i < 100; ++i) {
    ben.Send(TCM_FRIEND_BLACK_ADD{.BlackID = "1"});
    ben.Send(TCM_FRIEND_BLACK_DEL{.BlackID = "1"});
    ben.Send(TCM_FRIEND_ADD{.FriendID = "1"});
  }
  const std::size_t requests = TakenByAnn<TSM_FRIEND_APPLY>().size();
  EXPECT_GE(requests, 10u);
  EXPECT_LE(requests, 30u);
}

TEST_F(FriendsTest, NobodysListsGrowForEver) {
  constexpr RoleId kFirst = 1000, kMany = 300;
  world.db.Run(
      "WITH RECURSIVE one(id) AS (SELECT ? UNION ALL SELECT id + 1 FROM one LIMIT ?) INSERT INTO role (id, name, "
      "level) "
      "SELECT id, 'Stranger ' || id, 12 FROM one",
      kFirst, kMany);
  for (RoleId stranger = kFirst; stranger < kFirst + kMany; ++stranger) {
    world.lobby.Do("a request", [&] {
      Player from = world.lobby.Of(stranger);
      try {
        world.lobby.Part<Friends>().Ask(from, 1);
      } catch (const Refused&) {
      }
    });
    // Served directly as role 2, because the strangers have no clients and Ben's isn't needed.
    world.lobby.Serve(2, NetProtocolManager::MessageOf(TCM_FRIEND_BLACK_ADD{.BlackID = std::to_string(stranger)}));
  }
  EXPECT_EQ(world.db.First<int>("SELECT COUNT(*) FROM friend_request WHERE role = 1"), 100);
  EXPECT_EQ(world.db.First<int>("SELECT COUNT(*) FROM blocked WHERE role = 2"), 200);
  // Agreeing to all 300 covers whichever 100 requests were kept.
  for (RoleId stranger = kFirst; stranger < kFirst + kMany; ++stranger)
    world.lobby.Serve(1, NetProtocolManager::MessageOf(TCM_FRIEND_AGREE{.ApplyID = std::to_string(stranger)}));
  EXPECT_EQ(world.db.First<std::size_t>("SELECT COUNT(*) FROM friend WHERE role = 1"), Friends::kMost);
}

TEST_F(FriendsTest, GetTheLatestSummaryOnceASecond) {
  using PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST;
  for (std::uint32_t i = 0; i < 50; ++i) ben.Send(PROTO_ROLE::TCM_CHANGE_COUNTRY{.country = 1 + i % 2});
  EXPECT_EQ(TakenByAnn<TSM_ROLEABSTRACT_REQUEST>().size(), 1u);
  clock.Advance(1);
  const auto last = TakenByAnn<TSM_ROLEABSTRACT_REQUEST>();
  ASSERT_EQ(last.size(), 1u);
  // The last change has i = 49 and sets country 1 + 49 % 2 = 2. A summary from the first change
  // would show 1.
  EXPECT_EQ(last[0].Abstract->country, 2u);
  clock.Advance(1);
  EXPECT_TRUE(TakenByAnn<TSM_ROLEABSTRACT_REQUEST>().empty());
}

}  // namespace friends_test
