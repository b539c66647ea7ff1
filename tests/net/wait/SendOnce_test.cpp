/*
 * Checks two ways of sending without repeats. SendOnce remembers requests for different players
 * side by side, until an answer or at least for a second; SendChoice remembers only the latest, so
 * a return to an earlier one is sent. ChoiceWaits tells whether the latest choice is still open.
 */
#include "net/wait/SendOnce.h"

#include "protocol/PROTO_FRIEND.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using PROTO_FRIEND::TCM_FRIEND_DEL, PROTO_FRIEND::TSM_FRIEND_DEL, PROTO_FRIEND::TSM_FRIEND_ERROR;

// Which of these players' requests to end a friendship reach the server.
struct SendsOnce : testing::Test {
  bool Ends(const char* role) {
    SendOnce(TCM_FRIEND_DEL{.FriendID = role});
    return ui.Sent<TCM_FRIEND_DEL>() != nullptr;
  }
  bool Chooses(const char* role) {
    SendChoice(TCM_FRIEND_DEL{.FriendID = role});
    return ui.Sent<TCM_FRIEND_DEL>() != nullptr;
  }
  PlayerRig ui;
};

TEST_F(SendsOnce, UntilTheAnswerHoweverSlowTheLineIs) {
  EXPECT_TRUE(Ends("2"));
  EXPECT_TRUE(Ends("3"));
  ui.Step(5);
  // Still held back, although "3" was sent in between.
  EXPECT_FALSE(Ends("2"));
  ui.Receive(TSM_FRIEND_DEL{.FriendID = "2"});
  EXPECT_TRUE(Ends("2"));
  // Ends the wait, but the request is less than a second old, so the repeat is held back all the
  // same.
  ui.Receive(TSM_FRIEND_ERROR{.Error = 1});
  EXPECT_FALSE(Ends("2")) << "a double tap on a fast line";
  ui.Step(1.1);
  EXPECT_TRUE(Ends("2"));
}

TEST_F(SendsOnce, ButPlayersReturnToAnEarlierChoice) {
  EXPECT_TRUE(Chooses("2"));
  EXPECT_FALSE(Chooses("2"));
  EXPECT_TRUE(Chooses("3"));
  EXPECT_TRUE(Chooses("2"));
}

TEST_F(SendsOnce, ButNothingIsPaidForWhatWasChosenBefore) {
  EXPECT_FALSE(ChoiceWaits());
  Chooses("2");
  EXPECT_TRUE(ChoiceWaits());
  ui.Receive(TSM_FRIEND_DEL{.FriendID = "2"});
  EXPECT_FALSE(ChoiceWaits());
  Chooses("3");
  // No answer has come; the time alone ends the wait.
  ui.Step(3.1);
  EXPECT_FALSE(ChoiceWaits()) << "some choices have no answer";
}

}  // namespace
