// Three games are led through a whole camp war.
#include "app/ScriptFinger.h"
#include "engine/render/camera.h"
#include "localserver/guild/CampWar.h"
#include "scene/GameActor.h"
#include "social/chat/ChatRequests.h"
#include "social/guild/campwar/CampDatas.h"
#include "social/guild/campwar/WarCampDepotUI.h"
#include "tests/rig/Players.h"

#include <set>

namespace {

// Takes three clients through each phase of a camp war, with the first client's chat command
// moving the server from one phase to the next. The fixture prepares new roles on the server,
// reads the state of the board in the lobby's 3D scene and taps that board as a finger would. The
// test relies on the order of the phases: the players join, one of them buys and donates, the
// result is shown, and the board closes again. After each change it waits until the clients show
// it, because they learn of it over their connections.
struct ThreeCamps : Players<3> {
  ThreeCamps() {
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(12);  // which opens the war
      player.Give({{2001, 1000}});
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
  }
  // Returns 99 while the scene has no board, so a wait for a certain stage simply goes on instead
  // of failing on a null node.
  std::uint32_t Board(OneGame& game) {
    return game.In([] {
      const Ref<engine::Node> node = engine::Find("GameLogic/3DUI Root/CampOffset");
      const auto board = node ? node->Get<WarCampDepotUI>() : nullptr;
      return board ? std::uint32_t(board->StageNow()) : 99u;
    });
  }
  void TapBoard(OneGame& game) {
    const auto touch = [&](engine::TouchPhase phase) {
      game.In([&] {
        // The board is an object in the scene, not a button, so its position is projected to the
        // screen for the touch.
        const engine::Vec3 at = GameActor::GetCachedCamera()->WorldToScreen(engine::Find("GameLogic/3DUI Root/CampOffset")->Position());
        engine::Module<engine::Input>().FeedTouch(0, phase, {at.x, at.y});
      });
      // Time passes after each phase of the touch, so that the press is handled before the release
      // is fed.
      Run(0.15);
    };
    touch(engine::TouchPhase::Began);
    touch(engine::TouchPhase::Ended);
  }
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
  std::set<std::uint32_t> camps;
  for (std::size_t i = 0; i < games.size(); ++i) {
    EXPECT_TRUE(Until([&] { return Board(games[i]) == WarCampDepotUI::WaitsForHim; }));
    TapBoard(games[i]);
    PressIn(i, "JoinButton");
    EXPECT_TRUE(Until([&] { return Shows(games[i], "SubMainUI") && !Shows(games[i], "TMarkSub"); }));
    camps.insert(games[i].In([] { return CampDatas::Ins().mSelfCampID; }));
  }
  // A set drops duplicates, so it equals {1, 2, 3} only if each player got a camp of their own.
  EXPECT_EQ(camps, (std::set<std::uint32_t>{1, 2, 3}));
  NextPhase();  // pennants are sold
  const std::uint32_t camp = games[2].In([] { return CampDatas::Ins().mSelfCampID; });
  // The same button leads to the purchase first and, once the item is bought, to the donation. The
  // window with the obtained item is closed in between.
  PressIn(2, Format("InfoItem{0}/AddButton", camp));
  PressIn(2, "BuyItemsDialog/OKButton");
  EXPECT_TRUE(Until([&] { return Shows(games[2], "ObtainItemFrame"); }));
  Run(2);
  PressIn(2, "ObtainItemFrame");
  PressIn(2, Format("InfoItem{0}/AddButton", camp));
  PressIn(2, "DonateDialog/OKButton");
  // Camps count from 1 and the scores from 0: the score of camp 3 is element 2. The donation is
  // worth 10 points for the camp, in all three clients.
  for (OneGame& game : games)
    EXPECT_TRUE(Until([&] { return game.In([&] { return CampDatas::Ins().mCampIntegrals[camp - 1] == 10; }); })) << "all see it";
  NextPhase();
  for (std::size_t i = 0; i < games.size(); ++i) {
    EXPECT_TRUE(Until([&] { return Shows(games[i], "MarkSub"); }));
    PressIn(i, "MainCloseButton");
    EXPECT_TRUE(Until([&] { return Board(games[i]) == WarCampDepotUI::Over; }));
  }
  // Counts the mails of all roles together, so exactly one player may have got this one.
  EXPECT_EQ(server.world.db.First<int>("SELECT COUNT(*) FROM mail WHERE template = 4311").value_or(0), 1);
  NextPhase();
  for (OneGame& game : games) EXPECT_TRUE(Until([&] { return Board(game) == WarCampDepotUI::Closed; }));
  EXPECT_LT(Clock::Now() - begun, 600);
}

}  // namespace
