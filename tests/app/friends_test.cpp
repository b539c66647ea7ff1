// Two players on one server, each with their own game, from the login through a battle and back. BATTLES=3 plays more
// battles.
#include "app/ScriptFinger.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "localserver/economy/Fuel.h"
#include "localserver/match/Teams.h"
#include "net/session/NetSubsystem.h"
#include "state/match/MatchDatas.h"
#include "tests/rig/Items.h"
#include "tests/rig/Players.h"

#include <cstdio>
#include <cstdlib>
#include <map>
#include <numeric>
#include <random>

namespace {

using Friends = Players<2>;
using FourPlayers = Players<4>;

// Both games talk to one server whose objects the test can reach, so it compares what they show
// with the server's own state. Code passed to In() sees the singletons of that game, which is why
// the same call gives each player's own vehicle.
TEST_F(Friends, FightAndComeBack) {
  EnterLobby();
  const char* more = std::getenv("BATTLES");
  for (int battle = 0; battle < (more ? std::atoi(more) : 1); ++battle) {
    Press("PlayButton");
    ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); })) << "battle " << battle + 1;
    // Both IDs are collected first, because each game then looks for the other's: game 0 for
    // own[1], game 1 for own[0].
    std::array<int, 2> own{};
    for (std::size_t i = 0; i < games.size(); ++i)
      own[i] = games[i].In([] { return GameArenaManager::Manager()->GetLocalVehicle()->GetVehicleID(); });
    ASSERT_NE(own[0], own[1]);
    for (std::size_t i = 0; i < games.size(); ++i)
      games[i].In(
          [&] { EXPECT_TRUE(GameArenaManager::Manager()->GetVehicle(own[1 - i])) << "they are in one battle"; });
    // Read before the win is paid: with 1000 now and 300 in the report, there must be 1300
    // afterwards.
    const std::int64_t before = Silver();
    if (battle == 0)
      for (OneGame& game : games)
        SeatOf(game).orders = 5;  // as if both had driven; in the second battle they are idle and earn nothing
    games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    const std::int64_t earned = CheckReports();
    EXPECT_EQ(earned > 0, battle == 0);
    EXPECT_EQ(Silver() - before, earned);
    Press("QuitBtn");
  }
  Press("PlayButton");  // works only if both are back in the lobby
}

// Each player presses BATTLE at random times. MINUTES=10 measures how long they wait.
TEST_F(FourPlayers, FindBattlesQuicklyAndMeet) {
  const char* minutes = std::getenv("MINUTES");
  if (!minutes) GTEST_SKIP() << "takes half as long as it plays";
  EnterLobby();
  // `pressed` goes from -1 to 0 when the finger takes its script, and to the current time when it
  // has finished; then `fights` keeps the wait from being counted twice. A battle of all four sets
  // everybody back to -1.
  struct Person {
    ScriptFinger finger;
    double next = 0, pressed = -1;  // times of the next and the last press of BATTLE; 0: in progress, -1: none
    bool fights = false;
  };
  std::array<Person, 4> people;
  std::mt19937 random(7);
  // The remainder is at most one less than the argument: 40 gives 2 to 41 s from now.
  const auto later = [&](int most) { return Clock::Now() + 2 + double(random() % std::uint32_t(most)); };
  for (Person& person : people) person.next = later(40);
  const double end = Clock::Now() + 60 * std::atof(minutes);
  std::vector<double> waits;
  int battles = 0;
  double together = -1;  // start of a battle of all four; -1: none
  while (Clock::Now() < end) {
    Step();
    for (std::size_t i = 0; i < people.size(); ++i) {
      Person& one = people[i];
      games[i].In([&] {
        if (one.finger.Waits()) {
          // The wait is measured from the end of the press, not from when the finger set out.
          if (!one.finger.Busy(Clock::Now()) && one.pressed == 0) one.pressed = Clock::Now();
        } else if (one.pressed > 0 && !one.fights &&
                   (UIHelper::IsLoading() || StageSubsystem::CurStateType() == StageType_Arena)) {
          // A loading screen already ends the wait.
          waits.push_back(Clock::Now() - one.pressed);
          one.fights = true;
        } else if (one.pressed < 0 && Clock::Now() >= one.next) {
          one.pressed = 0;
          one.finger.Take("press PlayButton");
        }
      });
    }
    if (!std::ranges::all_of(games, [this](OneGame& game) { return Fighting(game); })) continue;
    if (together < 0) together = Clock::Now();
    if (Clock::Now() - together < 15) continue;
    // The address stands for the battle: all four seats must refer to the same object. They are
    // compared before the cheat ends it.
    localserver::Battle& battle = SeatOf(games[0]).battle;
    for (OneGame& game : games) EXPECT_EQ(&SeatOf(game).battle, &battle) << "they are in one battle";
    ++battles;
    together = -1;
    games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    Press("QuitBtn");
    // Without this reset `pressed` would stay above 0 and nobody would press BATTLE again.
    for (Person& person : people) {
      person = Person();
      person.next = later(45);
    }
  }
  // Without any wait there would be no largest one to dereference below.
  ASSERT_FALSE(waits.empty());
  EXPECT_GT(battles, 0);
  EXPECT_LE(*std::ranges::max_element(waits), 4);
  std::printf("%zu times BATTLE, %d battles of all four; waited %.1f s at most, %.1f s in the middle\n", waits.size(),
              battles, *std::ranges::max_element(waits),
              std::accumulate(waits.begin(), waits.end(), 0.0) / double(waits.size()));
}

using Team = TwoInATeam;

// Both have created a team of their own; neither has to leave it first.
TEST_F(Team, LeadersOfTwoTeamsFightTogether) {
  for (const char* button : {"LoginButton", "Mask", "Mask", "CreatNameButton", "PlayButton", "MoreGameButton"})
    Press(button);
  for (const char* button : {"InvitePlayer", "sureButton"}) PressIn(0, button);
  for (const char* button : {"TeamFlag", "SureButton"}) PressIn(1, button);  // it doesn't cover the other team's room
  StartFight();
}

// The guest needs a single button here, as they have no team room of their own open. Once the last
// battle has begun, their game is killed and must find its way back.
TEST_F(Team, OneClickBringsAFriendAndAKilledGameIsBackInTeamAndBattle) {
  EnterLobby();
  for (const char* button : {"PlayButton", "MoreGameButton", "InvitePlayer", "sureButton"}) PressIn(0, button);
  PressIn(1, "SureButton");
  const char* more = std::getenv("BATTLES");
  for (int round = more ? std::atoi(more) : 1; round > 0; --round) {
    StartFight();
    // The rounds count down, so the kill comes in the last battle, however many are played.
    if (round == 1) {
      const std::uint32_t seat = SeatOf(games[1]).id;
      games[1].Kill();
      Start(games[1]);
      // Logging in is the only press: the game must go straight on to the battle, and to the seat
      // that was noted before the kill.
      PressIn(1, "LoginButton");
      ASSERT_TRUE(Until([this] { return Fighting(games[1]); }));
      EXPECT_EQ(SeatOf(games[1]).id, seat);
    }
    games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    Press("QuitBtn");
  }
  PressIn(1, "StarFightButton");  // the team is still there
}

// The players start a convoy twice, and return to their team's room each time. The result shows the rewards that the
// screen has promised.
TEST_F(Team, WinAConvoyTwice) {
  constexpr std::uint32_t kMissionMoney = 2005;
  clock.SetUnixTime(1700042400);  // a Wednesday, on which convoys are open
  EnterLobby();
  for (const char* button : {"PlayButton", "PveGameButton", "StartButton", "BotRightSprite", "ModeButton",
                             "FreedomRoom_1", "InvitePlayer", "sureButton"})
    PressIn(0, button);
  PressIn(1, "SureButton");
  const auto player = [this](std::size_t game) { return server.world.lobby.Of(RoleOf(game)); };
  for (int round = 0; round < 2; ++round) {
    SCOPED_TRACE(round);
    const std::int64_t steel = player(1).Count(kSteel), fuel = player(1).Count(localserver::Fuel::Item());
    PressIn(1, "StarFightButton");
    // The guest's readiness is awaited on the server, since a press alone doesn't show that it has
    // arrived there. The team may be null, so it is tested first; members[1] is the guest, who
    // joined second.
    ASSERT_TRUE(Until([this] {
      const auto* team = server.world.lobby.Part<localserver::Teams>().Of(RoleOf(1));
      return team && team->members.size() == 2 && team->members[1].ready;
    }));
    for (const char* button : {"StarFightButton", "OKButton"}) PressIn(0, button);
    ASSERT_TRUE(Until([this] { return Fighting(games[0]) && Fighting(games[1]); }));
    ASSERT_EQ(&SeatOf(games[0]).battle, &SeatOf(games[1]).battle);
    // The guest pays for the start too: 10 of fuel less than before the round.
    EXPECT_EQ(player(1).Count(localserver::Fuel::Item()), fuel - 10);
    ASSERT_TRUE(Until([this] { return SeatOf(games[0]).battle.Fighting(); }));
    for (OneGame& game : games) SeatOf(game).orders = 5;  // as if they had driven: idle players earn nothing
    Run(30);
    games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    for (std::size_t i = 0; i < games.size(); ++i) {
      ASSERT_TRUE(Until(
          [&] { return games[i].In([] { return BattleReportDataManager::Ins().MySelfPVEReprot() != nullptr; }); }));
      std::map<std::uint32_t, std::uint32_t> found;
      games[i].In([&] {
        for (const auto& item : BattleReportDataManager::Ins().MySelfPVEReprot()->itemRewards)
          found[item.itemId] = item.count;
      });
      // These two only have to be positive. They are then erased, so that the other rewards can be
      // compared exactly with the promised ones. A missing one reads as 0 and fails.
      for (const std::uint32_t earned : {2002u, 2008u}) {  // silver and experience
        EXPECT_GT(found[earned], 0u);
        found.erase(earned);
      }
      std::map<std::uint32_t, std::uint32_t> promised{{kSteel, 4}, {kVehicleParts, 1}, {kMissionMoney, 10}};
      // The first win brings two more rewards, so five entries are expected in round 0 and three
      // in round 1.
      if (round == 0) {
        promised[kGold] = 40;
        promised[kOptics] = 2;
      }
      EXPECT_EQ(found, promised);
    }
    // `steel` is read anew in each round: 100 becomes 104, then 104 becomes 108.
    EXPECT_EQ(player(1).Count(kSteel), steel + 4);
    Press("BackDepot");
    Press("QuitBtn");
    for (OneGame& game : games) {
      ASSERT_TRUE(Until([&] { return Shows(game, "MatchTeamFrame"); }));
      // Only the middle count grows: {0, 1, 0} after the first round, {0, 2, 0} after the second.
      EXPECT_EQ(game.In([] { return MatchDatas::Ins().mTeamInfodata.Own()->PveFightCount; }),
                (std::vector<std::uint32_t>{0, std::uint32_t(round + 1), 0}));
    }
  }
}

struct Loner : Players<1> {
  Loner() {
    // Set before the login, because the role is created later and needs its level by the time the
    // lobby opens.
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(7);
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);
    });
  }
};

// After the result the mission screen must show again, and its back button must lead to the main
// screen.
TEST_F(Loner, FightsADefenceAndCanBeginTheNextOne) {  // on a Tuesday, when defence missions are open
  EnterLobby();
  for (const char* button : {"PlayButton", "PveGameButton", "StartButton", "BotLeftbgSprite"}) Press(button);
  ASSERT_TRUE(Until([this] { return Fighting(games[0]); }));
  EXPECT_EQ(SeatOf(games[0]).battle.plan.mode, EBattleMode::EBattleModePVEDefendAthena);
  games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
  Press("BackDepot");
  Press("QuitBtn");
  ASSERT_TRUE(Until([this] { return Shows(games[0], "PVEFrame"); }));
  Press("BackButton");
  EXPECT_TRUE(Until([this] { return Shows(games[0], "MainFrame"); }));
}

// The lobby stays connected, or connects again, while players drive on the practice map or repeat the tutorial.
TEST_F(TwoInATeam, AFriendWhoPractisesCanBeInvited) {
  EnterLobby();
  const auto stage = [this] { return games[1].In(StageSubsystem::CurStateType); };
  // Waits until the practice has loaded, cuts the connection to the lobby, and expects it to come
  // back without moving the player elsewhere. ASSERT_TRUE leaves only the lambda, so the test
  // itself goes on after a failure there.
  const auto reconnects = [&](StageType practice) {
    ASSERT_TRUE(Until([&] { return stage() == practice && !games[1].In(UIHelper::IsLoading); }));
    games[1].In([] { GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot); });
    // Gives the server time to notice the loss; otherwise Online() might still answer for the old
    // connection.
    Run(1);
    EXPECT_TRUE(Until([&] { return server.world.lobby.Online(RoleOf(1)).has_value(); }));
    // A reconnection that threw the player out of the practice a little later would show after
    // these seconds.
    Run(3);
    EXPECT_EQ(stage(), practice);
  };
  games[1].In(StageSubsystem::EnterGuideStage);
  reconnects(StageType_Guide);
  games[1].In(StageSubsystem::EnterDepotStage);
  ASSERT_TRUE(Until([this] { return Shows(games[1], "MainFrame"); }));
  games[1].In([] { EXPECT_TRUE(RunMapStageEvent::Enter("")); });
  reconnects(StageType_RunMap);
  // The guest is still on the practice map when the invitation comes; accepting it must bring them
  // back to the lobby and into the team's room.
  for (const char* button : {"PlayButton", "MoreGameButton", "InvitePlayer", "sureButton"}) PressIn(0, button);
  for (const char* button : {"TeamFlag", "SureButton"}) PressIn(1, button);
  for (OneGame& game : games) EXPECT_TRUE(Until([&] { return Shows(game, "MatchTeamFrame"); }));
  EXPECT_EQ(stage(), StageType_Depot);
}

}  // namespace
