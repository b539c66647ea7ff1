// Broken and bad connections: players return to where they were, and the others fight on. BATTLES=10 fights more
// battles over bad connections.
#include "battle/lockstep/LockStepManager.h"
#include "battle/stage/RunMapStageEvent.h"
#include "engine/input_script.h"
#include "engine/ui/controls/input_field.h"
#include "lobby/stage/ArenaEntry.h"
#include "lobby/stage/ComingBack.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "net/session/NetSubsystem.h"
#include "tests/rig/Players.h"
#include "ui/UISubsystem.h"

#include <cmath>
#include <cstdlib>

// Cuts the lobby's connection, the battle's or both at awkward moments and checks that players get
// back to their battle, their result or their chat. ReconnectTest starts battles directly on the
// server, cuts connections from inside the clients, and compares what each client shows with what
// the server's battle says. Most tests follow one path: EnterLobby, Begin, ExpectFighting, then
// Cut or StartAnew, and ExpectFighting again. Begin has to come before whatever uses TheBattle,
// because it stores the id by which the battle is found. The last fixtures repeat this over slow
// or stalling lines.
class CanvasDialogUILogic;
class ChatMainUILogic;
class DialogUILogic;
class WaitingExUILogic;

namespace {

using localserver::Battle, localserver::BattlePlan, localserver::Fights;

// The values are bits: kBoth is kLobby | kBattle, and Cut tests each bit by itself.
enum Dropped { kLobby = 1, kBattle = 2, kBoth = 3 };
// With `silent` set, Cut ignores `lines` and closes nothing; it only delays what the battle's
// server carries.
struct Outage {
  const char* what;
  int lines;
  double seconds;       // until reconnecting is possible
  bool silent = false;  // they stay open, but transport nothing
};
constexpr Outage kMoment{"both for a moment", kBoth, 0};
constexpr Outage kOutages[] = {
    {"the lobby's for a moment", kLobby, 0},
    {"the battle's for a moment", kBattle, 0},
    kMoment,
    {"both for 5 s", kBoth, 5},
    {"both until they are asked", kBoth, 30},
    {"the lobby's for long", kLobby, 30},
    {"the battle's, unheard", kBattle, 0, true},
};

// The base depends on kPlayers, so its members are only found through the using-declarations or
// `this->`. Tests on a fixed number of players, such as Alone, can name them directly.
template <std::size_t kPlayers> struct ReconnectTest : Players<kPlayers> {
  using Players<kPlayers>::Players, Players<kPlayers>::games, Players<kPlayers>::server;

  std::string RoleOf(OneGame& game) {
    return game.In([] { return GlobalDatas::Datas().Uid; });
  }
  Fights& TheFights() { return server.world.lobby.template Part<Fights>(); }
  // Dereferences the result of the search at once: Begin must have run, and the battle must still
  // be known to the server.
  Battle& TheBattle() { return *TheFights().battles.Find(battle); }
  std::string battle;  // id of the running battle

  // Starts a battle between the first `fighters` players and computer opponents.
  void Begin(EBattleMode mode, std::size_t fighters = kPlayers, int seconds = 600) {
    BattlePlan plan{.map = localserver::BattleMaps::Any(mode), .mode = mode, .seconds = seconds, .countdown = 1};
    // A race needs its match mode as well as its battle mode.
    if (plan.IsRace()) plan.matchMode = EMatchMode::EMatchModeRace;
    // Players take the camps in turn, and so do the four seats after them. One fighter makes it
    // three against two, with the fighter in camp 0; two fighters make it three against three.
    for (std::size_t i = 0; i < fighters; ++i) {
      const localserver::Player player = server.world.lobby.Of(localserver::RoleOf(RoleOf(games[i])));
      plan.seats.push_back(localserver::SeatOf(player, localserver::Garage::Chosen(player, 0), std::uint32_t(i % 2)));
    }
    for (std::uint32_t i = 0; i < 4; ++i)
      plan.seats.push_back({.camp = i % 2, .vehicle = localserver::VehicleOf(110024)});
    // The fixed seed gives the opponents the same random numbers in each run.
    std::mt19937 random(1);
    localserver::MakeOpponents(plan, 5, random);
    battle = TheFights().Start(std::move(plan));
  }
  // Returns right after the last cut, without waiting for the client to recover. An ASSERT in here
  // only leaves this function, so the calling test goes on unless it checks HasFatalFailure().
  void Cut(OneGame& game, const Outage& outage) {
    if (outage.silent) {
      // This slows all connections that the battle's server has now, whoever they belong to, so a
      // silent outage suits a test with one client. A connection made later isn't affected.
      for (const auto& connection : server.world.battleServer.Connections()) connection->SetLine({.delay = 1e6});
      ASSERT_TRUE(this->Until([&] { return Sees<WaitingExUILogic>(game); })) << "they aren't told";
    }
    const double end = Clock::Now() + outage.seconds;
    // Cuts at least once, even for 0 seconds, and again in each step until the time is up.
    // Otherwise a client that reconnects early would end the outage too soon.
    do {
      game.In([&] {
        auto* net = GameManager::GetSubsystem<NetSubsystem>();
        if (!outage.silent && outage.lines & kLobby) net->ActiveDisconnect(SocketType::Socket_Depot);
        if (!outage.silent && outage.lines & kBattle) net->ActiveDisconnect(SocketType::Socket_Arena);
      });
      this->Step();
    } while (Clock::Now() < end);
  }
  template <class Screen> bool Sees(OneGame& game) {
    // A screen may exist without being visible, and only a visible one counts.
    return game.In(
        [] { return UISubsystem::GetUI(kScreenType<Screen>) && UISubsystem::GetUI(kScreenType<Screen>)->IsVisible(); });
  }
  bool Calm(OneGame& game) {  // no dialog, no waiting sign, both connections up
    return game.In([] { return ComingBack::Ins().Now() == ComingBack::Phase::Up; }) && !Sees<DialogUILogic>(game) &&
           !Sees<CanvasDialogUILogic>(game) && !Sees<WaitingExUILogic>(game);
  }
  int Turn(OneGame& game) {
    return game.In([] { return LockStepManager::Instance().GameTurn(); });
  }
  // The player is in the battle, its frames advance, and no dialog covers it.
  void ExpectFighting(OneGame& game) {
    // The client may be up to 19 frames away from the server, in either direction. Being in the
    // battle isn't enough: a client that is stuck on an old frame fails as the server moves on.
    const auto good = [&] {
      return this->Fighting(game) && Calm(game) && std::abs(Turn(game) - TheBattle().Frame()) < 20;
    };
    ASSERT_TRUE(this->Until(good)) << "in the battle: " << this->Fighting(game) << ", calm: " << Calm(game) << ", at "
                                   << Turn(game) << " of " << TheBattle().Frame();
    this->Run(2);
    // The second look, 2 s later and without waiting, catches a client that was only all right for
    // a moment.
    EXPECT_TRUE(good()) << "at " << Turn(game) << " of " << TheBattle().Frame();
    // Comparing the whole map instead of its size makes a failure print the reasons and their
    // counts.
    EXPECT_EQ(TheBattle().Refusals(), (std::map<std::string, int>()));
  }
  bool SeesResult(OneGame& game) { return this->Shows(game, "BattleResultFrame"); }
  // Returns as soon as the login button is pressed, so callers have to wait for the screen or the
  // battle that they expect.
  void StartAnew(std::size_t game) {
    games[game].Kill();
    this->Run(2);
    this->Start(games[game]);
    this->PressIn(game, "LoginButton");
  }
};

constexpr const char* kRaceResult = "ArenaBattleRaceResultFrame";
using Alone = ReconnectTest<1>;
using Together = ReconnectTest<2>;

TEST_F(Alone, FightsOnWhicheverConnectionDrops) {
  this->EnterLobby();
  Begin(EBattleMode::EBattleModeNormal);
  ASSERT_TRUE(Until([&] { return games[0].In([] { return StageSubsystem::CurStateType() == StageType_Arena; }); }));
  Cut(games[0], kMoment);  // while the battle loads
  ExpectFighting(games[0]);
  for (const Outage& outage : kOutages) {
    SCOPED_TRACE(outage.what);
    Cut(games[0], outage);
    ExpectFighting(games[0]);
    // A failed ASSERT in Cut or ExpectFighting doesn't end the test by itself. Without this line,
    // each further outage would wait in vain.
    if (HasFatalFailure()) return;
  }
  // The battle ends while the player is disconnected.
  const auto report = [this] {
    return games[0].In([] { return BattleReportDataManager::Ins().ArenaReportData.has_value(); });
  };
  Battle& battle = TheBattle();
  // The battle ends between two outages of 1 s that follow each other directly, so the client has
  // no time to reconnect and receive the result. The check of report() confirms that it hasn't.
  Cut(games[0], {"", kBoth, 1});
  battle.End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
  Cut(games[0], {"", kBoth, 1});
  EXPECT_FALSE(report());
  ASSERT_TRUE(Until([&] { return SeesResult(games[0]); }));
  // The lobby connection drops while the result is shown.
  Cut(games[0], {"", kLobby, 3});
  // The result is looked for only when the client is calm again, so a window left from before the
  // cut isn't enough.
  ASSERT_TRUE(Until([&] { return Calm(games[0]); }));
  ASSERT_TRUE(Until([&] { return SeesResult(games[0]); }));
  Press("QuitBtn");
  Press("PlayButton");
}

TEST_F(Alone, ReturnsToTheChatAndWhatTheyWereTyping) {
  this->EnterLobby();
  // Yields the input field only while the chat is the top screen and visible, and null otherwise.
  // It uses the client's own objects, so it has to be called inside In().
  const auto input = [] {
    const Ref<UIBase> chat = UISubsystem::IsTop<ChatMainUILogic>() ? UISubsystem::GetTopUI() : nullptr;
    return chat && chat->IsVisible() ? chat->GetGameObject()->GetBelow<engine::InputField>() : nullptr;
  };
  const auto chats = [&] { return games[0].In([&] { return bool(input()); }); };
  games[0].In([] { UISubsystem::PushUIPlugin<ChatMainUILogic>(); });
  ASSERT_TRUE(Until(chats));
  games[0].In([&] { input()->SetValue("See you at"); });
  Cut(games[0], {"", kLobby, 1});
  // The chat must be seen to go first. Otherwise the next wait could succeed at once, before the
  // client has reacted to the cut.
  ASSERT_TRUE(Until([&] { return !chats(); }));
  ASSERT_TRUE(Until([&] { return Calm(games[0]) && chats(); }));
  EXPECT_EQ(games[0].In([&] { return input()->Value(); }), "See you at");
}

TEST_F(Alone, StaysLoggedInWhenTheyCloseTheQuestion) {
  this->EnterLobby();
  // Cuts the connection and tells whether the question is open. As a condition for Until it cuts
  // again at each check, which keeps the client from reconnecting meanwhile.
  const auto cut = [this] {
    games[0].In([] { GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot); });
    return Sees<DialogUILogic>(games[0]);
  };
  for (int times = 0; times < 2; ++times) {  // while nothing answers, they are asked again
    ASSERT_TRUE(Until(cut));
    ScriptFinger finger;
    finger.Take("press CloseButton");
    // The comma operator cuts first and then asks whether the finger has finished, so the
    // connection stays down while the button is pressed.
    ASSERT_TRUE(Until([&] { return cut(), !games[0].In([&] { return finger.Busy(Clock::Now()); }); }));
    EXPECT_TRUE(Until([&] { return !cut(); })) << "it stays open";
  }
  // Nothing cuts the connection any more, so the client has to find its way back to the lobby
  // without a new login.
  EXPECT_TRUE(Until([&] { return Calm(games[0]) && Shows(games[0], "MainFrame"); }));
}

TEST_F(Alone, ReadsWhyTheyWereRemovedHoweverLongTheyAreAway) {
  this->EnterLobby();
  Begin(EBattleMode::EBattleModeNormal);
  ExpectFighting(games[0]);
  localserver::Seat& seat = SeatOf(games[0]);
  seat.hp = seat.maxHp = 1'000'000;  // a respawn would count as playing
  // The player gives no input from here on, and the wait lasts until the client itself knows that
  // it was removed.
  ASSERT_TRUE(Until([&] { return games[0].In([] { return ComingBack::Ins().Now() == ComingBack::Phase::Removed; }); }));
  // The explanation has to be still on the screen after a minute in which nobody touches it.
  Run(60);
  EXPECT_TRUE(Sees<CanvasDialogUILogic>(games[0]));
  Picture(0, "removed");
  Press("OKButton");
  EXPECT_TRUE(Until([&] { return Shows(games[0], "MainFrame") && Calm(games[0]); }));
}

TEST_F(Together, OtherPlayersNoticeNothing) {
  this->EnterLobby();
  Begin(EBattleMode::EBattleModeNormal);
  for (OneGame& game : games) ExpectFighting(game);
  // The silent outage is left out, since it would slow the first player's connection too.
  for (const Outage& outage : {kOutages[0], kOutages[1], kMoment, Outage{"both for 8 s", kBoth, 8}}) {
    SCOPED_TRACE(outage.what);
    Cut(games[1], outage);
    // Checked at once, without Until: a dialog or a waiting sign on the first player's screen
    // right after the other's outage is a failure.
    EXPECT_TRUE(Calm(games[0]));
    for (OneGame& game : games) ExpectFighting(game);
    if (HasFatalFailure()) return;
  }
  // After a restart of the program, the turret continues where the others see it: the server refuses no report.
  StartAnew(1);
  for (OneGame& game : games) ExpectFighting(game);
}

TEST_F(Together, PlayerWhoRestartsWhileLoadingFightsAndSeesTheResultOnce) {
  this->EnterLobby();
  Begin(EBattleMode::EBattleModeNormal);
  ASSERT_TRUE(Until([&] { return games[1].In([] { return StageSubsystem::CurStateType() == StageType_Arena; }); }));
  StartAnew(1);
  for (OneGame& game : games) ExpectFighting(game);
  TheBattle().End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
  // Describes the whole report as text, or gives an empty text if there is none, so that reports
  // from before and after a restart can be compared.
  const auto report = [this] {
    return games[1].In([] {
      auto message = BattleReportDataManager::Ins().ArenaReportData;
      return message ? proto::Describe(*message) : "";
    });
  };
  ASSERT_TRUE(Until([&] { return SeesResult(games[1]); }));
  const std::string read = report();
  // The program ends with the result still open, so the result has to come again, and with the
  // same content. Once it is closed with QuitBtn, the next start must not bring it back.
  StartAnew(1);  // before the result is closed
  ASSERT_TRUE(Until([&] { return SeesResult(games[1]); }));
  EXPECT_EQ(report(), read);
  PressIn(1, "QuitBtn");
  Run(2);
  StartAnew(1);
  ASSERT_TRUE(Until([&] { return Shows(games[1], "MainFrame"); }));
  // Leaves time for a late result, which would otherwise arrive after the check.
  Run(3);
  EXPECT_EQ(report(), "") << "twice";
}

TEST_F(Alone, ReadsTheResultOfARaceThatEndedWhileAway) {
  this->EnterLobby();
  Begin(EBattleMode::EBattleModeRacingRazi);
  ExpectFighting(games[0]);
  // The program is gone before the race ends, so it can learn the result only at its next login.
  games[0].Kill();
  Run(2);
  TheBattle().End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
  Run(2);
  const auto enter = [this] {
    this->Start(games[0]);
    Press("LoginButton");
    // Either screen may come first. The 3 s after it let the result appear over the lobby, or show
    // that none comes.
    ASSERT_TRUE(Until([&] { return Shows(games[0], "MainFrame") || Shows(games[0], kRaceResult); }));
    Run(3);
  };
  enter();
  EXPECT_TRUE(Shows(games[0], kRaceResult));
  Picture(0, "race_result");
  Press("CloseButton");
  Run(2);
  EXPECT_TRUE(Shows(games[0], "MainFrame"));
  games[0].Kill();
  enter();
  EXPECT_FALSE(Shows(games[0], kRaceResult)) << "twice";
}

TEST_F(Together, RacerAndSpectatorReconnect) {
  this->EnterLobby();
  // Only the first player gets a seat; the second stays in the lobby and joins as a spectator.
  Begin(EBattleMode::EBattleModeRacingRazi, 1);
  ExpectFighting(games[0]);
  const auto ticket = TheFights().battles.WatchTicketOf(RoleOf(games[1]), RoleOf(games[0]));
  ASSERT_TRUE(ticket);
  games[1].In([&] {
    // Builds by hand the call to a battle, with the ticket's id and code and the address of the
    // local server, and hands it to the second client directly.
    PROTO_MATCH::TSM_ROOM_FIGHT_START call{.battle_id = ticket->battle, .check_code = ticket->code};
    call.addresss.push_back(
        {.address = "127.0.0.1", .port = std::uint32_t(server.world.BattlePort()), .Type = ProtocolType_TCP});
    ArenaEntry::ArenaFightStart(call);
  });
  ExpectFighting(games[1]);
  for (OneGame& game : games) {
    Cut(game, kMoment);
    ExpectFighting(game);
  }
  StartAnew(1);
  ExpectFighting(games[1]);
  // The restarted client must come back as a spectator, not as a fighter.
  EXPECT_TRUE(games[1].In([] { return GlobalDatas::Datas().IsLookBattle; }));
  TheBattle().End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
  const auto home = [this] {
    return games[1].In([] { return StageSubsystem::CurStateType() == StageType_Depot && !UIHelper::IsLoading(); });
  };
  EXPECT_TRUE(Until(home)) << "the guest";
}

// A member of a team may practise alone when its battle begins. With a network delay, the practice map used to spoil
// the login at the battle's server.
struct FarAway : ReconnectTest<2> {
  // Static, because its result is passed to the base's constructor, when no object of this type
  // exists yet.
  static localserver::World::Options Options() {
    const localserver::BadNetworkOptions line{.delay = 0.3};
    return {.lobby = {.line = line}, .battle = {.line = line}};
  }
  FarAway() : ReconnectTest(Options()) {}
};

TEST_F(FarAway, PlayersOnAPracticeMapGetIntoTheBattle) {
  this->EnterLobby();
  games[1].In([] { EXPECT_TRUE(RunMapStageEvent::Enter("")); });
  // The practice map has to be loaded completely, so that the battle calls the player out of a
  // running map and not out of a loading screen.
  ASSERT_TRUE(Until([&] {
    return games[1].In([] {
      return StageSubsystem::CurStateType() == StageType_RunMap && GameArenaManager::Manager()->IsGameReady() &&
             !UIHelper::IsLoading();
    });
  }));
  Begin(EBattleMode::EBattleModeNormal);
  for (OneGame& game : games) ExpectFighting(game);
}

// Each connection comes back in time, but not both together.
struct Slow : ReconnectTest<1> {
  static localserver::World::Options Options() {
    const localserver::BadNetworkOptions line{.delay = 1.3};
    return {.lobby = {.line = line}, .battle = {.line = line}};
  }
  Slow() : ReconnectTest(Options()) {}
};

TEST_F(Slow, PlayersReturnToTheirBattle) {
  this->EnterLobby();
  Begin(EBattleMode::EBattleModeNormal);
  // Asks for less than ExpectFighting does: it limits neither the distance in frames nor the
  // refusals.
  const auto fights = [&] { return Fighting(games[0]) && Calm(games[0]); };
  ASSERT_TRUE(Until(fights));
  Cut(games[0], kMoment);
  // Makes sure that the cut was noticed. If the client still seemed calm here, the wait below
  // could succeed without any reconnection.
  EXPECT_FALSE(Calm(games[0]));
  EXPECT_TRUE(Until(fights));
}

// Four players with the worst connections that still allow a game.
struct BadLines : ReconnectTest<4> {
  static localserver::World::Options Options() {
    const localserver::BadNetworkOptions line{.delay = 0.2, .stall = 1, .split = 20};
    return {.lobby = {.line = line}, .battle = {.line = line}};
  }
  BadLines() : ReconnectTest(Options()) {}
};

TEST_F(BadLines, KeepAllPlayersConnectedAndMoving) {
  this->EnterLobby();
  // Without BATTLES there is one battle of 30 s; with BATTLES=10 there are ten of 90 s each. A
  // value that isn't a number counts as 0, and then no battle is fought.
  const char* more = std::getenv("BATTLES");
  std::mt19937 random(3);
  for (int round = 0; round < (more ? std::atoi(more) : 1); ++round) {
    SCOPED_TRACE("battle " + std::to_string(round + 1));
    Begin(EBattleMode::EBattleModeNormal);
    ASSERT_TRUE(Until([&] { return std::ranges::all_of(games, [this](OneGame& game) { return Fighting(game); }); }));
    const std::size_t killed = random() % games.size();
    for (int second = 0; second < (more ? 90 : 30); ++second) {
      // One player's program ends after 10 s and starts again after 14 s. The checks in this loop
      // leave that player out from then on, and the wait after the loop requires that they are
      // back.
      if (second == 10) games[killed].Kill();
      if (second == 14) {
        Start(games[killed]);
        PressIn(killed, "LoginButton");
      }
      // Four of the seven letters are w, so the vehicles mostly drive forward. A client that is
      // killed or still loading gets no input.
      for (OneGame& game : games)
        if (game.Running() && Fighting(game))
          game.In([&] { engine::PlayInput(std::string("key ") + "wasdwww"[random() % 7] + " tap"); });
      Run(1);
      for (std::size_t i = 0; i < games.size(); ++i) {
        if (i == killed && second >= 10) continue;
        EXPECT_TRUE(Fighting(games[i]) && SeatOf(games[i]).Present()) << "player " << i << " after " << second << " s";
        // These lines may hold a client back for a while, so it may be up to 59 frames behind,
        // instead of the 19 that ExpectFighting allows.
        EXPECT_GT(Turn(games[i]), TheBattle().Frame() - 60) << "player " << i << " after " << second << " s";
      }
    }
    ASSERT_TRUE(Until([&] { return Fighting(games[killed]) && SeatOf(games[killed]).Present(); }));
    // The server may refuse a report of a vehicle that is pushed while its control moves to another client; 50 refusals
    // would end a connection.
    int refused = 0;
    // Adds up all reasons: three refusals of one kind and one of another make 4, which still
    // passes, while 5 fail.
    for (const auto& [why, count] : TheBattle().Refusals()) refused += count;
    EXPECT_LT(refused, 5);
    TheBattle().End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
    for (OneGame& game : games) EXPECT_TRUE(Until([&] { return SeesResult(game); }));
    Press("QuitBtn");
  }
}

}  // namespace
