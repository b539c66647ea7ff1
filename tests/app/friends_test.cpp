// Two players of one server, each with his own game, from the log-in through a battle and back. BATTLES=3 plays more of them.
#include "app/InnerServer.h"
#include "app/ScriptFinger.h"
#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/results/BattleReportDataManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/stage/StageSubsystem.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "localserver/battle/Fights.h"
#include "protocol/access.h"
#include "tests/rig/SeveralGames.h"
#include "ui/UIHelper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>

namespace {

struct Friends : testing::Test {
  Friends() {
    server.world.lobby.OnNewRole([](localserver::Player& player) {  // they need no guide
      player.db.Run("UPDATE role_facts SET guide = ? WHERE role = ?", FunctionGuideSubsystem::kEnd, player.role);
    });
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

  localserver::Seat& SeatOf(OneGame& game) {
    const std::string role = game.In([] { return GlobalDatas::Datas().Uid; });
    return *server.world.lobby.Part<localserver::Fights>().battles.Of(role)->SeatOf(role);
  }
  std::int64_t Silver() {  // that all players have
    return server.world.db.First<std::int64_t>("SELECT SUM(amount) FROM money WHERE currency = 2").value_or(0);
  }
  // Both read the same. Returns how much silver it says that all have earned.
  std::int64_t CheckReports() {
    std::array<std::string, 2> read;
    std::int64_t earned = 0;
    for (std::size_t i = 0; i < games.size(); ++i) {
      const auto report = [&] { return games[i].In([] { return BattleReportDataManager::Ins().ArenaReportData; }); };
      if (!Until([&] { return report().has_value(); })) return ADD_FAILURE() << "no report", 0;
      auto told = *report();
      std::ranges::sort(told.reports, {}, &PROTO_ARENA_LOGIC::TRoleReport::roleID);
      read[i] = proto::Describe(told);
      for (const auto& one : told.reports)
        if (i == 0) earned += one.gold->base * std::max(1, int(one.gold->beilv)) + one.gold->mvp + one.gold->stat;
    }
    EXPECT_EQ(read[0], read[1]);
    return earned;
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
    const std::int64_t before = Silver();
    if (battle == 0)
      for (OneGame& game : games) SeatOf(game).orders = 5;  // as if both had driven about; in the second they do nothing
    games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    const std::int64_t earned = CheckReports();
    EXPECT_EQ(earned > 0, battle == 0);
    EXPECT_EQ(Silver() - before, earned);
    Press("QuitBtn");
  }
  Press("PlayButton");  // both are back in their lobbies
}

}  // namespace
