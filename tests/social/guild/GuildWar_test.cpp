// Two guilds of two players fight their war: four whole games press "Fight" again and again, for MINUTES=10 if that is
// set.
#include "localserver/social/guild/GuildWar.h"
#include "base/LocalTime.h"
#include "engine/input_script.h"
#include "localserver/battle/Score.h"
#include "localserver/economy/Fuel.h"
#include "state/match/RankBoard.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "tables/row_names.h"
#include "tests/rig/Players.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <map>
#include <random>
#include <set>

namespace {

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

// Four games on one server, with a second set of books: Count adds up each ended battle from its
// raw result, and CheckRecords compares that with what a game shows. The fixture must therefore
// follow the war's rules by itself instead of asking the war for its numbers.
struct TwoGuilds : Players<4> {
  TwoGuilds() {
    // The fields of tm count months from zero and years from 1900.
    clock.SetUnixTime(Clock::TimeOf({.tm_hour = 18, .tm_mday = 15, .tm_mon = 10, .tm_year = 123}));  // a Wednesday
    // Registered in the constructor, so that the roles get their level and items when they are
    // created on entering the lobby.
    server.world.lobby.OnNewRole([](Player& player) {
      player.SetLevel(6);  // unlocks the war
      player.Give({{2002, 60'000}, {Fuel::Item(), 1000}});
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
    server.world.lobby.Part<Fights>().OnEnded([this](BattleResult& result) { Count(result); });
  }

  // The members have been in the guild for a while.
  void Found(const std::string& name, std::initializer_list<std::size_t> members) {
    Lobby& lobby = server.world.lobby;
    for (const std::size_t game : members)
      lobby.Do("a guild", [&] {
        Player player = lobby.Of(RoleOf(game));
        // The first member founds the guild and the others apply to it. Immediate joining matters:
        // the update below needs their row in guild_member to exist already.
        if (game == *members.begin())
          lobby.Part<Guilds>().Found(player,
                                     {.Name = name, .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
        else
          lobby.Part<Guilds>().Apply(player, GuildOf(*members.begin()));
        player.db.Run("UPDATE guild_member SET joined = joined - 601 WHERE role = ?", player.role);
      });
  }
  RoleId RoleOf(std::size_t game) {
    // The qualified name is needed because this method hides the free function that turns a Uid
    // into a role.
    return localserver::RoleOf(games[game].In([] { return GlobalDatas::Datas().Uid; }));
  }
  std::int64_t GuildOf(std::size_t game) { return server.world.lobby.Part<Guilds>().Of(RoleOf(game))->id; }
  Battle* BattleOf(std::size_t game) {
    return server.world.lobby.Part<Fights>().battles.Of(std::to_string(RoleOf(game)));
  }

  // What the war should count of a battle: the first five of each day.
  struct Record {
    std::uint32_t points = 0, kills = 0, won = 0, fought = 0;
  };
  void Count(const BattleResult& result) {
    std::map<std::int64_t, std::set<std::uint32_t>> camps;  // camps of each guild in a battle
    // An empty role marks a seat without a player, which belongs to no guild.
    for (const BattleResult::Of& of : result.seats)
      if (!of.role.empty())
        camps[server.world.lobby.Part<Guilds>().Of(localserver::RoleOf(of.role))->id].insert(of.camp);
    for (const auto& [guild, sides] : camps) EXPECT_EQ(sides.size(), 1u) << "guild " << guild << " fights itself";
    ++battles;
    met += camps.size() > 1;
    std::map<std::int64_t, bool> common;  // guilds for which the battle counts, however many of their members fight
    for (const BattleResult::Of& of : result.seats) {
      Record& record = records[of.role];
      // Whoever has five counted battles adds nothing more, neither to their own record nor to the
      // guild's. A teammate with fewer can still make the battle count for the guild.
      if (of.role.empty() || !HasFought(of) || record.fought == 5) continue;
      const bool won = of.present && of.camp == result.winner;
      // A win adds 100 before the halving. A score of 80 with a win gives 180 if both guilds
      // fight, and 90 if just one is there. The division drops a remainder, so 181 also becomes
      // 90.
      record.points += std::uint32_t(ScoreOf(of) + (won ? 100 : 0)) / (camps.size() > 1 ? 1 : 2);
      record.kills += of.Stat(BATTLEPROP::EBattleStatAtkKill);
      ++record.fought;
      // Two members in one battle share one entry, and the guild has won if either of them did.
      // Adding to the guild's record here directly would count the battle twice.
      common[server.world.lobby.Part<Guilds>().Of(localserver::RoleOf(of.role))->id] |= won;
    }
    for (const auto& [guild, won] : common) {
      guilds[guild].won += won;
      ++guilds[guild].fought;
    }
    std::printf("%5.0f s: %lld s of battle, %zu players, %zu guilds\n", Clock::Now(),
                static_cast<long long>(result.seconds),
                std::size_t(std::ranges::count_if(result.seats, [](const auto& of) { return !of.role.empty(); })),
                camps.size());
  }
  // Points and kills are summed over the members, but won and fought are assigned, because guilds
  // already holds them for the whole guild. A battle fought by both members stays one battle.
  Record Of(std::initializer_list<std::size_t> members) {
    Record all;
    for (const std::size_t game : members) {
      const Record& one = records[std::to_string(RoleOf(game))];
      all.points += one.points;
      all.kills += one.kills;
      const Record& guild = guilds[GuildOf(game)];
      all.won = guild.won;
      all.fought = guild.fought;
    }
    return all;
  }

  // The records that the game shows must match the battles.
  void CheckRecords(std::size_t game) {
    // Rounds down to the first of a pair: games 2 and 3 both give members 2 and 3. This relies on
    // the guilds being founded as {0, 1} and {2, 3}.
    const Record guild = Of({game / 2 * 2, game / 2 * 2 + 1}), own = Of({game});
    const auto shown = [&] {
      return games[game].In([&] {
        const auto& week = LegionWarManger::Ins().LegionArmyScores[EArmyBattleData_Week];
        if (week.empty()) return std::string("nothing");
        return Format("{0} {1} {2} {3} own {4}", week[0].Score, week[0].Kill, week[0].WinCount, week[0].BattleCount,
                      RankBoards::Ins().Of(BoardId::WarWeek).ownScore);
      });
    };
    const std::string truth =
        guild.fought ? Format("{0} {1} {2} {3} own {4}", guild.points, guild.kills, guild.won, guild.fought, own.points)
                     : "nothing";
    // Polls, because the records reach the game some time after the battle has ended on the
    // server.
    EXPECT_TRUE(Until([&] { return shown() == truth; }))
        << "game " << game << " shows " << shown() << " and not " << truth;
  }

  std::map<std::string, Record> records;  // by player
  std::map<std::int64_t, Record> guilds;  // their common battles
  int battles = 0, met = 0;
};

// What one simulated player is doing. The loop of the test moves each through home, waiting,
// fighting and reading the result, and back home again.
struct Fighter {
  enum { AtHome, Waits, Fights, Reads } does = AtHome;
  ScriptFinger finger;
  std::deque<std::string> buttons;  // buttons that are still to be pressed, in order
  double next = 0;                  // time of the next action
  double pressed = -1, ends = 0;
};

TEST_F(TwoGuilds, FightEachOtherAndEachBattleIsInTheRecords) {
  EnterLobby();
  Found("Copper Foxes", {0, 1});
  Found("Salt Owls", {2, 3});
  const char* minutes = std::getenv("MINUTES");
  std::array<Fighter, 4> people;
  // A fixed seed gives the same sequence of choices on each run.
  std::mt19937 random(3);
  double longest = 0;
  const double end = minutes ? Clock::Now() + 60 * std::atof(minutes) : 0;
  const auto ends = [&] { return minutes ? Clock::Now() > end : battles > 0; };
  // After the end nobody starts another battle, but the loop goes on until everyone is home, so
  // that the last results are still read and checked.
  while (!ends() || std::ranges::any_of(people, [](const Fighter& one) { return one.does != Fighter::AtHome; })) {
    Step();
    for (std::size_t i = 0; i < people.size(); ++i) {
      Fighter& one = people[i];
      // While the finger is busy the player's state stands still, so buttons are pressed one after
      // the other and a case below runs only when its queue is empty.
      if (one.finger.Waits() && games[i].In([&] { return one.finger.Busy(Clock::Now()); })) continue;
      if (!one.buttons.empty()) {
        one.finger.Take("press " + one.buttons.front());
        one.buttons.pop_front();
        continue;
      }
      switch (one.does) {
        case Fighter::AtHome:
          if (ends() || Clock::Now() < one.next) break;
          one.buttons = {"ArmyGroupButton", "WarButton", "BotLeftbgSprite"};
          one.does = Fighter::Waits;
          one.pressed = -1;
          break;
        case Fighter::Waits:
          // The state was set when the buttons were queued, but this runs after the last press is
          // finished. The way through the menus is thus left out of the wait.
          if (one.pressed < 0) one.pressed = Clock::Now();
          if (!BattleOf(i)) break;
          longest = std::max(longest, Clock::Now() - one.pressed);
          one.does = Fighter::Fights;
          one.next = 0;
          // Lasts 60 to 119 seconds in a long run and 25 otherwise.
          one.ends = Clock::Now() + (minutes ? 60 + random() % 60 : 25);
          break;
        case Fighter::Fights:
          if (!BattleOf(i)) {
            one.buttons = {"QuitBtn", "CloseButton"};  // the war's screen is below the result
            one.does = Fighter::Reads;
          } else if (!Fighting(games[i])) {
            ASSERT_LT(Clock::Now(), one.pressed + 60) << "game " << i << " never gets into its battle";
          } else if (Clock::Now() > one.next) {
            games[i].In([&] {
              for (const char* key : {random() % 2 ? "key w tap" : "key s tap", "key left-button down"})
                engine::PlayInput(key);
              // Once the time is up, this is repeated with each action, five seconds apart, until
              // the battle is gone.
              if (Clock::Now() > one.ends) GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win");
            });
            one.next = Clock::Now() + 5;
          }
          break;
        case Fighter::Reads:
          CheckRecords(i);  // they were just shown
          one.does = Fighter::AtHome;
          one.next = Clock::Now() + random() % 20;
      }
    }
  }
  std::printf("%d battles, in %d of them both guilds; the longest wait %.1f s\n", battles, met, longest);
  EXPECT_GT(met, 0);
  EXPECT_LE(longest, 4);

  for (const char* button : {"ArmyGroupButton", "WarButton", "SortButton"}) PressIn(0, button);
  std::vector<std::pair<std::string, std::uint32_t>> best{{std::to_string(GuildOf(0)), Of({0, 1}).points},
                                                          {std::to_string(GuildOf(2)), Of({2, 3}).points}};
  // The comparison below is exact, and a guild without points isn't expected in the ranking.
  std::erase_if(best, [](const auto& one) { return one.second == 0; });
  // Puts the higher points first; if they are equal, the guild of game 0 stays ahead.
  std::ranges::stable_sort(best, std::ranges::greater(), &std::pair<std::string, std::uint32_t>::second);
  const auto ranking = [&] {
    std::vector<std::pair<std::string, std::uint32_t>> shown;
    for (const RankBoard::Entry& one :
         games[0].In([] { return RankBoards::Ins().Of(BoardId::GuildWarWeek).Entries(); }))
      shown.emplace_back(one.who, one.score);
    return shown;
  };
  EXPECT_TRUE(Until([&] { return ranking() == best; }));
  for (const auto& [guild, points] : best) std::printf("Guild %s has %u points\n", guild.c_str(), points);
  Picture(0, "war-ranking");
  // Closes the three screens that were opened for the ranking, so that the next presses start from
  // the lobby.
  for (int i = 0; i < 3; ++i) PressIn(0, "CloseButton");

  // One player is left alone.
  for (const char* button : {"ArmyGroupButton", "WarButton", "BotLeftbgSprite"}) PressIn(0, button);
  const double pressed = Clock::Now();
  // The other three games don't press anything now, so a battle has to start without an opponent
  // from the other guild, and as quickly as before.
  EXPECT_TRUE(Until([&] { return BattleOf(0) != nullptr; }));
  EXPECT_LE(Clock::Now() - pressed, 4);
}

}  // namespace
