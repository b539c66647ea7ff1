/*
 * Checks when NetSubsystem::Send holds back a request that equals one still open. An answer, a
 * refusal, another choice, a new login or enough time lets it through again. Each test sends
 * through Sends, which compares the returned value with what the rig saw leave. AnswerWait::Any is
 * a separate question: whether a choice is still unanswered on which a payment would depend.
 */
#include "net/wait/OpenRequests.h"

#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_LOTTERY.h"
#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using PROTO_FRIEND::TCM_FRIEND_DEL, PROTO_FRIEND::TSM_FRIEND_DEL, PROTO_FRIEND::TSM_FRIEND_ERROR;

// Which requests reach the server.
struct RepeatedRequests : testing::Test {
  template <class T> bool Sends(T request) {
    const bool sends = NetSubsystem::Send(request);
    // Relies on Sent reporting a request only once; an earlier one would otherwise hide that this
    // one was held back.
    EXPECT_EQ(ui.Sent<T>() != nullptr, sends);
    return sends;
  }
  bool Ends(const char* role) { return Sends(TCM_FRIEND_DEL{.FriendID = role}); }
  PlayerRig ui;
};

TEST_F(RepeatedRequests, WaitForTheAnswerHoweverSlowTheLineIs) {
  EXPECT_TRUE(Ends("2"));
  ui.Step(5);
  EXPECT_FALSE(Ends("2"));
  ui.Receive(TSM_FRIEND_DEL{.FriendID = "2"});
  EXPECT_TRUE(Ends("2"));
  // The refusal names no friend, yet it ends the open request.
  ui.Receive(TSM_FRIEND_ERROR{.Error = 1});
  EXPECT_TRUE(Ends("2"));
  ui.Step(9);
  EXPECT_FALSE(Ends("2"));
  // 11 s after the last one was sent, although 9 s weren't enough.
  ui.Step(2);
  EXPECT_TRUE(Ends("2")) << "the answer was lost";
}

TEST_F(RepeatedRequests, AreSentIfThePlayerReturnsToAnEarlierChoice) {
  EXPECT_TRUE(Ends("2"));
  EXPECT_TRUE(Ends("3"));
  // The request for "3" has replaced the one for "2" as the latest choice, so this is no repeat,
  // even without an answer.
  EXPECT_TRUE(Ends("2"));
}

TEST_F(RepeatedRequests, AreSentAfterASecondIfNothingAnswersThem) {
  const PROTO_ARMY_FRAME::TCM_ARMY_APPLYFOR apply{.ArmyID = "5"};
  EXPECT_TRUE(Sends(apply));
  EXPECT_FALSE(Sends(apply));
  // Much shorter than for requests with a known answer, since nothing else would end this one.
  ui.Step(1.1);
  EXPECT_TRUE(Sends(apply));
}

// For example chat lines: the server may not have received them.
TEST_F(RepeatedRequests, AreSentOverTheNextConnection) {
  EXPECT_TRUE(Ends("2"));
  EXPECT_TRUE(Sends(PROTO_ROOM_MAIN::TCM_LOGIN{.login_data = "1"}));
  // A login isn't held back as a repeat, and it forgets the requests that were open before it.
  EXPECT_TRUE(Sends(PROTO_ROOM_MAIN::TCM_LOGIN{.login_data = "1"}));
  EXPECT_TRUE(Ends("2"));
  EXPECT_FALSE(Ends("2"));
}

// Supply boxes would be paid twice.
TEST_F(RepeatedRequests, AreNotAnsweredByWhatOthersDo) {
  using namespace PROTO_LOTTERY;
  const TCM_BUY_REQUEST boxes{.lottery_id = 1, .lottery_mode = 3};
  TSM_LOTTERY_ITEM_UPDATE update{.item = TLotteryItem{.lottery_id = 1}};
  EXPECT_TRUE(Sends(boxes));
  // Has no mode, so it can't be the answer to the purchase, although the lottery is the same.
  ui.Receive(update);
  EXPECT_FALSE(Sends(boxes));
  const TCM_PROGRESS_REWARD luck{.lottery_id = 1, .activie = 100};
  EXPECT_TRUE(Sends(luck));
  ui.Receive(update);
  EXPECT_FALSE(Sends(luck));
  // Equals the lottery_mode of the boxes, which makes it their answer. The reward stays open.
  update.mode = {3};
  ui.Receive(update);
  EXPECT_TRUE(Sends(boxes));
  // The 100 in the list equals the activie of the request, which shows that this reward was given.
  update.item = TLotteryItem{.lottery_id = 1, .reward_list = {100}};
  ui.Receive(update);
  EXPECT_TRUE(Sends(luck));
}

TEST_F(RepeatedRequests, PayForNothingThatWasChosenBefore) {
  Ends("2");
  EXPECT_FALSE(AnswerWait::Any()) << "they choose nothing that can be improved";
  Sends(PROTO_MEMBER::TCM_MEMBER_SELECT{.MemberID = "2"});
  EXPECT_TRUE(AnswerWait::Any());
  ui.Receive(PROTO_MEMBER::TSM_MEMBER_SELECT{.MemberID = "2"});
  EXPECT_FALSE(AnswerWait::Any());
  Sends(PROTO_MEMBER::TCM_MEMBER_SELECT{.MemberID = "3"});
  // Any gives up after about 3 s, long before a repeat would be sent again.
  ui.Step(3.1);
  EXPECT_FALSE(AnswerWait::Any()) << "the answer may be lost";
}

}  // namespace
