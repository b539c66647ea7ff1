// Two guilds take part in the collection event: which gifts count, who is notified, and which requests are refused.
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_ARMY_ACTIVITY.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <deque>

namespace guild_collection_test {

using namespace localserver;
using namespace PROTO_ARMY_ACTIVITY;
using Points = std::vector<std::pair<std::string, std::uint32_t>>;

// The values are indexes into people, and Of() adds one to get the role's number. Their order has
// to match the names in the constructor: Eve is 2 here and role "3" in the lists of points below.
enum Person { Ann, Bob, Eve, Kim };  // Ann and Bob are in one guild, Eve in another, Kim in none

struct GuildCollection : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  GuildCollection() {
    for (const char* name : {"Ann", "Bob", "Eve", "Kim"}) people.emplace_back(world, name);
    Do([&] {
      for (const Person one : {Ann, Bob, Eve, Kim}) {
        Of(one).SetLevel(6);
        // Steel is filled up to exactly 20, whatever a new player starts with, since the test
        // counts from there: 21 is too much, and 16 are left once Ann has given four.
        Of(one).Give({{2002, 100'000}, {kSteel, 20 - Of(one).Count(kSteel)}});
      }
    });
    for (const Person leader : {Ann, Eve})
      Do([&] {
        Player player = Of(leader);
        guilds.Found(player, {.Name = leader == Ann ? "Copper Foxes" : "Salt Owls",
                              .JoinLevel = 1,
                              .JoinVip = 0,
                              .JoinSet = PROTO_ARMY_FRAME::eJoinSet_Immediate});
      });
    Do([&] {
      Player player = Of(Bob);
      guilds.Apply(player, guilds.Of(Of(Ann).role)->id);
    });
  }
  // Settle lets the clients take in what the work caused, and Forget drops it, so that a later
  // Await can't be content with an old message. A test that wants to see those messages has to
  // call world.lobby.Do directly.
  void Do(const std::function<void()>& work) {
    ASSERT_TRUE(world.lobby.Do("a test", work));
    for (LobbyClient& one : people) {
      one.Settle();
      one.Forget();
    }
  }
  Player Of(Person one) { return world.lobby.Of(RoleId(one + 1)); }
  std::uint32_t Refusal(Person who, std::uint32_t count) {
    people[who].Send(TCM_DONATE{.count = count});
    return people[who].Await<TSM_ARMY_ACTIVITY_ERROR>().error;
  }
  // own and guild are the sums after this gift, not what it adds. Ann's second gift, of 1, is
  // checked with 4 and 6: 3 + 1 of her own and 5 + 1 for the guild.
  void Give(Person who, std::uint32_t count, std::uint32_t own, std::uint32_t guild) {
    people[who].Send(TCM_DONATE{.count = count});
    EXPECT_EQ(people[who].Await<TSM_DONATE_ROLE>().Integral->RoleIntegral, own);
    EXPECT_EQ(people[who].Await<TSM_DONATE_ARMY>().ArmyIntegral, guild);
  }
  Points Members(Person who) {
    people[who].Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMYACTIVITY, CM_MEMBER_INTEGRAL);
    Points all;
    for (const TIntegral& one : people[who].Await<TSM_DONATE_MEMBER>().Integral)
      all.emplace_back(one.RoleID, one.RoleIntegral);
    return all;
  }
  // Kim asks by default, since without a guild they get no extra row. Each row's rank must equal
  // its position, so a reply that began at the second place would fail here.
  Points Ranking(std::uint32_t from, std::uint32_t count, Person who = Kim) {
    people[who].Send(TCM_RANK_REQUEST{.from_idx = from, .count = count});
    Points all;
    for (const TArmyInfo& one : people[who].Await<TSM_RANK_RESULT>().List) {
      all.emplace_back(one.Name, one.DonateIntegral);
      EXPECT_EQ(one.Rank, all.size());
    }
    return all;
  }
  void Begin() {
    Do([&] {
      Player player = Of(Ann);
      (*world.lobby.FindCheat("run"))(player, Lobby::Words(std::initializer_list<std::string>{"collection", "86400"}));
    });
  }

  // Members are destroyed in reverse order, so the clients go before the world they refer to, and
  // the world before the clock. A deque leaves its elements in place while it grows.
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  Guilds& guilds = world.lobby.Part<Guilds>();
  std::deque<LobbyClient> people;
};

TEST_F(GuildCollection, LastsForADayAndCountsWhatMembersGive) {
  constexpr std::uint32_t kClosed = 743, kNothing = 761;
  EXPECT_EQ(Refusal(Ann, 1), kClosed);
  // Begin() can't be used here, for its Do would drop the activity list that Kim waits for below.
  world.lobby.Do("it begins", [&] {
    Player player = Of(Ann);
    (*world.lobby.FindCheat("run"))(player, Lobby::Words(std::initializer_list<std::string>{"collection", "86400"}));
  });
  const auto running = people[Kim].Await<PROTO_ACTIVITY::TSM_ACTIVITY_LIST>().activities;
  ASSERT_EQ(std::ranges::count(running, PROTO_ACTIVITY::EACTIVITY_LEGION, &PROTO_ACTIVITY::TACTIVITY::activity_type),
            1);

  EXPECT_EQ(Refusal(Ann, 0), kNothing);
  for (const std::uint32_t count : {21u, UINT32_MAX}) EXPECT_NE(Refusal(Ann, count), 0u) << "more than the player has";
  EXPECT_EQ(Refusal(Kim, 1), std::uint32_t(eGuild_None));
  for (const Person one : {Ann, Kim}) EXPECT_EQ(Of(one).Count(kSteel), 20);

  Give(Ann, 3, 3, 3);
  Give(Bob, 2, 2, 5);
  Give(Eve, 4, 4, 4);
  Give(Ann, 1, 4, 6);
  EXPECT_EQ(Of(Ann).Count(kSteel), 16);
  EXPECT_EQ(Members(Bob), (Points{{"1", 4}, {"2", 2}}));
  EXPECT_EQ(Members(Eve), (Points{{"3", 4}}));
  const Points ranking{{"Copper Foxes", 6}, {"Salt Owls", 4}};
  EXPECT_EQ(Ranking(1, 50), ranking);
  EXPECT_EQ(Ranking(2, 1), ranking) << "from the first place on, for the game keeps the latest list alone";
  EXPECT_EQ(Ranking(1, 1).size(), 1u);
  // Eve's guild is second, so a request for one place brings a second row.
  EXPECT_EQ(Ranking(1, 1, Eve), ranking) << "with the player's own guild, wherever it is";
  EXPECT_EQ(Ranking(0, 0).size(), 0u);
  // The sum of these two numbers doesn't fit into 32 bits. The whole list is expected all the
  // same.
  EXPECT_EQ(Ranking(UINT32_MAX, UINT32_MAX), ranking);

  // A player who reconnects sees their own gifts. The guild keeps them when the player leaves it.
  people[Bob].Leave();
  people[Bob].Login();
  people[Bob].Enter();
  // Drops what the login brought, so that the two messages awaited below answer the request.
  people[Bob].Forget();
  people[Bob].Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMYACTIVITY, CM_MEMBER_INTEGRAL);
  EXPECT_EQ(people[Bob].Await<TSM_DONATE_ROLE>().Integral->RoleIntegral, 2u);
  EXPECT_EQ(people[Bob].Await<TSM_DONATE_ARMY>().ArmyIntegral, 6u);
  Do([&] {
    Player player = Of(Bob);
    guilds.Leave(player);
    guilds.Apply(player, guilds.Of(Of(Eve).role)->id);
  });
  // Bob's 2 stay with his first guild, which keeps 4 + 2 = 6, while he starts at 0 in Eve's.
  EXPECT_EQ(Members(Eve), (Points{{"3", 4}, {"2", 0}}));
  EXPECT_EQ(Ranking(1, 50), ranking);
  Do([&] {
    Player player = Of(Ann);
    guilds.End(player);
  });
  EXPECT_EQ(Ranking(1, 50), (Points{{"Salt Owls", 4}}));

  // The length in seconds with which the event was started.
  clock.Advance(86400);
  people[Eve].Settle();
  EXPECT_EQ(Refusal(Eve, 1), kClosed);
  Begin();
  EXPECT_EQ(Members(Eve), (Points{{"3", 0}, {"2", 0}})) << "a new one";
}

}  // namespace guild_collection_test
