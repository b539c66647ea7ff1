// Voice chat: which players hear each other.
#include "localserver/battle/Fights.h"
#include "localserver/match/Teams.h"
#include "protocol/PROTO_VOICE.h"
#include "state/lobby/GuideDatas.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <deque>

namespace {

using namespace localserver;
using namespace PROTO_VOICE;

// Four players in one world with a clock that moves only when told. Role ids follow the order of
// arrival, so the player at index 0 has role 1, and the helpers take the index. The clock is
// declared before the world, so that it is in place when the world starts, and the clients after
// it, so that they go first.
struct VoicesTest : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  VoicesTest() {
    // Has to be set before the clients are made below, because it runs when each role is created.
    world.lobby.OnNewRole([](Player& player) {  // a rank that allows teams
      player.SetLevel(5);
      player.db.Run("UPDATE role_facts SET guide = ? WHERE role = ?", GuideDatas::kEnd, player.role);
    });
    for (const char* name : {"Ann", "Bob", "Cid", "Dan"}) people.emplace_back(world, name);
  }

  Player Of(std::size_t who) { return world.lobby.Of(RoleId(who + 1)); }
  // Returns the team's id, which is also the name of its voice channel.
  std::string MakeTeam() {  // of the first two players
    std::string id;
    world.lobby.Do("a team", [&] {
      Teams& teams = world.lobby.Part<Teams>();
      Player ann = Of(0), bob = Of(1);
      teams.Create(ann, 101);
      teams.Invite(ann, {bob.Uid()});
      teams.Join(bob, ann.Uid(), 0, "");
      id = teams.Of(ann.role)->id;
    });
    return id;
  }
  // Opens the microphone as well, so that what Say sends can be heard whatever the state after
  // joining is.
  void Enter(std::size_t who, const std::string& channel) {
    people[who].Send(TCM_VOICE_JOIN{.channel = channel});
    EXPECT_EQ(people[who].Await<TSM_VOICE_JOIN>().user, who + 1);
    people[who].Send(TCM_VOICE_MUTE{.muted = false});
  }
  // The numbers go on across calls and players, so each piece in a test has its own. Everybody
  // settles, so the pieces have been passed on before HeardBy looks.
  void Say(std::size_t who, int pieces, std::size_t bytes = 60) {
    for (int i = 0; i < pieces; ++i)
      people[who].Send(TCM_VOICE_SOUND{.sound = std::vector<std::uint8_t>(bytes, 7), .number = ++number});
    Settle();
  }
  void Settle() {
    for (LobbyClient& one : people) one.Settle();
  }
  // Forgets the other messages too: anything else to be awaited must be read before this call.
  std::vector<std::uint32_t> HeardBy(std::size_t who) {  // numbers of the sound packets since the last call
    std::vector<std::uint32_t> numbers;
    for (const MessageObject& one : people[who].received)
      if (const auto piece = one.Rec<TSM_VOICE_SOUND>()) numbers.push_back(piece->number);
    people[who].Forget();
    return numbers;
  }

  Clock::Stepped clock;
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  std::deque<LobbyClient> people;
  std::uint32_t number = 0;
};

TEST_F(VoicesTest, InABattleOnlyTheOwnSideHears) {
  for (LobbyClient& one : people) {
    one.Send(PROTO_TEAM::TCM_TEAM_CREATE_ALONE{.StdModeID = 101, .VehicleID = 110024});
    one.Settle();
  }
  // Twenty steps of a quarter second give the matchmaking five seconds to put the four into one
  // battle.
  for (int i = 0; i < 20; ++i) {
    clock.Advance(0.25);
    Settle();
  }
  Battles& battles = world.lobby.Part<Fights>().battles;
  const auto seat = [&](std::size_t who) { return battles.Of(Of(who).Uid())->SeatOf(Of(who).Uid()); };
  // A side's channel is the battle's id, an underscore and the camp.
  const auto side = [&](std::uint32_t camp) { return battles.Of(Of(0).Uid())->id + "_" + std::to_string(camp); };
  std::vector<std::size_t> sides[2];
  for (std::size_t who = 0; who < 4; ++who) {
    // Checked before seat() is used, which follows the pointer to the battle.
    ASSERT_TRUE(battles.Of(Of(who).Uid())) << who;
    ASSERT_EQ(battles.Of(Of(who).Uid()), battles.Of(Of(0).Uid()));
    sides[seat(who)->camp].push_back(who);
    Enter(who, side(seat(who)->camp));
  }
  // Two of four on one side leave two on the other, so both indexes used below exist.
  ASSERT_EQ(sides[0].size(), 2u);
  Settle();
  Say(sides[0][0], 50);
  EXPECT_EQ(HeardBy(sides[0][1]).size(), 50u);
  for (const std::size_t other : sides[1]) EXPECT_TRUE(HeardBy(other).empty());

  LobbyClient& spy = people[sides[1][0]];
  // A player of the other camp is turned away with a message to leave that channel, and hears
  // nothing afterwards.
  spy.Send(TCM_VOICE_JOIN{.channel = side(0)});
  EXPECT_EQ(spy.Await<TSM_VOICE_LEAVE>().channel, side(0));
  Say(sides[0][0], 5);
  EXPECT_TRUE(HeardBy(sides[1][0]).empty());

  LobbyClient guest(world, "Eve");  // spectators have no seat either
  guest.Send(TCM_VOICE_JOIN{.channel = side(0)});
  EXPECT_EQ(guest.Await<TSM_VOICE_LEAVE>().channel, side(0));
}

TEST_F(VoicesTest, FormerMembersAndBlockedPlayersAreNotHeard) {
  const std::string team = MakeTeam();
  for (const std::size_t who : {0, 1}) Enter(who, team);
  Settle();
  Say(0, 3);
  EXPECT_EQ(HeardBy(1), (std::vector<std::uint32_t>{1, 2, 3}));
  people[0].Send(TCM_VOICE_MUTE{.muted = true});
  Say(0, 3);
  EXPECT_TRUE(HeardBy(1).empty()) << "their microphone is closed";
  people[0].Send(TCM_VOICE_MUTE{.muted = false});
  people[1].Send(CMD_TYPE_SOCIAL_VOICE, CM_VOICE_LEAVE);
  Settle();
  Say(0, 3);
  EXPECT_TRUE(HeardBy(1).empty()) << "they have left";
  // Joins again, so that the silence checked next comes from the block and not from having left.
  Enter(1, team);

  // Bob, role 2, has blocked Ann, role 1. Both are still in the channel.
  world.db.Run("INSERT INTO blocked (role, other) VALUES (2, 1)");
  Say(0, 3);
  EXPECT_TRUE(HeardBy(1).empty());
  // Lifted again, or it would hide whether the expulsion has any effect.
  world.db.Run("DELETE FROM blocked");

  world.lobby.Do("they are expelled", [&] {
    Player ann = Of(0);
    world.lobby.Part<Teams>().Expel(ann, Of(1).Uid());
  });
  Say(0, 3);
  // Being expelled also ends the voice channel, without a request by the player. This is awaited
  // before HeardBy, which would forget it.
  EXPECT_EQ(people[1].Await<TSM_VOICE_LEAVE>().channel, team);
  EXPECT_TRUE(HeardBy(1).empty());
  // The other direction counts as well: who was expelled isn't heard by the team.
  Say(1, 3);
  EXPECT_TRUE(HeardBy(0).empty());
}

TEST_F(VoicesTest, ExcessSoundIsDroppedAndTheConnectionHolds) {
  const std::string team = MakeTeam();
  for (const std::size_t who : {0, 1}) Enter(who, team);
  Settle();
  // The clock stands still meanwhile, so no new allowance builds up: of 1000 pieces at least 100
  // and fewer than 200 get through.
  Say(0, 1000);
  const std::size_t first = HeardBy(1).size();
  EXPECT_GE(first, 100u) << "delayed messages arrive together";
  EXPECT_LT(first, 200u);
  // One second is enough to allow 50 more pieces.
  clock.Advance(1);
  Say(0, 50);
  EXPECT_EQ(HeardBy(1).size(), 50u) << "they are heard again";
  // One piece of 5000 bytes, where the others have 60, isn't passed on.
  Say(0, 1, 5000);
  EXPECT_TRUE(HeardBy(1).empty());
  // Repeated joins must not flood the others: 200 of them may cause fewer than 60 messages to Bob,
  // counted since HeardBy forgot the earlier ones.
  for (int i = 0; i < 200; ++i) people[0].Send(TCM_VOICE_JOIN{.channel = team});
  Settle();
  EXPECT_LT(people[1].received.size(), 60u);
}

}  // namespace
