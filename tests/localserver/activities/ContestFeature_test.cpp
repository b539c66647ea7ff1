// Contests: which battles count, the ranking, and the prizes that are mailed once at the end. Also contests between
// guilds.
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/Contests.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_ARMY_ACTIVITY.h"
#include "protocol/PROTO_RANK.h"
#include "rules/social/CampRules.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <filesystem>
#include <fstream>
#include <map>

namespace contest_test {

using namespace localserver;
using namespace PROTO_RANK;

using Clock::kDay;
// The idle seats of each battle are roles 9001 to 9003, clear of the roles from 1001 on that the
// tests put into the ranking by hand.
constexpr RoleId kIdle = 9000;

// Begin opens an event, Fight feeds battle results into the scores, Pass moves time until contests
// close, and Prizes reads the mails that follow. Members are built in the order of declaration, so
// the clock must stay before the world, the world before the client, and the client before the
// player taken from it.
struct ContestTest : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  Clock::Stepped clock{1767571200 + 12 * 3600};  // a Monday
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();

  void Begin(const std::string& event, int param) {
    world.lobby.Do("a contest", [&] {
      player.SetLevel(12);
      const std::int64_t now = Clock::UnixTime();
      world.lobby.Part<Activities>().Put(
          event, {.shown = now, .begin = now, .end = now + 3 * kDay, .showEnd = now + 4 * kDay, .param = param});
    });
    ann.Settle();
  }
  // The given player gets 12 shots and three hits per kill, so one kill means 3 of 12, or 25
  // percent. A test of the hit rate needs at most four kills, since more would give more hits than
  // shots.
  void Fight(RoleId who, std::uint32_t kills, EMatchMode mode = EMatchMode::EMatchModeNormal) {
    BattleResult result{.matchMode = mode, .winner = 0};
    for (const RoleId other : {1, 2, 3}) {  // who do nothing, give up, or have no fuel: they get no points
      // Each idle seat has a single reason to be left out. The second and third do have ten
      // orders, so that missing orders can't be what excludes them.
      result.seats.push_back({.role = std::to_string(kIdle + other), .orders = other == 1 ? 0 : 10});
      result.seats.back().deserted = other == 2;
      result.seats.back().report.noFule = other == 3;
    }
    result.seats.push_back({.role = std::to_string(who),
                            .stats = {{BATTLEPROP::EBattleStatAtkKill, kills},
                                      {BATTLEPROP::EBattleStatAtkCount, 12},
                                      {BATTLEPROP::EBattleStatAtkHit, 3 * kills}}});
    world.lobby.Do("a battle", [&] { CountForContests(world.lobby, result); });
  }
  // The clock moves first, so that the client's turn and the turn of the activities both run at
  // the new time. Settling last lets their messages arrive before a test looks.
  void Pass(std::int64_t seconds) {
    clock.Advance(double(seconds));
    ann.Turn();
    world.lobby.Part<Activities>().Turn();
    ann.Settle();
  }
  void FoundGuild() {
    world.lobby.Do("a guild", [&] {
      player.Give({{2002, 100'000}, {1001, 20}});
      world.lobby.Part<Guilds>().Found(
          player,
          {.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = PROTO_ARMY_FRAME::eJoinSet_Immediate});
    });
  }
  // The first parameter of these mails is the place, as text. An empty list means no prize, and
  // two entries would mean that it was mailed twice.
  std::vector<std::string> Prizes(RoleId who, std::uint32_t kind) {
    std::vector<std::string> places;
    for (const Mails::Record& mail : world.lobby.Part<Mails>().Of(who))
      if (mail.template_ == kind) places.push_back(mail.param_list.at(0));
    return places;
  }
};

TEST_F(ContestTest, FiveBattlesADayCountAndEachPlayerGetsOnePrize) {
  constexpr std::uint32_t kDestroyed = 203;
  Begin("ranking", kDestroyed);
  const Scores& scores = world.lobby.Part<Scores>();
  // Of these seven battles the best five count: 3 + 4 + 2 + 5 + 6 = 20. The mixed order matters,
  // because the first five or the last five would give another sum.
  for (const std::uint32_t kills : {3u, 0u, 4u, 1u, 2u, 5u, 6u}) Fight(player.role, kills);
  Fight(player.role, 30, EMatchMode::EMatchModePVEDefend);
  EXPECT_EQ(scores.Of(kDestroyed, player.role).points, 3u + 4 + 2 + 5 + 6);
  for (const RoleId other : {1, 2, 3}) EXPECT_EQ(scores.Of(kDestroyed, kIdle + other).place, 0u) << other;
  Pass(kDay);
  // Three battles without a kill add a point each, 20 + 3 = 23. They also bring the player to 7 +
  // 3 = 10 battles, so those beyond the daily five still count towards a prize.
  for (int i = 0; i < 3; ++i) Fight(player.role, 0);
  EXPECT_EQ(scores.Of(kDestroyed, player.role).points, 23u) << "a battle is worth a point at least";

  constexpr RoleId kFirst = 1001, kLast = 1129;  // 129 other players, in order of their points
  // Points run from 199 for role 1001 down to 71 for role 1129, all above the player's 23, who is
  // therefore 130th. They are added without battles, so the first role gets its ten by hand below.
  for (RoleId who = kFirst; who <= kLast; ++who)
    world.lobby.Do("others", [&] { world.lobby.Part<Scores>().Add(kDestroyed, who, 1200 - who); });
  world.lobby.Do("battles of the first", [&] {
    world.lobby.Of(kFirst).Tally("contest ranking battles", world.lobby.Part<Activities>().Now("ranking")->begin) = 10;
  });

  ann.Send(TCM_RANK_ACTIVITY{.rank_id = kDestroyed, .from_idx = 1, .to_idx = 5000, .param_list = {}});
  const auto message = ann.Await<TSM_RANK_ACTIVITY>();
  EXPECT_EQ(message.player_list.size(), Scores::kPage)
      << "whoever returns to the list requests all that they have read";
  EXPECT_EQ(message.rank_idx, 130u);
  EXPECT_EQ(message.last_value, 1200u - (kFirst + 9)) << "what the tenth has";
  ann.Send(TCM_RANK_ACTIVITY{.rank_id = 201, .from_idx = 1, .to_idx = 20});
  EXPECT_NE(ann.Await<TSM_ERROR>().error, 0u) << "another time's";

  // The first step lands exactly on the end, three days after the begin, and the second goes past
  // the day on show. A prize mailed at both would be found twice.
  for (int time = 0; time < 2; ++time) Pass(2 * kDay);
  using Places = std::vector<std::string>;
  EXPECT_EQ(Prizes(kFirst, kContestMail), Places{"1"});
  EXPECT_EQ(Prizes(kFirst + 1, kContestMail), Places{}) << "without ten battles";
  // The place is still 130 although others ahead get nothing: players without enough battles keep
  // their places in the ranking.
  EXPECT_EQ(Prizes(player.role, kContestMail), Places{"130"}) << "with ten";
}

// Only players behind the first ten needed ten battles.
TEST_F(ContestTest, AnUpdateDoesntChangeTheRulesOfARunningContest) {
  constexpr std::uint32_t kDestroyed = 203;
  constexpr RoleId kFirst = 1001, kEleventh = 1011;
  Begin("ranking", kDestroyed);
  world.lobby.Do("as before", [&] {
    // The minimum is kept per contest, under its begin. Storing 0 makes this one look like a
    // contest that began without the rule, and it must finish that way.
    world.lobby.Tally("least for ranking", world.lobby.Part<Activities>().Now("ranking")->begin) = 0;
    for (RoleId who = kFirst; who <= kEleventh; ++who) world.lobby.Part<Scores>().Add(kDestroyed, who, 1200 - who);
  });
  for (int time = 0; time < 2; ++time) Pass(3 * kDay);
  EXPECT_EQ(Prizes(kFirst, kContestMail).size(), 1u);
  EXPECT_EQ(Prizes(kEleventh, kContestMail).size(), 0u);
}

TEST_F(ContestTest, TheMarksmensRankingHasItsEventsId) {
  Begin("marksmen", 204);
  Fight(player.role, 1);
  ann.Send(TCM_RANK_REQUEST{.rank_id = world.lobby.Part<Activities>().IdOf("marksmen"), .from_idx = 1, .to_idx = 50});
  const auto message = ann.Await<TSM_RANK_RESULT>();
  EXPECT_EQ(message.rank_id, 204u);
  EXPECT_EQ(message.rank_value, 25u) << "three of twelve shots";
  // With the battle above these make ten. Without them the player would have a place but no prize.
  for (int i = 1; i < 10; ++i) Fight(player.role, 1);
  Pass(3 * kDay);
  EXPECT_EQ(Prizes(player.role, kContestMail).size(), 1u);
}

TEST_F(ContestTest, AGuildsPrizeIsForAllWhoGaveExceptThoseWhoLeft) {
  Begin("collection", 207);
  Guilds& guilds = world.lobby.Part<Guilds>();
  FoundGuild();
  LobbyClient bob{world, "Bob"}, eve{world, "Eve"};
  Player expelled = bob.OnServer(), leaves = eve.OnServer();
  world.lobby.Do("members", [&] {
    for (Player* one : {&expelled, &leaves}) {
      one->SetLevel(12);
      one->Give({{1001, 20}});
      guilds.Apply(*one, guilds.Of(player.role)->id);
    }
  });
  for (LobbyClient* one : {&ann, &bob, &eve}) {
    one->Send(PROTO_ARMY_ACTIVITY::TCM_DONATE{.count = 7});
    one->Settle();
  }
  // They go after donating, so the guild has 3 * 7 = 21 pieces. The next test shows that 19 win
  // nothing, so the prize also proves that the pieces of those who are gone still count for the
  // guild.
  world.lobby.Do("fewer members", [&] {
    guilds.Expel(player, expelled.role);
    guilds.Leave(leaves);
  });
  for (int time = 0; time < 2; ++time) Pass(3 * kDay);
  using Places = std::vector<std::string>;
  EXPECT_EQ(Prizes(player.role, kCollectionMail), Places{"1"});
  EXPECT_EQ(Prizes(expelled.role, kCollectionMail), Places{"1"});
  EXPECT_EQ(Prizes(leaves.role, kCollectionMail), Places{});
}

TEST_F(ContestTest, AFewPiecesWinAGuildNothing) {
  // The round without a prize has to come first, because mails pile up over both rounds and the
  // check compares their number with 0, then 1. The guild is founded once and stays, while the
  // second event has its own begin and therefore its own minimum.
  for (const bool before : {false, true}) {
    Begin("collection", 207);
    if (!before) FoundGuild();
    const std::int64_t begin = world.lobby.Part<Activities>().Now("collection")->begin;
    if (before) world.lobby.Do("as before", [&] { world.lobby.Tally("least for collection", begin) = 0; });
    ann.Send(PROTO_ARMY_ACTIVITY::TCM_DONATE{.count = before ? 1u : 19u});
    ann.Settle();
    for (int time = 0; time < 2; ++time) Pass(3 * kDay);
    EXPECT_EQ(Prizes(player.role, kCollectionMail).size(), before) << "an event from before this rule";
  }
}

// In every language.
TEST_F(ContestTest, TextsSayHowManyPiecesAndPennantsWinAPrize) {
  Begin("collection", 207);
  const Activities& events = world.lobby.Part<Activities>();
  const std::string pieces = std::to_string(events.LeastFor("collection", *events.Now("collection")));
  const std::string pennants = std::to_string(Pennant::kForPrize);
  const std::map<std::string, std::string> needed = {
      {"ID_GuildCollectionText", pieces}, {"ID_Camp_ActivityText", pennants}, {"ID_Camp_WinTipLabel", pennants}};
  std::size_t found = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator("data/texts")) {
    std::ifstream sheet(file.path());
    // Files of other types end the loop before a line is read.
    for (std::string line; file.path().extension() == ".tsv" && std::getline(sheet, line);) {
      const auto text = needed.find(line.substr(0, line.find('\t')));
      if (text == needed.end()) continue;
      ++found;
      // The line is split at its last tab, and the number must stand in both halves. One search of
      // the whole line would miss a last column that has an outdated number.
      for (const std::string& words : {line.substr(0, line.rfind('\t')), line.substr(line.rfind('\t'))})
        EXPECT_NE(words.find(text->second), words.npos) << file.path() << ": " << line;
    }
  }
  // Without this the test would pass if no sheet had these IDs. More hits than IDs means that at
  // least one of them was found more than once.
  EXPECT_GT(found, needed.size());
}

}  // namespace contest_test
