/*
 * Checks when the waiting overlay appears, goes and turns into an error dialog. The fixture
 * replaces the services for overlay, dialogs and texts with ones that record into its fields.
 * ShowLoadingUI and HideLoadingUI add and remove waits by a pair of numbers or a socket type, and
 * Update hides the overlay or reports a timeout. The tests therefore read the result through
 * ShownAfter.
 */
#include "net/wait/WaitingManager.h"

#include "core/Services.h"
#include "net/session/NetSession.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

using namespace WaitingManager;

// Replaces the waiting overlay: it is only updated while it is visible.
struct WaitTest : testing::Test {
  WaitTest() {
    auto& services = Services::Ins();
    services.ShowWaitingOverlay = [this](float) { shown = true; };
    services.HideWaitingOverlay = [this] { shown = false; };
    services.PushDialog = [this](const Services::Dialog& dialog) { dialogs.push_back(dialog.text); };
    services.L = [this](std::string_view id) {
      // An id without a text comes back as it is. With ownText a test can pretend that the
      // language has one more.
      return id == "ID_WaitingerrorMsg3" ? "no lobby" : id == ownText ? "our own" : std::string(id);
    };
  }
  bool ShownAfter(double seconds) {
    game.Step(seconds);
    // Hiding takes effect only here, so shown is returned after it.
    if (shown) Update();
    return shown;
  }
  TestGame game;
  bool shown = false;
  std::string ownText;  // id of a text that only this language has
  std::vector<std::string> dialogs;
};

TEST_F(WaitTest, OnlyListedPairsWait) {
  // Neither this pair nor the login socket is listed, so both pass without an overlay.
  ShowLoadingUI(21, 1);
  ShowLoadingUI(SocketType::Socket_Login);
  EXPECT_FALSE(shown);
  ShowLoadingUI(31, 1);
  EXPECT_TRUE(ShownAfter(1));
  // Has the right first number but the wrong second one, so the wait remains.
  HideLoadingUI(31, 2);
  EXPECT_TRUE(ShownAfter(1));
  HideLoadingUI(31, 1);
  EXPECT_FALSE(ShownAfter(1));
  ShowLoadingUI(31, 1);
  EXPECT_TRUE(ShownAfter(1));
  HideLoadingUI(31, 99);
  EXPECT_FALSE(ShownAfter(1)) << "the server has refused it";
}

TEST_F(WaitTest, LobbyReadyEndsGatewayAndConnection) {
  ShowLoadingUI(GET_LOGIN_GATEWAY_CMD_TYPE, START);
  ShowLoadingUI(SocketType::Socket_Depot);
  ShowLoadingUI(LOAD_VEHICLE_CMD_TYPE, START);
  // Ends the gateway and the connection together, but not the vehicles, which keep the overlay
  // until their own STOP.
  HideLoadingUI(10, 1);
  EXPECT_TRUE(ShownAfter(1));
  HideLoadingUI(LOAD_VEHICLE_CMD_TYPE, STOP);
  EXPECT_FALSE(ShownAfter(1));
}

TEST_F(WaitTest, NextWaitOfTheSameFrameRemains) {
  ShowLoadingUI(SocketType::Socket_Depot);
  EXPECT_TRUE(ShownAfter(9));
  HideLoadingUI(SocketType::Socket_Depot);
  // A new wait with a new start: 9 + 9 = 18 s pass without a dialog. Had the old start time
  // remained, it would have run out after 10.
  ShowLoadingUI(SocketType::Socket_Depot);
  EXPECT_TRUE(ShownAfter(9));
  EXPECT_TRUE(dialogs.empty());
  HideLoadingUI(SocketType::Socket_Depot);
  EXPECT_FALSE(ShownAfter(0.1));
}

TEST_F(WaitTest, TimeOutForgetsAllWaits) {
  ShowLoadingUI(SocketType::Socket_Depot);
  ShowLoadingUI(LOAD_REPORTRESOURCE_CMD_TYPE, START);
  EXPECT_TRUE(ShownAfter(9));
  ShowLoadingUI(SocketType::Socket_Depot);  // keeps the start time of the first call
  // 9 + 1 = 10 s since the first call. Two waits have run out, but only one dialog appears.
  EXPECT_FALSE(ShownAfter(1));
  EXPECT_EQ(dialogs, (std::vector<std::string>{"no lobby"}));

  ShowLoadingUI(31, 1);
  EXPECT_FALSE(ShownAfter(10));
  // Not the text of the lobby: the waits from before the timeout no longer count.
  EXPECT_EQ(dialogs.back(), "ID_WaitingerrorMsg1");

  // When the language has this text, it replaces the one about the lobby.
  ownText = "ID-chushishibai3";
  ShowLoadingUI(SocketType::Socket_Depot);
  EXPECT_FALSE(ShownAfter(10));
  EXPECT_EQ(dialogs.back(), "our own");
}

}  // namespace
