// The screen of the targets.
#include "core/app/GameManager.h"
#include "economy/draws/targets/TurntableUILogic.h"
#include "localserver/economy/Fuel.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "state/garage/items/ObtainItemData.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "ui/UISubsystem.h"

namespace targets_test {

using namespace localserver;

// Leaves the player in the lobby with no window open and the given number of shots. The items are
// given without a display, and what the login opens is closed at the end, so a test that waits for
// a window sees its own.
void LoginWithShots(LobbyRig& rig, int shots) {
  rig.Login("Ann");
  rig.World().lobby.Do("shots", [&] {
    const Player ann = rig.Player();
    ann.SetLevel(20);
    // This tally holds the shots that are left, not those fired: the test below watches it fall
    // from 8 to 7 and 6.
    ann.Tally("targets.shots", Period::Ever) = shots;
    ann.Give({Fuel::Item(), 100}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  rig.Step(1);
  UISubsystem::PopAllUI();
  rig.Step(0.5);
}

TEST(Targets, FiveShotsGoOnWhenTheConnectionDropsBetweenThem) {
  LobbyRig rig;
  LoginWithShots(rig, 8);
  UISubsystem::PushUIPlugin<TurntableUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("TurntableItem"); }));
  rig.Step(0.5);
  // Read from the server's player and not from the screen, so it tells what has really been fired,
  // also while the client is disconnected.
  const auto shots = [&] { return rig.Player().Tally("targets.shots", Period::Ever); };
  rig.Picture("targets");
  // With 8 shots left this button fires five, one after the other.
  rig.Click("TenDraws/Button");
  ASSERT_TRUE(rig.Until([&] { return shots() == 7; }));
  rig.Step(0.25);
  rig.Picture("targets-shot");
  const auto held = [&] { return HeldButton::Is(*rig.Find("OneDraw/Button")); };
  EXPECT_TRUE(held()) << "other shots begin after these";
  ASSERT_TRUE(rig.Until([&] { return shots() == 6; }));
  // Two of the five shots are done when the connection breaks.
  GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot);
  ASSERT_TRUE(rig.Until([&] { return rig.InLobby() && !rig.Shown("TurntableItem"); }));
  rig.Step(1);
  UISubsystem::PushUIPlugin<TurntableUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ShootCount"); }));  // the same board, with its bullet holes
  // One more shot may have been on its way, so 5 or 6 are left. Had the series gone on without the
  // player, there would be 3, too few for the next series of five.
  const auto left = shots();
  EXPECT_GE(left, 5);
  EXPECT_EQ(TurntableDatas::Ins().ShootCount, std::uint32_t(left));
  rig.Step(0.5);
  rig.Click("TenDraws/Button");
  EXPECT_TRUE(rig.Until([&] { return shots() == left - 5; }));
  rig.Step(4);
  rig.Picture("targets-again");
  // After the last shot the button for a single one has to be free again.
  EXPECT_FALSE(held());
  rig.Click("CloseButton");
  rig.Step(0.5);
  EXPECT_FALSE(UISubsystem::IsVisible<TurntableUILogic>());
}

TEST(Targets, WhatTheGunIsAboutToHitIsShownLater) {
  LobbyRig rig;
  LoginWithShots(rig, 1);
  UISubsystem::PushUIPlugin<TurntableUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("TurntableItem"); }));
  rig.Step(0.5);
  rig.Click("OneDraw/Button");
  // The bullet hole shows that the answer has arrived, but the prize isn't on the screen yet.
  // Closing everything now must keep the prize for later.
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("BulletHoleParticle"); }));
  UISubsystem::PopAllUI();  // as when a battle begins
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext());
}

TEST(Targets, WhoLeavesBeforeTheAnswerSeesWhatTheShotHit) {
  LobbyRig rig;
  LoginWithShots(rig, 1);
  // Sends the request without the screen of the targets, so nothing there can show the answer. The
  // general window for new items has to do it.
  NetSubsystem::Send(PROTO_SHOOTING::TCM_SHOOT{.count = 1});
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
}

// Otherwise each answer would bring the next request.
TEST(Targets, OtherServersMayAnswerWithTheCountsToo) {
  PlayerRig ui;
  UISubsystem::PushUIPlugin<TurntableUILogic>();
  ui.Step(0.5);
  ui.Receive(PROTO_SHOOTING::TSM_SHOOTING_RESULT{.shoot_count = 3, .target = {{.std_id = 1001, .item_count = 5}}});
  // Forgets the requests from opening the screen. What is in the list after the next message can
  // only be a reaction to the count.
  ui.sent.clear();
  ui.Receive(PROTO_SHOOTING::TSM_SEND_COUNT{.shoot_count = 3});
  EXPECT_TRUE(ui.sent.empty());
}

}  // namespace targets_test
