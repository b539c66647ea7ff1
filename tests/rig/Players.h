/*
 * Runs one server and several games in one test, on a clock that moves in steps. The constructor
 * prepares the server and starts the games; from then on time passes in Step, which Run and Until
 * repeat and on which the presses and waits rest. What belongs to one game is read through its
 * `In`, the server's state directly from `server.world`. TwoInATeam adds a checked start of a
 * common fight, for a team that has already been formed.
 */
#pragma once

#include "app/InnerServer.h"
#include "app/ScriptFinger.h"
#include "base/Clock.h"
#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/platform.h"
#include "localserver/battle/Fights.h"
#include "localserver/economy/Offers.h"
#include "localserver/match/Teams.h"
#include "protocol/access.h"
#include "rules/battle/BattleRewards.h"
#include "state/lobby/GuideDatas.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/SeveralGames.h"
#include "tests/rig/Shoot.h"
#include "tests/rig/TempFolder.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>

// Several players on one server, each with their own game, from the login on. Needs the library `app`.
//
//   TEST_F(Players<2>, Meet) {
//     EnterLobby();
//     Press("PlayButton");
//   }
template <std::size_t kPlayers> struct Players : testing::Test {
  explicit Players(localserver::World::Options options = {}) : server(std::move(options)) {
    server.world.lobby.Part<localserver::Offers>().none = true;
    server.world.lobby.OnNewRole([](localserver::Player& player) {  // skips the tutorial hints
      player.db.Run("UPDATE role_facts SET guide = ? WHERE role = ?", GuideDatas::kEnd, player.role);
    });
    for (OneGame& game : games) Start(game);
  }
  // Members are destroyed in reverse order, so `folder` goes first, before the games and the
  // server. Killing the games here ends them while all three still exist.
  ~Players() override {
    for (OneGame& game : games) game.Kill();
  }
  void Start(OneGame& game) {  // can also restart a game, with the same settings and account
    game.Start(server.world.loop, [&, this] {
      // The folder is named after the game's index, so the second game uses `1`, also after a
      // restart. `game` must therefore be an element of `games`.
      engine::Module<engine::Folders>().UseBelow(folder / std::to_string(&game - games.data()));
      Services::Ins().LauncherHost = [this] { return server.Address(); };
    });
  }
  // One step is 0.05 s, so 20 of them make a second. The games step before the server, so what the
  // server does in its turn meets a game's Step only the next time round.
  void Step() {
    clock.Advance(0.05);
    for (OneGame& game : games) game.Step();
    server.Turn();
    if (beside) beside();
  }
  // Gives up after 300 s of the stepped clock, about 6000 steps. The condition is checked before
  // the first step and once more after the last, which may just have fulfilled it.
  template <class F> bool Until(F good) {
    for (const double end = Clock::Now() + 300; Clock::Now() < end; Step())
      if (good()) return true;
    return good();
  }
  void Run(double seconds) {
    for (const double end = Clock::Now() + seconds; Clock::Now() < end;) Step();
  }
  void EnterLobby() {  // for new players
    for (const char* button : {"LoginButton", "Mask", "Mask", "CreatNameButton"}) Press(button);
    Run(3);
    for (OneGame& game : games) EXPECT_TRUE(Until([&] { return Shows(game, "MainFrame"); }));
  }
  bool Shows(OneGame& game, std::string_view screen) {
    return game.In([&] {
      const Ref<engine::Node> frame = engine::Find(screen);
      return frame && frame->Active() && !UIHelper::IsLoading();
    });
  }
  // Lets all players press a button as soon as they can.
  void Press(const std::string& button) {
    std::array<ScriptFinger, kPlayers> fingers;
    for (ScriptFinger& finger : fingers) finger.Take("press " + button);
    EXPECT_TRUE(Until([&] {
      bool busy = false;
      // `|=` asks each finger in every round, even if an earlier one is still busy; with `||` the
      // later players would have to wait for their turn.
      for (std::size_t i = 0; i < games.size(); ++i) busy |= games[i].In([&] { return fingers[i].Busy(Clock::Now()); });
      return !busy;
    })) << button;
  }
  void PressIn(std::size_t game, const std::string& button) {
    ScriptFinger finger;
    finger.Take("press " + button);
    EXPECT_TRUE(Until([&] { return !games[game].In([&] { return finger.Busy(Clock::Now()); }); })) << button;
  }
  // Takes a screenshot, if the environment's PICTURES names a folder.
  void Picture(std::size_t game, const std::string& name) {
    const char* folder = std::getenv("PICTURES");
    if (folder) games[game].In([&] { Shoot(Format("{0}/{1}.png", folder, name)); });
  }
  bool Fighting(OneGame& game) {
    return game.In([] { return InBattle(); });
  }

  // The role must have a seat in a battle now, since both lookups are dereferenced. The result
  // refers to the server's own seat.
  localserver::Seat& SeatOf(OneGame& game) {
    const std::string role = game.In([] { return GlobalDatas::Datas().Uid; });
    return *server.world.lobby.Part<localserver::Fights>().battles.Of(role)->SeatOf(role);
  }
  std::int64_t Silver() {  // sum of all players
    return server.world.db.First<std::int64_t>("SELECT SUM(amount) FROM money WHERE currency = 2").value_or(0);
  }
  // Checks that all players get the same report, and returns the silver that they have earned in total.
  std::int64_t CheckReports() {
    std::array<std::string, kPlayers> read;
    std::int64_t earned = 0;
    for (std::size_t i = 0; i < games.size(); ++i) {
      const auto report = [&] { return games[i].In([] { return BattleReportDataManager::Ins().ArenaReportData; }); };
      if (!Until([&] { return report().has_value(); })) return ADD_FAILURE() << "no report", 0;
      auto message = *report();
      // Sorts a copy by role, so that the texts compare equal even if the games hold the rows in
      // different orders.
      std::ranges::sort(message.reports, {}, &PROTO_ARENA_LOGIC::TRoleReport::roleID);
      read[i] = proto::Describe(message);
      // Every report lists all players, so only the first is added up: if two players earn 300 and
      // 200, the result is 500, not 1000.
      for (const auto& one : message.reports)
        if (i == 0) earned += TotalOf(*one.gold);
    }
    for (const std::string& one : read) EXPECT_EQ(one, read[0]);
    return earned;
  }

  std::function<void()> beside;  // called after each step
  Clock::Stepped clock;
  InnerServer server;
  std::array<OneGame, kPlayers> games;
  const TempFolder folder{"friends"};
};

// Two players who can form a team.
struct TwoInATeam : Players<2> {
  TwoInATeam() {
    // The base constructor has already started the games, but this must be registered before the
    // roles are created, so before EnterLobby.
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(5);                                               // teams need this rank
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // prevents the sign-in calendar from opening
    });
  }
  void StartFight() {
    PressIn(1, "StarFightButton");  // ready
    // A finished press doesn't prove that the server has handled it, so this waits for the
    // server's own team before the other player starts. Game 1's player must be the second member.
    EXPECT_TRUE(Until([this] {
      const auto* team = server.world.lobby.Part<localserver::Teams>().Of(RoleOf(1));
      return team && team->members.size() == 2 && team->members[1].ready;
    }));
    PressIn(0, "StarFightButton");
    EXPECT_TRUE(Until([this] { return Fighting(games[0]) && Fighting(games[1]); }));
    EXPECT_EQ(&SeatOf(games[0]).battle, &SeatOf(games[1]).battle);
    EXPECT_EQ(SeatOf(games[0]).camp, SeatOf(games[1]).camp);
  }
  localserver::RoleId RoleOf(std::size_t game) {
    return localserver::RoleOf(games[game].In([] { return GlobalDatas::Datas().Uid; }));
  }
};
