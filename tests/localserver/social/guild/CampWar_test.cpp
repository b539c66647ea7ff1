// The war of the camps: its schedule, the choice of a camp, and the rewards.
#include "localserver/social/guild/CampWar.h"

#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CAMPMANEUVER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/social/CampRules.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <deque>
#include <filesystem>
#include <fstream>
#include <set>

namespace {

using namespace localserver;
using namespace PROTO_CAMPMANEUVER;
using namespace PROTO_CMD_TYPE;

// A calendar without the other events that take turns with this war.
struct OnlyTheWar : TempFolder {
  // The copy is made first, because it would otherwise overwrite the short calendar. The lines are
  // read from the original folder, as opening the copy for writing empties it. Only the heading
  // and the rows of the war are kept.
  OnlyTheWar() : TempFolder("camp_war_data") {
    const std::filesystem::path& path = *this;
    std::filesystem::copy("data/server", path,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    std::ofstream calendar(path / "activities.tsv");
    std::ifstream all("data/server/activities.tsv");
    for (std::string line; std::getline(all, line);)
      if (line.starts_with("name") || line.starts_with("campwar")) calendar << line << "\n";
  }
};

// A world whose clock and calendar the test controls. The clock and the data folder are declared
// before the world, which needs both when it is made. Tests either move the clock and let the
// schedule work, or set a phase directly with Put.
struct CampServer : testing::Test {
  static void SetUpTestSuite() { UseTables(); }

  Clock::Stepped clock{1698836400};  // 1 November 2023, a Wednesday
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  const OnlyTheWar data;
  World world{loop, World::Options{.data = data}};
  CampWar& war = world.lobby.Part<CampWar>();
  std::deque<LobbyClient> people;

  // Names go on from the number of clients so far: PlayerA, PlayerB and so on. Those already here
  // get their level again too, and their messages are forgotten, so a later Await finds new
  // answers.
  void Come(int count) {
    for (int i = 0; i < count; ++i) people.emplace_back(world, "Player" + std::string(1, char('A' + people.size())));
    world.lobby.Do("ranks", [&] {
      for (const Player& player : world.lobby.Online()) player.SetLevel(12);
    });
    for (LobbyClient& one : people) {
      one.Settle();
      one.Forget();
    }
  }
  // Changes the phase without waiting for the calendar and fails if Do doesn't succeed. The
  // messages it causes are dropped.
  void Put(CampWar::Phase phase) {
    ASSERT_TRUE(world.lobby.Do("a phase", [&] { war.Put(phase); }));
    for (LobbyClient& one : people) {
      one.Settle();
      one.Forget();
    }
  }
  // Doesn't wait for the answer, so callers await it or settle.
  void Join(LobbyClient& who) { who.Send(CMD_TYPE_CAMPMANEUVER, CM_JOIN_CAMP); }
  // Counts the mails of one kind in the database. Within these tests the name hides the class
  // Mails.
  int Mails(RoleId role, std::uint32_t kind) {
    return world.db.First<int>("SELECT COUNT(*) FROM mail WHERE role = ? AND template = ?", role, kind).value_or(0);
  }
  std::uint32_t Refusal(LobbyClient& who) { return who.Await<TSM_CAMP_ERROR>().Error; }
};

TEST_F(CampServer, LastsAWeekAndNeedsThreePlayers) {
  Come(2);
  std::set<int> announced, open;
  // Each round moves the clock by a day and a minute. Over the month that adds up to about half an
  // hour, so the date stays in step with day.
  for (int day = 1; day <= 30; ++day, clock.Advance(86400)) {
    people[0].Settle();
    if (day == 10) Come(1);  // the war needs a player for each of the three camps
    people[0].Settle();
    clock.Advance(60);
    people[0].Settle();
    const std::tm date = Clock::LocalDate();
    if (war.PhaseNow() != CampWar::Gone) announced.insert(date.tm_mday);
    // These days are also in announced, which takes in each phase but Gone.
    if (war.PhaseNow() == CampWar::Running || war.PhaseNow() == CampWar::Selling) open.insert(date.tm_mday);
  }
  // It runs for the rest of that week. The next war isn't announced while the last one is still shown, so it pauses for
  // a week.
  EXPECT_EQ(open, (std::set{10, 11, 12, 20, 21, 22, 23, 24, 25, 26}));
  // On the 10th the third player comes and the war opens the same day. The 13th, 14th, 27th and
  // 28th follow a war that has closed, and the 18th and 19th come before the one that opens on the
  // 20th.
  EXPECT_EQ(announced, (std::set{10, 11, 12, 13, 14, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28}));
}

TEST_F(CampServer, SendsNewcomersWhereTheyAreNeeded) {
  Come(7);
  Put(CampWar::Announced);
  // An announced war can't be joined yet.
  Join(people[0]);
  EXPECT_EQ(Refusal(people[0]), 410u);
  Put(CampWar::Running);
  std::map<std::uint32_t, int> camps;
  for (LobbyClient& one : people) {
    // Nobody has points, so the camps fill up evenly: seven players make 3, 2 and 2.
    Join(one);
    ++camps[one.Await<TSM_CAMP_ID>().ID];
  }
  EXPECT_EQ(camps, (std::map<std::uint32_t, int>{{1, 3}, {2, 2}, {3, 2}}));
  // A camp is chosen once for the whole war.
  Join(people[3]);
  EXPECT_EQ(Refusal(people[3]), 412u);
  // Role 2 belongs to people[1]. Camps 2 and 3 have two members each, so the points decide, and
  // the newcomer goes to the camp with fewer.
  world.lobby.Do("a pennant", [&] { world.lobby.Of(2).Give({Pennant::kItem, 3}); });
  people[1].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = 3});  // now camp 2 has more points than camp 3
  people[1].Settle();
  Come(1);
  Join(people[7]);
  EXPECT_EQ(people[7].Await<TSM_CAMP_ID>().ID, 3u);
}

TEST_F(CampServer, CampsWithEqualPointsWinTogether) {
  Come(3);
  Put(CampWar::Running);
  EXPECT_EQ(SoleLeader(war.Points()), 0u) << "nobody has raised a pennant";
  for (LobbyClient& one : people) Join(one);
  people[2].Settle();
  world.lobby.Do("pennants", [&] {
    // Both raise the same number, so camps 1 and 2 are level and there is no sole leader, which 0
    // stands for.
    for (const RoleId role : {1, 2}) {
      const Player player = world.lobby.Of(role);
      player.Give({Pennant::kItem, Pennant::kForPrize});
      war.Raise(player, Pennant::kForPrize);
    }
  });
  EXPECT_EQ(SoleLeader(war.Points()), 0u);
  Put(CampWar::Over);
  // The comparison with a bool means one mail for roles 1 and 2 and none for role 3.
  for (const RoleId role : {1, 2, 3}) EXPECT_EQ(Mails(role, kCampVictoryMail), role != 3) << role;
}

TEST_F(CampServer, PennantsAreFoundSoldAndRaisedAndTheBestAreRewardedOnce) {
  Come(3);
  // Refused in turn because no war is running and, further down, because the player has no camp.
  people[0].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = 1});
  EXPECT_EQ(Refusal(people[0]), 410u);
  Put(CampWar::Running);
  people[0].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = 1});
  EXPECT_EQ(Refusal(people[0]), 411u);
  for (LobbyClient& one : people) {
    Join(one);
    one.Settle();
  }

  // Looks the player up at each call, so the count is the present one.
  const auto has = [&](RoleId role, std::uint32_t item) { return world.lobby.Of(role).Count(item); };
  BattlePlan plan;
  // Roles 1 and 2 take one seat on each side, and ending the battle for camp 0 makes role 1 the
  // winner.
  for (const std::uint32_t camp : {0u, 1u})
    plan.seats.push_back({.role = std::to_string(camp + 1), .camp = camp, .vehicle = VehicleOf(110024)});
  Fights& fights = world.lobby.Part<Fights>();
  Battle& battle = *fights.battles.Find(fights.Start(std::move(plan)));
  for (Seat& seat : battle.Seats()) seat.orders = 9;
  battle.End(0, BATTLEPROP::EBattleWinReasonDefaultKillCount);
  EXPECT_EQ(has(1, Pennant::kItem), 2) << "the winner";
  EXPECT_EQ(has(2, Pennant::kItem), 1);

  // Pennants aren't for sale while the war is merely Running, and the next lines change the phase.
  people[2].Send(TCM_INTEGRAL_BUY_ITEM{.ItemCount = 1});
  EXPECT_EQ(Refusal(people[2]), 415u);
  Put(CampWar::Selling);
  world.lobby.Do("gold", [&] { world.lobby.Of(3).Give({2001, 100}); });
  // Noted after the gold is given, so the sums below measure purchases and prizes alone.
  const std::int64_t gold = has(3, 2001), silver = has(3, 2002), camp = has(3, 2011);
  // None, too many, and a count whose price would not fit into 32 bits. The check of the gold
  // further down also shows that these refusals cost nothing.
  for (const std::uint32_t count : {0u, 1000u, UINT32_MAX}) {
    people[2].Send(TCM_INTEGRAL_BUY_ITEM{.ItemCount = count});
    people[2].Await<TSM_CAMP_ERROR>();
  }
  // Ten pennants for 100 gold, so 10 each.
  people[2].Send(TCM_INTEGRAL_BUY_ITEM{.ItemCount = 10});
  people[2].Settle();
  EXPECT_EQ(has(3, 2001), gold - 100);
  // She holds ten, so 11 is one too many.
  for (const std::uint32_t count : {0u, 11u, UINT32_MAX}) {
    people[2].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = count});
    EXPECT_EQ(Refusal(people[2]), 413u);
  }
  people[2].Forget();
  people[2].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = 10});
  // Ten pennants bring 100 points. Camp 3 is at index 2, as the list starts with camp 1.
  EXPECT_EQ(people[2].Await<TSM_CAMP_INTEGRAL>().Integral, (std::vector<std::uint32_t>{0, 0, 100}));
  EXPECT_EQ(people[2].Await<TSM_CAMP_INTEGRAL_OWN>().Integral, 100u);
  // That is 100 silver and 5 of item 2011 for each pennant raised.
  EXPECT_EQ(has(3, 2002), silver + 1000);
  EXPECT_EQ(has(3, 2011), camp + 50);
  // Raises the two pennants won in the battle, which keeps camp 1 well behind camp 3.
  people[0].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = 2});
  people[0].Settle();

  Put(CampWar::Over);
  // Ends the war a second time: the counts below must still be one mail of each kind for role 3,
  // not two.
  Put(CampWar::Over);
  people[0].Send(TCM_INTEGRAL_BUY_INTEGRAL{.ItemCount = 1});
  EXPECT_EQ(Refusal(people[0]), 410u);
  for (const RoleId role : {1, 2, 3}) {
    EXPECT_EQ(Mails(role, kCampWarMail), role == 3) << role << ": two pennants win nothing";
    EXPECT_EQ(Mails(role, kCampVictoryMail), role == 3) << role << " has raised for the best camp";
  }
  Put(CampWar::Gone);
  EXPECT_FALSE(war.Now());
  // Only after Gone does a new war begin, and then choices and points of the last one no longer
  // count.
  Put(CampWar::Announced);
  EXPECT_EQ(war.CampOf(1), 0u) << "a new war";
  EXPECT_EQ(war.Points(), (std::vector<std::uint32_t>{0, 0, 0}));
}

}  // namespace
