#pragma once

#include "app/AppTable.h"
#include "app/InnerServer.h"
#include "base/Files.h"
#include "base/Format.h"
#include "core/app/GameStartEntrance.h"
#include "core/stage/StageSubsystem.h"
#include "engine/platform.h"
#include "engine/workers.h"
#include "localserver/economy/Offers.h"
#include "localserver/lobby/Accounts.h"
#include "net/session/NetThread.h"
#include "state/lobby/GuideDatas.h"
#include "tests/rig/Meanings.h"
#include "tests/rig/SparseServer.h"
#include "tests/rig/WidgetRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <optional>
#include <string>

// The whole game and its server, in one thread, in memory, on one clock. Needs the library `app`.
//
//   LobbyRig rig;
//   rig.Login("Ann");                // a player of this name, in the lobby
//   rig.Click("SettingButton");      // see WidgetRig
//   rig.Player().Give({2001, 100});  // the player on the server
//   EXPECT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
//
// With SPARSE=1 in the environment, tests play on a server that does only what the protocol says (SparseServer.h).
//
// A message without a handler, in the server or the game, fails the test, and so does what can't be shown (UiProblems).
class LobbyRig : public WidgetRig {
public:
  explicit LobbyRig(localserver::World::Options options = {}) : WidgetRig(kNoCanvas), options_(std::move(options)) {
    if (std::getenv("SPARSE")) filter = SparseServer::New;
    options_.lobby.filter =
        options_.battle.filter = [this] { return filter ? filter() : localserver::MessageFilter(); };
    StartServer();
    Meanings::CheckGame();
    engine::Module<engine::Workers>().waits = true;
    NetThread::Ins().loop = lines_;
    Services::Ins().LauncherHost = [this] { return server->Address(); };
  }
  ~LobbyRig() override {
    for (const auto& [type, command] : World().lobby.Unhandled())
      ADD_FAILURE() << "The server has no handler for " << int(type) << "/" << int(command);
    EXPECT_EQ(Problems(), "");
  }

  // Starts the game, unless it is running, and presses its buttons until the player is in the lobby.
  void Login(const std::string& name, std::uint32_t rank = 1) {
    name_ = name;
    const std::string secret = "secret of " + name;
    World().lobby.Do("a player who has been here before", [&] {
      localserver::Player player = World().lobby.Of(World().lobby.Part<localserver::Accounts>().Login(name, secret));
      if (player.Name().empty()) World().lobby.CreateRole(player, name);
      if (player.Level() < rank) player.SetLevel(rank);
    });
    StartGame(name, secret);
    EXPECT_TRUE(Until([this] { return Shown("LoginButton"); })) << "no login screen";
    Click("LoginButton");
    EXPECT_TRUE(Until([this] { return InLobby(); })) << name << " doesn't reach their lobby";
  }
  // Starts the game with this account or, without a name, as a new guest.
  void StartGame(const std::string& name = {}, const std::string& secret = {}) {
    if (!name.empty())
      GameUtil::SaveStringToFile(
          engine::Module<engine::Folders>().Settings() / "accounts.json",
          Format(R"({{"own": {{"name": "{0}", "secret": "{1}", "guest": "false"}}}})", name, secret));
    if (!game) game.emplace(GameTable());
  }

  // After a battle its result covers the main screen, until QuitBtn is clicked.
  bool InLobby() {
    return StageSubsystem::CurStateType() == StageType_Depot && World().lobby.Online().size() &&
           !UIHelper::IsLoading() && (Shown("MainFrame") || Shown("BattleResultFrame"));
  }
  // False when it takes longer than 5 minutes of game time.
  template <class F> bool Until(F good) {
    for (const double end = Clock::Now() + 300; Clock::Now() < end; Step())
      if (good()) return true;
    return bool(good());
  }

  // The server crashes and restarts with the same ports. It has only its stored state: give it a folder for that.
  void RestartServer() {
    options_.launcher.port = World().LauncherPort();
    options_.lobby.port = World().LobbyPort();
    options_.battle.port = World().BattlePort();
    StartServer();
  }

  localserver::World& World() { return server->world; }
  localserver::Player Player() {
    return World().lobby.Of(
        World().db.First<localserver::RoleId>("SELECT id FROM role WHERE name = ?", name_).value_or(0));
  }

  std::function<localserver::MessageFilter()> filter;  // of players who connect from now on
  bool guides = false;  // whether new players get the tutorial hints and the sign-in calendar
  std::optional<InnerServer> server;
  std::optional<GameStartEntrance> game;

protected:
  void Frame(double) override {
    if (game) game->Step();
    for (int i = 0; i < 3; ++i) lines_->Turn(0);
    server->Turn();
    lines_->Turn(0);
  }

private:
  void StartServer() {
    server.reset();
    server.emplace(options_);
    World().lobby.Part<localserver::Offers>().none = true;
    World().lobby.OnNewRole([this](localserver::Player& player) {
      if (guides) return;
      player.db.Run("UPDATE role_facts SET guide = ? WHERE role = ?", GuideDatas::kEnd, player.role);
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // prevents the sign-in calendar from opening
    });
  }

  // The game's connections. On a busy machine, a thread of their own would lag behind the simulated clock.
  const std::shared_ptr<IoLoop> lines_ = std::make_shared<IoLoop>();
  localserver::World::Options options_;
  std::string name_;
};
