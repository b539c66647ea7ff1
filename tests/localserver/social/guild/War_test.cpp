// The guild war: matchmaking, rewards, and the results of a month.
#include "localserver/social/guild/GuildWar.h"

#include "base/Files.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Calendar.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_TEAM.h"
#include "tables/row_names.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <deque>
#include <set>

namespace {

using namespace localserver;
using namespace PROTO_ARMY_FRAME;
using namespace PROTO_TEAM;

// Plays the guild war on a whole World whose clock moves when a test advances it. Battles reach
// the war in two ways: clients ask for one and it is matched, played and ended, or a test fills a
// BattleResult by hand and passes it to GuildWar::Count inside Lobby::Do. What came of it is read
// from the score boards, from answers to the clients and from the mail table. Tests refer to
// players by number, in the order in which their clients were created, so the clients come first
// and the guilds that list their numbers follow.
struct WarServer : testing::Test {
  static void SetUpTestSuite() { UseTables(); }

  // In New York, where main puts all tests, this is seven in the morning. Tests that advance by
  // whole days therefore stay far from midnight, even when summer time ends on 5 November and the
  // hour becomes six.
  Clock::Stepped clock{1698836400};  // 1 November 2023, a Wednesday
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  Guilds& guilds = world.lobby.Part<Guilds>();
  GuildWar& war = world.lobby.Part<GuildWar>();
  Battles& battles = world.lobby.Part<Fights>().battles;

  // Creates a guild whose members joined long enough ago to fight for it.
  std::int64_t Found(const std::string& name, const std::vector<RoleId>& members) {
    world.db.Run("INSERT INTO guild (name, join_set, join_level, join_vip, created) VALUES (?, 1, 1, 0, 0)", name);
    const auto id = world.db.First<std::int64_t>("SELECT id FROM guild WHERE name = ?", name).value_or(0);
    // The first member listed becomes the master. All joined 601 seconds ago, which is long enough
    // to fight, while a test below expects 60 seconds to be refused.
    for (const RoleId role : members)
      world.db.Run("INSERT INTO guild_member (role, guild, job, joined, level_seen) VALUES (?, ?, ?, ?, 1)", role, id,
                   role == members.front() ? eArmyJob_Master : eArmyJob_Normal, Clock::UnixTime() - 601);
    return id;
  }
  void Rise() {
    // This reaches just the players who are online at the moment, so call it after the clients
    // have been created.
    for (Player player : world.lobby.Online()) world.lobby.Do("a rank", [&] { player.SetLevel(6); });
  }
  // The first player wins a battle for their guild.
  void Fight(std::uint32_t kills) {
    world.lobby.Do("a battle", [&] {
      // The seat names no camp and so keeps the default one, which has to be camp 0 for this to be
      // a victory. The kills are credited to whatever guild role 1 belongs to at the time of the
      // call.
      BattleResult result{.matchMode = GuildWar::kMode, .winner = 0, .seconds = 300};
      result.seats.push_back(
          {.role = "1", .stats = {{BATTLEPROP::EBattleStatAtkKill, kills}}, .orders = 9, .present = true});
      war.Count(result);
    });
  }
  std::vector<std::string> Prizes(std::uint32_t kind) const {  // of the first player
    return world.db.Rows<std::string>("SELECT params FROM mail WHERE role = 1 AND template = ?", kind);
  }
  template <class People> void Pass(People& people, double seconds) {
    // A quarter of a second is exact in binary, so the number of rounds is too: 0.5 seconds give
    // two rounds and 2 seconds give eight. In each round the clock moves first and then every
    // client takes its turn.
    for (double passed = 0; passed < seconds; passed += 0.25) {
      clock.Advance(0.25);
      for (LobbyClient& one : people) one.Turn();
    }
  }
};

TEST_F(WarServer, GuildsMeetWithoutLongWaitsOrFightsWithinAGuild) {
  std::deque<LobbyClient> people;
  for (const char* name : {"Ann", "Amy", "Bob", "Ben"}) people.emplace_back(world, name);
  Rise();
  const std::int64_t first = Found("Copper Foxes", {1, 2}), second = Found("Salt Owls", {3, 4});
  people[0].Settle();
  people[0].Forget();
  people[0].Send(TCM_TEAM_CREATE_ALONE{.StdModeID = 1101, .VehicleID = 110024});
  EXPECT_EQ(people[0].Await<TSM_TEAM_MATCH_ENTER>().Error, 311u) << "it is Wednesday morning";
  // Two hours are more than the 900 seconds played below, so the mode cannot close in the middle
  // of the test.
  world.lobby.Part<Calendar>().OpenFor(std::uint32_t(GuildWar::kMode), 7200);

  // A role is in `pressed` while it waits for a battle, with the time it asked. `again` holds the
  // earliest time of its next request; a missing entry reads as 0, so all four ask at once in the
  // first round.
  std::map<RoleId, double> pressed, again;
  std::map<RoleId, std::uint32_t> points, counted;
  std::map<std::string, double> ends;
  int met = 0, fought = 0;
  double longest = 0;
  // The fixed seed gives the same lengths of battles and rests in every run, so a failure can be
  // repeated.
  std::mt19937 random(11);
  for (const double end = Clock::Now() + 900; Clock::Now() < end; Pass(people, 0.5)) {
    for (RoleId role = 1; role <= 4; ++role) {
      Battle* battle = battles.Of(std::to_string(role));
      // This is the first round that sees a waiting player in a battle, so the wait ends here,
      // measured to half a second. Several players can share the battle, and try_emplace keeps the
      // end chosen for the first of them, 50 to 74 seconds from now.
      if (battle && pressed.contains(role)) {
        longest = std::max(longest, Clock::Now() - pressed[role]);
        pressed.erase(role);
        ends.try_emplace(battle->id, Clock::Now() + 50 + random() % 25);
      }
      if (battle || pressed.contains(role) || Clock::Now() < again[role]) continue;
      people[std::size_t(role - 1)].Send(TCM_TEAM_CREATE_ALONE{.StdModeID = 1101, .VehicleID = 110024});
      pressed[role] = Clock::Now();
    }
    for (auto one = ends.begin(); one != ends.end();) {
      if (Clock::Now() < one->second) {
        ++one;
        continue;
      }
      // The battle is looked up before the erase, because `one` points to the next entry
      // afterwards and the id would be lost.
      Battle* battle = battles.Find(one->first);
      one = ends.erase(one);
      ASSERT_TRUE(battle);
      std::map<std::int64_t, std::set<std::uint32_t>> camps;  // camps of each guild's players
      for (Seat& seat : battle->Seats()) {
        // A seat without a role has no player behind it. It must still show a guild's name, and it
        // is left out of the camps, so a battle against such a company has one guild in `camps`.
        if (seat.role.empty()) {
          EXPECT_FALSE(seat.player.army_name.empty()) << "a company";
          continue;
        }
        seat.orders = 5;
        // Three kills in each battle make the week's total easy to predict when it is checked
        // after the loop.
        seat.stats[BATTLEPROP::EBattleStatAtkKill] = 3;
        camps[guilds.Of(RoleOf(seat.role))->id].insert(seat.camp);
      }
      for (const auto& [guild, sides] : camps) EXPECT_EQ(sides.size(), 1u) << "guild " << guild << " fights itself";
      met += camps.size() == 2;
      ++fought;
      // The roles are noted before the battle ends, since they are needed afterwards for the rests
      // and the battle is not touched again after End.
      std::vector<RoleId> there;
      for (const Seat& seat : battle->Seats())
        if (!seat.role.empty()) {
          there.push_back(RoleOf(seat.role));
          // The expected points of a draw: 60 if both guilds took part, 30 against a company. Only
          // a player's first five battles score, so the sixth leaves the expected sum as it was.
          if (++counted[there.back()] <= 5) points[there.back()] += camps.size() == 2 ? 60 : 30;
        }
      battle->End(BattleResult::kNobody, BATTLEPROP::EBattleWinReasonLadderScore);
      for (const RoleId role : there) again[role] = Clock::Now() + 10 + random() % 40;
      // All four are compared, not just those who fought, so points given to the wrong player are
      // noticed too. Each guild has two members here, so its score is simply the sum of both.
      for (RoleId role = 1; role <= 4; ++role)
        EXPECT_EQ(war.Of(role, BoardId::GuildWarWeek).points, points[role]) << role;
      const auto& scores = world.lobby.Part<Scores>();
      EXPECT_EQ(scores.Of(BoardId::GuildWarMonth, first).points, points[1] + points[2]);
      EXPECT_EQ(scores.Of(BoardId::GuildWarWeek, second).points, points[3] + points[4]);
      EXPECT_EQ(scores.Of(BoardId::WarWeek, 3).points, points[3]);
    }
  }
  std::printf("%d battles, in %d of them both guilds; the longest wait %.2f s\n", fought, met, longest);
  // The division rounds down: of 20 battles, 20 * 2 / 3 = 13, so at least 14 must have had both
  // guilds in them.
  EXPECT_GT(met, fought * 2 / 3);
  EXPECT_LE(longest, 4);
  // A round takes at most about 4 seconds of waiting, 74 of battle and 49 of rest, so 900 seconds
  // hold some seven battles, more than the five that count.
  EXPECT_EQ(war.BattlesLeft(world.lobby.Of(1)), 0u);

  people[0].Forget();
  people[0].Send(TCM_ARMY_BATTLE_ASK{.requireType = EArmyBattleData_Week});
  const auto week = people[0].Await<TSM_ARMY_BATTLE_ASK>();
  ASSERT_EQ(week.ArmyBattleDataList.size(), 1u);
  // Two members with five counted battles of three kills each make 30. Kills in later battles must
  // not be added.
  EXPECT_EQ(week.ArmyBattleDataList[0].Kill, 2u * 5 * 3);
  // Each task's reward is given once.
  const std::int64_t silver = world.lobby.Of(1).Count(2002);
  people[0].Forget();
  // The same reward is requested twice, yet the silver must grow by 25,000 once. Settle comes
  // before the final count so that the second request has had its chance to pay as well.
  for (int i = 0; i < 2; ++i) people[0].Send(PROTO_ARMYBATTLE::TCM_ARMYBATTLE_TASK_REWARD{.TaskID = 5});
  const auto tasks = people[0].Await<PROTO_ARMYBATTLE::TSM_ARMYBATTLE_TASK_LIST>().TaskList;
  EXPECT_EQ(std::ranges::find(tasks, 5u, &PROTO_ARMYBATTLE::stTask::taskstdid)->status, 2u);
  people[0].Settle();
  EXPECT_EQ(world.lobby.Of(1).Count(2002), silver + 25'000);
}

TEST(WarCalendar, ItsChangesReachPlayersWhoAreOnline) {
  UseTables();
  Clock::Stepped clock;
  // The server's data is copied because the test overwrites calendar.tsv. The folder is declared
  // before the world, so it is destroyed after it and exists as long as the world uses it.
  const TempFolder data("war_calendar");
  std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
  World world(std::make_shared<IoLoop>(), {.data = data});
  LobbyClient ann(world, "Ann");
  world.db.Run("INSERT INTO guild (id, name, join_set, join_level, join_vip, created) VALUES (7, 'Owls', 1, 1, 0, 0)");
  world.db.Run("INSERT INTO guild_member (role, guild, job, joined, level_seen) VALUES (1, 7, ?, 1, 1)",
               eArmyJob_Master);
  ann.Settle();
  ann.Forget();
  // The first pass gives mode 11 a row for all seven days, the second leaves just the header. The
  // client must hear of both without asking, and a begin time of 0 means that nothing is
  // scheduled.
  for (const auto& [line, opens] : {std::pair("11\t0,1,2,3,4,5,6\t3\t5\n", true), std::pair("", false)}) {
    GameUtil::SaveStringToFile(data / "calendar.tsv", std::string("mode\tdays\tbegin\tend\n") + line);
    // The file is written before the clock moves, so the server has six seconds to notice the
    // change.
    clock.Advance(6);
    ann.Await<TSM_TEAM_PVEMODEL>();
    EXPECT_EQ(ann.Await<PROTO_ARMYBATTLE::TSM_ARMYBATTLE_INFO>().beginTime != 0, opens);
  }
}

TEST_F(WarServer, ATeamIsOfOneGuildWhoseMembersHaveBeenThereForAWhile) {
  std::deque<LobbyClient> people;
  for (const char* name : {"Ann", "Amy", "Bob", "Eve", "Kim"}) people.emplace_back(world, name);
  Rise();
  const std::int64_t foxes = Found("Copper Foxes", {1, 2});
  Found("Salt Owls", {3});
  // Found would make this member old enough, so the fifth player is added by hand with 60 seconds
  // in the guild.
  world.db.Run("INSERT INTO guild_member (role, guild, job, joined, level_seen) VALUES (5, ?, 5, ?, 1)", foxes,
               Clock::UnixTime() - 60);
  for (LobbyClient& one : people) {
    one.Settle();
    one.Forget();
  }
  people[0].Send(TCM_TEAM_CREATE_2{.StdModeID = 1101});
  EXPECT_EQ(people[0].Await<TSM_TEAM_ERROR>().Error, 311u);
  world.lobby.Part<Calendar>().OpenFor(std::uint32_t(GuildWar::kMode), 3600);
  people[0].Send(TCM_TEAM_CREATE_2{.StdModeID = 1101});
  people[0].Await<TSM_TEAM_INFO>();
  people[0].Send(TCM_TEAM_INVITATION_TOKEN{.Token = 300});
  // The invitation comes from one client and the requests to join from others, so it has to be
  // handled before they are sent.
  people[0].Settle();
  // The first number is an index into `people`, one less than the role: 2 is Bob of the other
  // guild, 3 is Eve without a guild, and 4 is Kim, who joined a minute ago.
  const std::pair<std::size_t, std::uint32_t> cases[] = {{2, eWar_OtherGuild}, {3, eGuild_None}, {4, eWar_TooNew}};
  for (const auto& [who, error] : cases) {
    people[who].Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300});
    EXPECT_EQ(people[who].Await<TSM_TEAM_ERROR>().Error, error) << who;
  }
  people[1].Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300});
  EXPECT_EQ(people[1].Await<TSM_TEAM_INFO>().Members.size(), 2u);
  people[0].Send(TCM_TEAM_CHANGE_MODE{.StdModeID = 101});
  EXPECT_EQ(people[0].Await<TSM_TEAM_ERROR>().Error, 307u);
  // Amy leaves the guild, not the team. The captain must still be told that member 2 is gone, or
  // the team would keep someone who may no longer fight for its guild.
  people[1].Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, CM_ARMY_EXIT);
  EXPECT_EQ(people[0].Await<TSM_TEAM_DEL>().MemberID, "2") << "who leaves the guild also leaves its team";
}

TEST_F(WarServer, ANewCaptainWaitsUntilAllAreReadyAgain) {
  std::deque<LobbyClient> people;
  for (const char* name : {"Ann", "Amy", "Bob"}) people.emplace_back(world, name);
  Rise();
  Found("Copper Foxes", {1, 2, 3});
  world.lobby.Part<Calendar>().OpenFor(std::uint32_t(GuildWar::kMode), 3600);
  people[0].Send(TCM_TEAM_CREATE_2{.StdModeID = 1101});
  people[0].Await<TSM_TEAM_INFO>();
  people[0].Send(TCM_TEAM_INVITATION_TOKEN{.Token = 300});
  people[0].Settle();
  for (const std::size_t who : {1, 2}) {
    people[who].Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300});
    people[who].Await<TSM_TEAM_INFO>();
  }
  people[1].Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024});
  people[1].Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY);
  EXPECT_EQ(people[0].Await<TSM_TEAM_READY>().IsReady, 1u);
  Pass(people, 2);  // the next change is told at once
  // Amy's earlier message said that she was ready. It is dropped so that the one awaited next is
  // the result of the change of captain.
  people[0].Forget();
  people[0].Send(TCM_TEAM_CAPTAIN_CHG{.MemberID = "3"});
  const auto ready = people[0].Await<TSM_TEAM_READY>();
  EXPECT_EQ(ready.MemberID, "2");
  EXPECT_EQ(ready.IsReady, 0u);
}

TEST_F(WarServer, ABattleCountsOnceForAGuildHoweverManyOfItsMembersFight) {
  LobbyClient ann(world, "Ann"), amy(world, "Amy"), bob(world, "Bob");
  Found("Copper Foxes", {1, 2});
  Found("Salt Owls", {3});
  world.lobby.Do("a battle", [&] {
    BattleResult result{.matchMode = GuildWar::kMode, .winner = 0, .seconds = 300};
    // Ann and Amy sit in camp 0, which wins, and Bob in camp 1, as the comparison with "3" turns
    // into 0 or 1. The guild's kills are added up, 2 + 2 = 4, but its battle and its victory count
    // once.
    for (const char* role : {"1", "2", "3"})
      result.seats.push_back({.role = role,
                              .camp = role == std::string("3"),
                              .stats = {{BATTLEPROP::EBattleStatAtkKill, 2}},
                              .orders = 9,
                              .present = true});
    war.Count(result);
  });
  ann.Send(TCM_ARMY_BATTLE_ASK{.requireType = EArmyBattleData_Week});
  const auto week = ann.Await<TSM_ARMY_BATTLE_ASK>().ArmyBattleDataList;
  ASSERT_EQ(week.size(), 1u);
  EXPECT_EQ(week[0].BattleCount, 1u);
  EXPECT_EQ(week[0].WinCount, 1u);
  EXPECT_EQ(week[0].Kill, 4u);
}

// One battle each for two guilds in a week.
TEST_F(WarServer, WhoChangesGuildsGetsOnePrizeForTheBestOne) {
  LobbyClient ann(world, "Ann");
  Found("Copper Foxes", {1});
  Fight(2);
  // Removing the row directly skips the rules for leaving a guild. The points won for the first
  // guild stay, so role 1 has a result in two guilds in the same week and month.
  world.db.Run("DELETE FROM guild_member");
  Found("Salt Owls", {1});
  Fight(9);
  // These days run from 1 November to 2 December, past every Monday of November and the first of
  // the next month. Weeks without battles must add no further mail.
  for (int day = 0; day < 31; ++day) {
    clock.Advance(86400);
    ann.Settle();
  }
  for (const std::uint32_t kind : {kGuildWeekMail, kGuildMonthMail})
    EXPECT_EQ(Prizes(kind), std::vector<std::string>{"[\"1\"]"}) << kind;
}

TEST_F(WarServer, TheOnlyGuildWinsButNotTheOnlyPlayer) {
  LobbyClient ann(world, "Ann");
  Found("Copper Foxes", {1});
  Fight(2);
  // Seven days lead to 8 November, past Monday the 6th, when the week's prizes are due.
  for (int day = 0; day < 7; ++day) {
    clock.Advance(86400);
    ann.Settle();
  }
  EXPECT_EQ(Prizes(kGuildWeekMail), std::vector<std::string>{"[\"1\"]"});
  EXPECT_EQ(Prizes(kWarWeekMail), std::vector<std::string>{});
}

TEST_F(WarServer, ABattleThatEndsAfterMidnightCountsForTheDayBefore) {
  LobbyClient ann(world, "Ann");
  Found("Copper Foxes", {1});
  const auto fight = [&] {
    world.lobby.Do("a battle", [&] {
      BattleResult result{.matchMode = GuildWar::kMode, .winner = 0, .seconds = 300};
      result.seats.push_back({.role = "1", .orders = 9, .present = true});
      war.Count(result);
    });
  };
  fight();
  // It is now a minute past midnight. A battle of 300 seconds that ends here began at 23:56, so it
  // uses up one of yesterday's battles and today's five remain.
  clock.Advance(double(Midnight(1) - Clock::UnixTime()) + 60);
  ann.Settle();
  const auto left = [&] { return war.BattlesLeft(world.lobby.Of(1)); };
  fight();
  EXPECT_EQ(left(), 5u);
  // At 00:11 the same battle began at 00:06, so it is the first of the new day and four remain.
  clock.Advance(600);
  fight();
  EXPECT_EQ(left(), 4u);
}

TEST_F(WarServer, AMonthOfFiftyGuildsHasEachPlaceOnceAndPrizesOnMondaysAndOnTheFirst) {
  constexpr int kGuilds = 50, kMembers = 7;
  LobbyClient ann(world, "Ann");
  std::vector<std::vector<RoleId>> members(kGuilds);
  for (int guild = 0; guild < kGuilds; ++guild) {
    // Ann is role 1 in the first guild. The others get numbers such as 1032 for member 2 of guild
    // 3, which stay distinct while a guild has at most ten members. They exist only as rows,
    // without clients.
    for (int i = 0; i < kMembers; ++i) members[guild].push_back(guild == 0 && i == 0 ? 1 : 1000 + guild * 10 + i);
    Found("Guild " + std::to_string(guild), members[guild]);
  }
  std::mt19937 random(5);
  const auto places = [&](std::uint32_t board) {
    std::set<std::uint32_t> seen;
    std::set<std::string> who;
    std::uint32_t last = UINT32_MAX;
    // Reads the board in pages of 20, the last of which reaches beyond the 50 guilds. `last` is
    // kept from page to page, so the order is also checked across their borders.
    for (std::uint32_t from = 1; from <= 60; from += 20) {
      ann.Send(TCM_ARMY_BATTLE_RANK{.RankID = board, .FromIdx = from, .ToIdx = from + 19});
      for (const TArmyRankData& one : ann.Await<TSM_ARMY_BATTLE_RANK>().ArmyRankDataList) {
        EXPECT_TRUE(seen.insert(one.RankIdx).second) << "place " << one.RankIdx << " twice";
        EXPECT_TRUE(who.insert(one.ArmyID).second) << "guild " << std::string(one.ArmyID) << " twice";
        EXPECT_LE(one.Score, last);
        last = one.Score;
      }
    }
    // Places are distinct, so they have no gap exactly when the highest equals their number. An
    // empty board gives 0 and a gap gives -1, neither of which matches the expected 50.
    return seen.empty() ? 0 : int(*seen.rbegin()) == int(seen.size()) ? int(seen.size()) : -1;
  };
  const auto mails = [&](std::uint32_t kind) {
    return world.db.First<int>("SELECT COUNT(*) FROM mail WHERE role = 1 AND template = ?", kind).value_or(0);
  };
  for (int day = 1; day <= 31; ++day) {
    const std::tm date = Clock::LocalDate();
    // The first Monday is the 6th: (5 + 1) / 7 = 0, (6 + 1) / 7 = 1 and (27 + 1) / 7 = 4. On 1
    // December, a Friday, it is still four.
    const int mondays = date.tm_mon == 11 ? 4 : (date.tm_mday + 1) / 7;  // Mondays of this month so far
    for (const std::uint32_t week : {kGuildWeekMail, kWarWeekMail}) EXPECT_EQ(mails(week), mondays) << "day " << day;
    for (const std::uint32_t month : {kGuildMonthMail, kWarMonthMail})
      EXPECT_EQ(mails(month), date.tm_mon == 11) << "day " << day;
    // The checks above come first, so the prizes of the finished month are verified on 1 December
    // before the loop ends.
    if (date.tm_mon == 11) break;
    world.lobby.Do("today's battles", [&] {
      for (int fights = 0; fights < kGuilds; ++fights) {
        // On day 1 guild 0 meets guild 1, and guild 49 meets guild 0. Each guild thus fights twice
        // a day, once on either side, which is below the limit of five.
        const std::size_t sides[] = {std::size_t(fights), std::size_t((fights + day) % kGuilds)};
        BattleResult result{.matchMode = GuildWar::kMode, .winner = std::uint32_t(random() % 2), .seconds = 300};
        for (std::uint32_t camp = 0; camp < 2 && sides[0] != sides[1]; ++camp)
          for (const RoleId role : members[sides[camp]])
            result.seats.push_back({.role = std::to_string(role),
                                    .camp = camp,
                                    .stats = {{BATTLEPROP::EBattleStatAtkKill, role == 1 ? 12 : random() % 9}},
                                    .orders = 9,
                                    .present = true});
        war.Count(result);
      }
    });
    // This is 30 November, the last day on which the month's board holds all its battles before
    // the next month begins.
    if (day == 30) {
      for (const std::uint32_t board : {BoardId::GuildWarWeek, BoardId::GuildWarMonth})
        EXPECT_EQ(places(board), kGuilds);
      // Only the five best members of each guild count.
      const std::int64_t guild = guilds.Of(1)->id;
      // Each guild has seven members, so two of them must be left out. The sum is computed again
      // from the members' own rows to compare it with the stored score.
      EXPECT_EQ(world.lobby.Part<Scores>().Of(BoardId::GuildWarMonth, guild).points,
                world.db
                    .First<std::uint32_t>(
                        "SELECT SUM(points) FROM (SELECT points FROM guild_war WHERE board = 27 AND guild = ? "
                        "ORDER BY points DESC LIMIT 5)",
                        guild)
                    .value_or(0));
    }
    clock.Advance(86400);
    ann.Settle();
  }
  ann.Send(TCM_ARMY_BATTLE_ASK{.requireType = EArmyBattleData_History});
  const auto history = ann.Await<TSM_ARMY_BATTLE_ASK>().ArmyBattleDataList;
  ASSERT_EQ(history.size(), 1u);
  // tm_mon counts from 0, so 10 is November: the one finished month, beginning on its first day in
  // local time.
  EXPECT_EQ(Clock::LocalDate(history[0].BeginTime).tm_mon, 10);
  EXPECT_EQ(Clock::LocalDate(history[0].BeginTime).tm_mday, 1);
}

}  // namespace
