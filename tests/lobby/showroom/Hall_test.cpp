/*
 * Runs the lobby together with a local server through LobbyRig and checks what a player sees and
 * can tap in the hall: the rising ring, the advertising board, the board of the camp war and the
 * layout of the main screen. A test changes state in a manager or on the server, lets time pass
 * with Step or Until, and then looks at nodes or at the screen on top. Things that stand in the
 * hall are tapped by projecting their position through the cached camera. Whatever a new role
 * needs is registered before Login, since the role is set up there.
 */
#include "engine/input.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/showroom/DepotAdvertisingPictureManager.h"
#include "lobby/showroom/Lifts.h"
#include "localserver/activities/Activities.h"
#include "localserver/social/guild/CampWar.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "scene/GameActor.h"
#include "social/guild/campwar/WarCampDepotUI.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

#include <filesystem>

class DepotMainUILogic;
class SingleFirstRechargeUILogic;

namespace {

// Logs in and lets the hall appear before a test body starts, so the bodies can look up its nodes
// at once.
struct Hall : testing::Test {
  Hall() {
    rig.Login("Ann");
    rig.Step(2);
  }
  // The node must exist, because the result of Find is used without a check.
  float Height(const char* path) { return engine::Find(path)->Position().y; }
  LobbyRig rig;
};

TEST_F(Hall, TheRingRisesAndTellsSo) {
  const float rest = Height("Level/dizuo02");
  int risen = 0;
  UICommonUtil::ControlDepotDizuo(true, [&] { ++risen; });
  rig.Step(1.5);
  EXPECT_EQ(risen, 1);
  EXPECT_GT(Height("Level/dizuo02"), rest + 1);
  UICommonUtil::PLayVehicleRankParticle();
  EXPECT_TRUE(engine::Find("Level/dizuo02/razi_ui_zaijushengji_dengguang")->Active());
  rig.Picture("ring");
  rig.Step(3.5);
  // Find returns nothing here, so the effect has been removed and not just switched off.
  EXPECT_FALSE(engine::Find("Level/dizuo02/razi_ui_zaijushengji_dengguang"));

  // Lowering passes no callback. The count stays at 1, which shows that the callback of the first
  // call isn't kept and called again.
  UICommonUtil::ControlDepotDizuo(false);
  rig.Step(1.5);
  EXPECT_EQ(risen, 1);
  EXPECT_FLOAT_EQ(Height("Level/dizuo02"), rest);
  // A screen that closes lowers the arms, and then no caller waits for the ring any more.
  UICommonUtil::ControlDepotDizuo(true, [&] { ++risen; });
  // No step runs between the two calls, so the ring is stopped before it could report that it has
  // risen.
  UICommonUtil::ControlDepotDizuoSec(false);
  rig.Step(1.5);
  EXPECT_EQ(risen, 1);
}

// The board advertises what the player can buy, and a tap opens that, but a drag, which turns the camera, doesn't.
TEST_F(Hall, ATapOnThePosterOpensTheAdvertisedFeature) {
  // Looks the board up on each call, so a poll in Until doesn't depend on a component found
  // earlier.
  const auto board = [] {
    return engine::Find("GameLogic/3DUI Root/DropShadowOffset")->Get<DepotAdvertisingPictureManager>();
  };
  // graphic6 is what the board shows while neither the fund nor the first payment can be offered.
  // The test comes back to it whenever an offer drops out.
  ASSERT_TRUE(rig.Until([&] { return board()->AdvertisingName() == "graphic6"; }));
  const engine::Vec3 seen = GameActor::GetCachedCamera()->WorldToScreen(board()->Node().Position());
  const engine::Vec2 at{seen.x, seen.y};
  rig.Tap(at);
  rig.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());

  // Unlocking the fund brings graphic5, and an activated fund with the same unlock takes it away
  // again.
  FunctionUnlockManager::SetFunctionUnlockState(int(FunctionType::Fund), true);
  ASSERT_TRUE(rig.Until([&] { return board()->AdvertisingName() == "graphic5"; }));
  GrowFundDataManager::Ins().FundList = {{.fundID = 1, .fundState = PROTO_FUND::EFundState_Activate}};
  ASSERT_TRUE(rig.Until([&] { return board()->AdvertisingName() == "graphic6"; }))
      << "the player owns everything that is advertised";

  FunctionUnlockManager::SetFunctionUnlockState(int(FunctionType::FirstRecharge), true);
  // A reference to the manager's own list: the writes to cur_day below change live state without
  // any call that announces it, so the board has to notice by itself while Until polls.
  auto& payments = FirstRechargeDataManager::Ins().CurrentFirstRechargeList;
  payments = {{.stdid = 1}};
  ASSERT_TRUE(rig.Until([&] { return board()->AdvertisingName() == "graphic1"; }));
  payments[0].cur_day = 1;
  ASSERT_TRUE(rig.Until([&] { return board()->AdvertisingName() == "graphic6"; })) << "the player has paid";
  payments[0].cur_day = 0;
  // The first element names std::pair so that the list's type can be deduced; the others may then
  // be plain braces. Item 401 offers the first payment again, 1 withdraws it, and the second 401
  // shows that the board also returns from there.
  for (const auto& [sold, picture] : {std::pair(401u, "graphic1"), {1u, "graphic6"}, {401u, "graphic1"}}) {
    ChargeDatas::Ins().Receive({.Items = {{.ItemID = "first", .InsideID = sold}}});  // 401: the first payment
    ASSERT_TRUE(rig.Until([&] { return board()->AdvertisingName() == picture; })) << sold;
  }
  // A drag of 60 pixels that begins on the poster. The steps between the phases let the lobby
  // handle them one after the other, and the main screen must still be on top at the end.
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Began, at);
  rig.Step(0.1);
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Moved, at + engine::Vec2{60, 0});
  rig.Step(0.1);
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Ended, at + engine::Vec2{60, 0});
  rig.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
  // The drag has turned the camera, so the old point may miss the poster and its position is
  // projected again.
  const engine::Vec3 now = GameActor::GetCachedCamera()->WorldToScreen(board()->Node().Position());
  rig.Tap({now.x, now.y});
  rig.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<SingleFirstRechargeUILogic>());
}

// The area of a widget on the screen, in pixels, y up.
engine::Rect Seen(const engine::Widget& widget, bool inTheHall = false) {
  const engine::Rect area = widget.Area();
  const auto camera = GameActor::GetCachedCamera();
  const auto at = [&](engine::Vec2 corner) {
    // Widgets of flat screens are converted by the engine, but one that stands in the hall has to
    // go through the hall's camera.
    if (!inTheHall) return engine::ToScreen(widget.Node(), corner);
    const engine::Vec3 seen = camera->WorldToScreen(widget.Node().PointToWorld({corner.x, corner.y, 0}));
    return engine::Vec2{seen.x, seen.y};
  };
  // Two opposite corners are converted, and min and abs put them in order if the view swaps them.
  // Corners (50, 80) and (20, 10) give x 20, y 10, width 30 and height 70.
  const engine::Vec2 one = at({area.x, area.y}), other = at({area.x + area.width, area.y + area.height});
  return {std::min(one.x, other.x), std::min(one.y, other.y), std::abs(one.x - other.x), std::abs(one.y - other.y)};
}

// The board shows the state of the war of the camps, and a tap opens it.
TEST(CampBoard, StandsBeforeTheBench) {
  using localserver::CampWar;
  // The rig is made here and not by the Hall fixture, because the level must be registered before
  // Ann logs in.
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(12); });
  rig.Login("Ann");
  rig.Step(2);
  const auto board = [] { return engine::Find("GameLogic/3DUI Root/CampOffset")->Get<WarCampDepotUI>(); };
  // Changes the phase in a job of the lobby and then steps, so that the news can reach the client
  // before a check.
  const auto put = [&](CampWar::Phase phase) {
    rig.World().lobby.Do("a phase", [&] { rig.World().lobby.Part<CampWar>().Put(phase); });
    rig.Step(2);
  };
  EXPECT_EQ(board()->StageNow(), WarCampDepotUI::Closed);
  // The phase is put in any case; only the pictures depend on PICTURES. With them, the screen is
  // left 1334 wide, the last width of the loop.
  const auto shots = [&](CampWar::Phase phase) {
    put(phase);
    if (std::getenv("PICTURES"))
      for (const int width : {1000, 1750, 1334}) {
        engine::Module<engine::Screen>() = {width, 750};
        rig.Step(1);
        rig.Picture(Format("hall-{0}-{1}", int(phase), width));
      }
  };
  shots(CampWar::Announced);
  EXPECT_EQ(board()->StageNow(), WarCampDepotUI::Announced);
  EXPECT_TRUE(rig.Shown("SceneCamp"));
  shots(CampWar::Running);
  EXPECT_EQ(board()->StageNow(), WarCampDepotUI::CanJoin);
  // Since y points up, the board has to end to the left of the right-hand column and below the row
  // of events, on a normal and on a wide screen.
  for (const int width : {1334, 1750}) {
    engine::Module<engine::Screen>() = {width, 750};
    rig.Step(1);
    const engine::Rect seen = Seen(*board()->Node().GetBelow<engine::Picture>(), true);
    EXPECT_LT(seen.x + seen.width, Seen(*rig.Find("MainFrame/Right")->Get<engine::Widget>()).x)
        << "where offers appear";
    EXPECT_LT(seen.y + seen.height, Seen(*rig.Find("MainFrame/Events")->Get<engine::Widget>()).y)
        << "where events appear";
  }
  // Projected only now, because the loop has left the screen at another size and the pixel depends
  // on it.
  const engine::Vec3 at = GameActor::GetCachedCamera()->WorldToScreen(board()->Node().Position());
  rig.Tap({at.x, at.y});
  rig.Step(1);
  ASSERT_TRUE(rig.Shown("WarCampFrame"));
  rig.Click("JoinButton");
  rig.Step(4);
  shots(CampWar::Selling);
  EXPECT_TRUE(rig.Shown("Actions"));
  rig.Click("MainCloseButton");
  shots(CampWar::Over);
  EXPECT_EQ(board()->StageNow(), WarCampDepotUI::Over);
}

// With all buttons and the events of a week, no part covers another one at any aspect ratio.
class MainScreenAtRank : public testing::TestWithParam<std::uint32_t> {};

// The parameter is the level of the new player. Activities, empty screens and the level are
// prepared before the login, while two activities start and a message is sent only afterwards.
TEST_P(MainScreenAtRank, HasRoomForAll) {
  LobbyRig rig;
  localserver::Lobby& lobby = rig.World().lobby;
  for (const char* name : {"treasure", "halfmonth", "newyear", "choice", "recharge"})
    lobby.Part<localserver::Activities>().On(name);
  // Entrances without a screen of their own are skipped.
  for (const auto& entrance : MainEntrances::Ins().All())
    if (entrance->open.screen) AddEmptyScreens({entrance->open.screen});
  lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(GetParam()); });
  rig.Login("Ann");
  rig.Step(2);
  lobby.Do("a test", [&] {
    for (const char* name : {"newyear", "choice"}) lobby.Part<localserver::Activities>().Start(name, 86400);
    lobby.Of(1).Send(PROTO_DOUBLE_REWARD::TSM_DOUBLE_REWARD{.double_list = {{.card_id = 1, .count = 3}}});
  });
  rig.Step(2);
  // A missing or hidden widget gives an empty rectangle at 0, 0. The comparisons below then hold
  // as long as the right-hand column has no negative position, so a low level without events
  // passes.
  const auto seen = [&](const char* name) {
    const auto node = rig.Find(name);
    return node && node->Active() ? Seen(*node->Get<engine::Widget>()) : engine::Rect{};
  };
  for (const int width : {1000, 1334, 1750}) {
    engine::Module<engine::Screen>() = {width, 750};
    rig.Step(1);
    // With y up, the column on the right must begin at or above the top edge of the info part, and
    // the events must end before the column starts.
    const engine::Rect right = seen("MainFrame/Right"), info = seen("MainFrame/Info"), events = seen("EventView");
    EXPECT_GE(right.y, info.y + info.height) << "at " << width;
    EXPECT_LE(events.x + events.width, right.x) << "at " << width;
    rig.Picture(Format("rank{0}-{1}", GetParam(), width));
  }
  // Level 1 has no activity page yet; 5, 12 and 26 have one.
  EXPECT_EQ(rig.Shown("ActivityPage"), GetParam() > 1);
}

INSTANTIATE_TEST_SUITE_P(, MainScreenAtRank, testing::Values(1, 5, 12, 26));

// Server operators can provide a picture of their own.
TEST(Poster, ShowsTheServersPictureIfItHasOne) {
  // Works on a copy, so the poster never lands in data/server. A folder left by an aborted run is
  // removed first, because copy fails on files that exist already.
  const auto data = std::filesystem::temp_directory_path() / "poster_test";
  std::filesystem::remove_all(data);
  std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
  std::filesystem::create_directories(data / "web");
  std::filesystem::copy("data/assets/GUI/Loading/loading1.jpg", data / "web/poster.jpg");
  {
    // The rig has a block of its own so that it is gone before its data folder is deleted.
    LobbyRig rig({.data = data});
    rig.Login("Ann");
    // Gives 0 until the board, its picture and the texture are all there, so it can be polled from
    // the start. The server's picture is recognised by its width.
    const auto width = [] {
      const Ref<engine::Node> board = engine::Find("GameLogic/3DUI Root/DropShadowOffset");
      const auto poster = board ? board->GetBelow<engine::Picture>() : Ref<engine::Picture>();
      return poster && poster->texture ? poster->texture->width : 0;
    };
    EXPECT_TRUE(rig.Until([&] { return width() == 1600; }));
  }
  std::filesystem::remove_all(data);
}

}  // namespace
