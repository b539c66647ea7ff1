// Two players of one server, each with his own game, from the log-in through a battle and back. BATTLES=3 plays more of them.
#include "app/InnerServer.h"
#include "app/ScriptFinger.h"
#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/stage/StageSubsystem.h"
#include "tests/rig/SeveralGames.h"
#include "ui/UIHelper.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <string>

namespace {

struct Friends : testing::Test {
  Friends() {
    for (OneGame& game : games)
      game.Start(server.world.loop, [this] { Services::Ins().LauncherHost = [this] { return server.Address(); }; });
  }
  void Step() {
    clock.Advance(0.05);
    for (OneGame& game : games) game.Step();
    server.Turn();
  }
  template <class F> bool Until(F good) {
    for (const double end = Clock::Now() + 300; Clock::Now() < end; Step())
      if (good()) return true;
    return good();
  }
  // Both press a button as soon as they can.
  void Press(const std::string& button) {
    std::array<ScriptFinger, 2> fingers;
    for (ScriptFinger& finger : fingers) finger.Take("press " + button);
    EXPECT_TRUE(Until([&] {
      bool busy = false;
      for (std::size_t i = 0; i < games.size(); ++i) busy |= games[i].In([&] { return fingers[i].Busy(Clock::Now()); });
      return !busy;
    }));
  }
  bool Fighting(OneGame& game) {
    return game.In([] {
      const GameArenaManager* arena = GameArenaManager::Manager();
      return StageSubsystem::CurStateType() == StageType_Arena && arena && arena->IsGameReady() && !UIHelper::IsLoading();
    });
  }

  Clock::Stepped clock;
  InnerServer server;
  std::array<OneGame, 2> games;
};

TEST_F(Friends, FightAndComeBack) {
  for (const char* button : {"LoginButton", "Mask", "Mask", "CreatNameButton"}) Press(button);
  const char* more = std::getenv("BATTLES");
  for (int battle = 0; battle < (more ? std::atoi(more) : 1); ++battle) {
    Press("PlayButton");
    ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); })) << "battle " << battle + 1;
    std::array<int, 2> own{};
    for (std::size_t i = 0; i < games.size(); ++i)
      own[i] = games[i].In([] { return GameArenaManager::Manager()->GetLocalVehicle()->GetVehicleID(); });
    ASSERT_NE(own[0], own[1]);
    for (std::size_t i = 0; i < games.size(); ++i)
      games[i].In([&] { EXPECT_TRUE(GameArenaManager::Manager()->GetVehicle(own[1 - i])) << "they are in one battle"; });
    games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    Press("QuitBtn");
  }
  Press("PlayButton");  // both are back in their lobbies
}

}  // namespace
