// Friendships: the server's data, and what the players' games make of its messages.
#include "state/social/people/FriendDataManager.h"

#include "engine/engine.h"
#include "localserver/social/Friends.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <deque>
#include <map>
#include <random>
#include <set>

namespace {

using namespace localserver;
using namespace PROTO_FRIEND;

// A client without a game, which stores its lists as a game does, also across lost connections.
struct Person {
  Person(World& world, const std::string& name) : client(world, name) {}
  // Compares the message with each type of the pack and applies it as the type that matches; other
  // messages are ignored. The null pointers just carry the type into the lambda and are never
  // dereferenced.
  template <class... T> void ApplyAny(const MessageObject& message) {
    const auto apply = [&]<class One>(const One*) {
      if (!message.Is(One::kRecord.cmdType, One::kRecord.cmd)) return;
      known.Apply(*message.Rec<One>());
    };
    (apply(static_cast<const T*>(nullptr)), ...);
  }
  // `received` is the index of the next message to apply, so repeated calls apply nothing twice.
  void Hear() {
    for (; received < client.received.size(); ++received)
      ApplyAny<TSM_FRIEND_LIST, TSM_FRIEND_ADD, TSM_FRIEND_DEL, TSM_FRIEND_APPLY_LIST, TSM_FRIEND_APPLY,
               TSM_FRIEND_APPLY_DEL, TSM_FRIEND_BLACK_LIST, TSM_FRIEND_BLACK_ADD, TSM_FRIEND_BLACK_DEL,
               TSM_FRIEND_SENDGIVE_LIST, TSM_FRIEND_RECEGIVE_LIST, TSM_FRIEND_SEND_GIVE, TSM_FRIEND_RECE_GIVE>(
          client.received[received]);
  }
  // Applies what has arrived before the connection ends, because Return sets the index back to 0
  // and forgets how far it was.
  void Leave() {
    Hear();
    client.Leave();
    here = false;
  }
  // `known` is kept across the logins instead of being rebuilt, so stale entries would show up in
  // Compare. BeginLogin has to come before the messages of the new login are applied.
  void Return() {
    received = 0;
    known.BeginLogin();
    client.Login();
    client.Enter();
    here = true;
  }
  LobbyClient client;
  FriendDataManager known;
  std::size_t received = 0;
  bool here = true;
};

struct FriendsTest : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  FriendsTest() {
    world.lobby.OnNewRole([](Player& player) { player.SetLevel(2); });  // unlocks friendships
  }
  // Names count from 0 and roles from 1: the first player is "Player0" with role 1. So people[n]
  // has role n + 1, which the tests rely on when they write IDs as text.
  Person& Come() { return people.emplace_back(world, "Player" + std::to_string(people.size())); }
  // One player's turn can cause messages for another who already had theirs, hence four rounds
  // over everybody. The messages are applied after the last round. Players who are away take no
  // part.
  void Settle() {
    for (int quiet = 0; quiet < 4; ++quiet)
      for (Person& one : people)
        if (one.here) one.client.Turn();
    for (Person& one : people)
      if (one.here) one.Hear();
  }
  std::set<std::string> Stored(const char* sql, RoleId role) {
    const auto rows = world.db.Rows<std::string>(sql, role);
    return {rows.begin(), rows.end()};
  }
  // Roles are numbered in the order in which they were created.
  void Compare(std::size_t number) {
    const FriendDataManager& known = people[number].known;
    const auto role = RoleId(number + 1);
    const auto set = [](const std::vector<std::string>& list) {
      EXPECT_EQ(std::set(list.begin(), list.end()).size(), list.size()) << "a player is in the list twice";
      return std::set(list.begin(), list.end());
    };
    EXPECT_EQ(set(known.GetFriendList()), Stored("SELECT other FROM friend WHERE role = ?", role));
    EXPECT_EQ(set(known.GetFriendApplyList()), Stored("SELECT asks FROM friend_request WHERE role = ?", role));
    EXPECT_EQ(set(known.GetBlackList()), Stored("SELECT other FROM blocked WHERE role = ?", role));
    std::set<std::string> given, waiting;
    // The manager tells the state of gifts only for a given role, so each role is asked about in
    // turn to build sets that can be compared with the database.
    for (std::size_t i = 1; i <= people.size(); ++i) {
      if (known.CheckFriendSendState(std::to_string(i))) given.insert(std::to_string(i));
      if (known.CheckFriendReceState(std::to_string(i)) == FriendDataManager::Waits) waiting.insert(std::to_string(i));
    }
    EXPECT_EQ(given, Stored("SELECT receiver FROM friend_gift WHERE giver = ?", role));
    // Once the day's maximum has been taken, the waiting gifts are not compared. Below it, exactly
    // the rows with taken = 0 must show as waiting.
    if (!known.IsReceMaxcount()) {
      EXPECT_EQ(waiting, Stored("SELECT giver FROM friend_gift WHERE receiver = ? AND taken = 0", role));
    }
  }
  Clock::Stepped clock;
  engine::Engine engine;
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  // A deque, because Come returns references that tests keep while more players arrive;
  // emplace_back on a vector could move the earlier ones. It is declared last, so the clients are
  // destroyed before the world they use.
  std::deque<Person> people;
};

TEST_F(FriendsTest, AllPlayersHaveTheServersListsAfterRandomRequests) {
  constexpr int kPlayers = 30, kRequests = 10000;
  for (int i = 0; i < kPlayers; ++i) Come();
  Settle();
  EXPECT_EQ(people[3].known.GetFriendList().size(), 19u) << "the first twenty players are friends";
  EXPECT_EQ(people[25].known.GetFriendList().size(), 0u);
  // The fixed seed gives the same requests in each run. The plain remainder does so with any
  // standard library, whereas the results of std::uniform_int_distribution differ between them.
  std::mt19937 random(7);
  const auto any = [&](int below) { return int(random() % unsigned(below)); };
  // One in 50 requests names an ID that no role has. The others name roles 1 to 30, which includes
  // the sender.
  const auto anybody = [&] { return any(50) ? std::to_string(1 + any(kPlayers)) : std::string("nobody"); };
  std::map<std::string, int> seen;
  for (int i = 0; i < kRequests; ++i) {
    Person& who = people[std::size_t(any(kPlayers))];
    // A player who is here leaves in one of 200 picks. One who is away sends nothing and returns
    // in one of five picks.
    if (!who.here || any(200) == 0) {
      if (who.here)
        who.Leave();
      else if (any(5) == 0)
        who.Return();
      continue;
    }
    // Of the twelve outcomes, asking for a friendship has three, agreeing and unblocking have two
    // each, and the others one.
    switch (any(12)) {
      case 0:
      case 1:
      case 2: who.client.Send(TCM_FRIEND_ADD{.FriendID = anybody()}); break;
      case 3:
      case 4: who.client.Send(TCM_FRIEND_AGREE{.ApplyID = anybody()}); break;
      case 5: who.client.Send(TCM_FRIEND_REFUSE{.ApplyID = anybody()}); break;
      case 6: who.client.Send(TCM_FRIEND_DEL{.FriendID = anybody()}); break;
      case 7: who.client.Send(TCM_FRIEND_BLACK_ADD{.BlackID = anybody()}); break;
      case 8:
      case 9: who.client.Send(TCM_FRIEND_BLACK_DEL{.BlackID = anybody()}); break;
      case 10: who.client.Send(TCM_FRIEND_SEND_GIVE{.ReceRoles = {anybody(), anybody()}}); break;
      case 11: who.client.Send(TCM_FRIEND_RECE_GIVE{.SendRoles = {anybody(), anybody()}}); break;
    }
    // Compares after the requests 249, 499 and so on, at most 40 times. A round in which the
    // picked player leaves, returns or is away has already skipped this.
    if (i % 250 != 249) continue;
    clock.Advance(2);  // avoids the rate limit
    Settle();
    for (std::size_t p = 0; p < people.size(); ++p) {
      if (!people[p].here) continue;
      SCOPED_TRACE("player " + std::to_string(p + 1) + " after request " + std::to_string(i));
      Compare(p);
      // Stops at the first difference, so the trace names the earliest check that failed instead
      // of a long series of later ones.
      if (HasFailure()) return;
      // Counts the comparisons in which a list wasn't empty, at most 30 players times 40 checks.
      // Without these counts the test would also pass if both sides stayed empty.
      seen["friends"] += !people[p].known.GetFriendList().empty();
      seen["requests"] += !people[p].known.GetFriendApplyList().empty();
      seen["blocked"] += !people[p].known.GetBlackList().empty();
      seen["gifts"] += people[p].known.GetCurrentReceiveCount() > 0;
    }
  }
  for (const char* what : {"friends", "requests", "blocked", "gifts"})
    EXPECT_GT(seen[what], 50) << what << " are hardly made";
}

TEST_F(FriendsTest, ABlockedPlayerNoticesNothingAndTheirMessagesAreDropped) {
  Person &ann = Come(), &bob = Come();
  Settle();
  ann.client.Send(TCM_FRIEND_BLACK_ADD{.BlackID = "2"});
  Settle();
  EXPECT_FALSE(bob.known.IsFriend("1"));
  bob.client.Send(TCM_FRIEND_ADD{.FriendID = "1"});
  EXPECT_EQ(bob.client.Await<TSM_FRIEND_ERROR>().Error, 0u) << "as if it had been sent";
  Settle();
  EXPECT_TRUE(ann.known.GetFriendApplyList().empty());
  // In the other direction the request is refused openly: Ann blocked Bob herself, so the error
  // tells her nothing new.
  ann.client.Send(TCM_FRIEND_ADD{.FriendID = "2"});
  EXPECT_EQ(ann.client.Await<TSM_FRIEND_ERROR>().Error, 508u);
  Come();  // the only player who can be recommended
  // The first twenty players start as friends, so the newcomer must lose these rows to be a
  // stranger to Bob. The blocked list is untouched, which keeps Ann out of the answer although
  // five were asked for.
  world.db.Run("DELETE FROM friend");
  bob.client.Send(TCM_FRIEND_RECOMMEND{.RecommendNum = 5});
  EXPECT_EQ(bob.client.Await<TSM_FRIEND_RECOMMEND>().RecommendID, std::vector<std::string>{"3"});
}

TEST_F(FriendsTest, GiftsAreWorthFuelOnceADayAndTenCanBeTaken) {
  for (int i = 0; i < 13; ++i) Come();
  Settle();
  const Player ann = world.lobby.Of(1);
  const std::uint32_t fuel = MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals);
  const std::int64_t before = ann.Count(fuel);
  TCM_FRIEND_RECE_GIVE all;
  // Players 2 to 13 each send their gift twice, but the second one on the same day must not count.
  // That makes twelve gifts for player 1, two more than can be taken in a day.
  for (int i = 1; i < 13; ++i) {
    for (int twice = 0; twice < 2; ++twice)
      people[std::size_t(i)].client.Send(TCM_FRIEND_SEND_GIVE{.ReceRoles = {"1"}});
    all.SendRoles.push_back(std::to_string(i + 1));
  }
  Settle();
  people[0].client.Send(all);
  // Ten of the twelve gifts are taken, at 5 fuel each.
  EXPECT_EQ(people[0].client.Await<TSM_FRIEND_RECE_COUNT>().ReceCount, 50u);
  people[0].client.Send(all);
  EXPECT_EQ(people[0].client.Await<TSM_FRIEND_ERROR>().Error, 506u);
  Settle();
  EXPECT_EQ(ann.Count(fuel) - before, 50);
  EXPECT_TRUE(people[0].known.IsReceMaxcount());

  // The last two gifts wait until tomorrow; a new gift of the same player replaces one that was taken.
  clock.Advance(86400);
  // The new login brings the lists of the new day; the manager itself is the one from yesterday
  // and must start its count again.
  for (Person& one : people) one.Return();
  Settle();
  EXPECT_EQ(people[0].known.GetCurrentReceiveCount(), 0u);
  // Names the same twelve givers as yesterday. Ten of these gifts are already taken, so the two
  // that are left bring 2 * 5 = 10.
  people[0].client.Send(all);
  EXPECT_EQ(people[0].client.Await<TSM_FRIEND_RECE_COUNT>().ReceCount, 10u);
  people[12].client.Send(TCM_FRIEND_SEND_GIVE{.ReceRoles = {"1"}});
  Settle();
  EXPECT_EQ(people[0].known.CheckFriendReceState("13"), FriendDataManager::Waits);
  // Counts gifts, not fuel. The new gift of player 13 waits, while the one taken earlier today
  // still uses up a place.
  EXPECT_EQ(people[0].known.GetCurrentReceiveCount(), 2u) << "also the one that was replaced";
  EXPECT_EQ(people[0].known.GetMaxReceiveCount(), 10u);
}

TEST_F(FriendsTest, WhoDeletesTheirAccountIsNobodysFriendAndAsksNobody) {
  for (int i = 0; i < 3; ++i) Come();
  // These two start as friends, so the friendship has to end before a request can be made. The
  // request is then still open when the account is deleted.
  people[0].client.Send(TCM_FRIEND_DEL{.FriendID = "3"});
  people[0].client.Send(TCM_FRIEND_ADD{.FriendID = "3"});
  Settle();
  ASSERT_EQ(people[2].known.GetFriendApplyList(), FriendDataManager::Roles{"1"});
  people[0].client.DeleteAccount();
  // Keeps Settle from giving a turn to a client whose role is gone.
  people[0].here = false;
  Settle();
  EXPECT_EQ(people[1].known.GetFriendList(), FriendDataManager::Roles{"3"});
  EXPECT_TRUE(people[2].known.GetFriendApplyList().empty());
}

TEST_F(FriendsTest, AllPlayersCanReadSummariesAndSearchNames) {
  Person& ann = Come();
  Come();
  using namespace PROTO_ROLEABSTRACT;
  ann.client.Send(TCM_ROLEABSTRACT_REQUEST{.RoleID = "2"});
  EXPECT_EQ(ann.client.Await<TSM_ROLEABSTRACT_REQUEST>().Abstract->country, 15u);
  ann.client.Settle();
  ann.client.Forget();
  ann.client.Send(TCM_ROLEABSTRACT_REQUEST{.RoleID = "77"});
  const auto gone = ann.client.Await<TSM_ROLEABSTRACT_REQUEST>();
  EXPECT_EQ(gone.RoleID, "77");
  EXPECT_FALSE(gone.Abstract) << "the answer must say that the role doesn't exist";
  // Returns the number of names found. With flag 1 a part of the name is enough, with flag 0 the
  // whole name must match; capital letters don't matter in either case.
  const auto found = [&](const char* name, std::uint32_t flag) {
    ann.client.Send(TCM_ROLEABSTRACT_NAME{.Name = name, .src = 0, .flag = flag});
    return ann.client.Await<TSM_ROLEABSTRACT_NAME>().list.size();
  };
  EXPECT_EQ(found("layer", 1), 1u) << "without the player who searches";
  EXPECT_EQ(found("layer", 0), 0u);
  EXPECT_EQ(found("player1", 0), 1u);
  // Lowering only ASCII letters would leave these names different from what is searched.
  people.emplace_back(world, "Лиса");
  EXPECT_EQ(found("ИСА", 1), 1u) << "capital letters of all alphabets";
  EXPECT_EQ(found("лиса", 0), 1u);
}

}  // namespace
