// Three games play through a whole war of the camps.
#include "app/ScriptFinger.h"
#include "engine/input_script.h"
#include "localserver/social/guild/CampWar.h"
#include "rules/social/CampRules.h"
#include "social/guild/campwar/WarCampDepotUI.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "tables/row_names.h"
#include "tests/rig/Players.h"

#include <set>

namespace {

// Three clients share one server. The hook must be set before EnterLobby, because it prepares each
// role when that role is created.
struct ThreeCamps : Players<3> {
  ThreeCamps() {
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(12);  // unlocks the war
      player.Give({{2001, 1000}});
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
  }
  // Runs inside the given game, as each has its own scene. A missing node or component gives 99,
  // so Until can poll while the scene isn't there yet.
  std::uint32_t Board(OneGame& game) {
    return game.In([] {
      const Ref<engine::Node> node = engine::Find("GameLogic/3DUI Root/CampOffset");
      const auto board = node ? node->Get<WarCampDepotUI>() : nullptr;
      return board ? std::uint32_t(board->StageNow()) : 99u;
    });
  }
  // One game's chat command moves the shared server on for all three. The others learn of it
  // later, so callers poll each board afterwards.
  void NextPhase() {
    games[0].In([] { DepotStageEvent::SendGmChatMsgToServer("@camp"); });
    Run(2);
  }
};

TEST_F(ThreeCamps, FightAWarFromItsFirstDayToItsPrizes) {
  EnterLobby();
  for (OneGame& game : games) EXPECT_EQ(Board(game), WarCampDepotUI::Closed);
  const double begun = Clock::Now();
  NextPhase();
  for (OneGame& game : games) EXPECT_TRUE(Until([&] { return Board(game) == WarCampDepotUI::Announced; }));
  NextPhase();
  // A set shows that nobody shares a camp: two players in one camp would leave fewer than three
  // elements.
  std::set<std::uint32_t> camps;
  for (std::size_t i = 0; i < games.size(); ++i) {
    EXPECT_TRUE(Until([&] { return Board(games[i]) == WarCampDepotUI::CanJoin; }));
    PressIn(i, "CampWarButton");
    PressIn(i, "JoinButton");
    EXPECT_TRUE(Until([&] { return Shows(games[i], "SubMainUI") && !Shows(games[i], "TMarkSub"); }));
    camps.insert(games[i].In([] { return CampDatas::Ins().mSelfCampID; }));
  }
  EXPECT_EQ(camps, (std::set<std::uint32_t>{1, 2, 3}));
  NextPhase();  // the last days, in which pennants are sold
  // Camp ids begin at 1 but mCampIntegrals at 0, so camp 3 is read at index 2 below.
  const std::uint32_t camp = games[2].In([] { return CampDatas::Ins().mSelfCampID; });
  PressIn(2, "AddButton");
  PressIn(2, "OKButton");
  // Each touch gets its own Run, so that the game handles the press before the release.
  const auto closeReceived = [this] {
    EXPECT_TRUE(Until([&] { return Shows(games[2], "ObtainItemFrame"); }));
    for (const char* tap : {"touch 1 down 200 360", "touch 1 up 200 360"}) {  // beside the items
      games[2].In([tap] { engine::PlayInput(tap); });
      Run(1);
    }
  };
  closeReceived();
  PressIn(2, "AddButton");
  PressIn(2, "OKButton");
  for (OneGame& game : games)
    EXPECT_TRUE(Until([&] { return game.In([&] { return CampDatas::Ins().mCampIntegrals[camp - 1] == 10; }); }))
        << "all players see the result";
  localserver::Lobby& lobby = server.world.lobby;
  // value() needs a row on this board, so this step must follow a purchase that has scored.
  lobby.Do("as many pennants as prizes need", [&] {
    localserver::Player player = lobby.Of(
        lobby.db.First<localserver::RoleId>("SELECT who FROM score WHERE board = ?", BoardId::CampWar).value());
    player.Give({Pennant::kItem, Pennant::kForPrize});
    lobby.Part<localserver::CampWar>().Raise(player, Pennant::kForPrize);
  });
  closeReceived();
  NextPhase();
  for (std::size_t i = 0; i < games.size(); ++i) {
    EXPECT_TRUE(Until([&] { return Shows(games[i], "MarkSub"); }));
    PressIn(i, "MainCloseButton");
    EXPECT_TRUE(Until([&] { return Board(games[i]) == WarCampDepotUI::Over; }));
  }
  // Three players took part, but only one was raised to kForPrize, so exactly one mail with this
  // template may exist.
  EXPECT_EQ(server.world.db.First<int>("SELECT COUNT(*) FROM mail WHERE template = 4311").value_or(0), 1);
  NextPhase();
  for (OneGame& game : games) EXPECT_TRUE(Until([&] { return Board(game) == WarCampDepotUI::Closed; }));
  EXPECT_LT(Clock::Now() - begun, 600);
}

}  // namespace
