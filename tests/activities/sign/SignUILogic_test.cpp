/*
 * Checks the sign-in calendar: how a running count of days becomes a month and a day, and what
 * each day's cell offers. The server's message holds the whole state, so a test changes the
 * calendar by sending another one.
 */
#include "activities/sign/SignUILogic.h"

#include "state/activities/sign/SignDatas.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

using namespace PROTO_SIGNIN;

namespace {

// The twelfth day: seven days are signed, and one reward is claimed.
const TSM_SIGNIN kTwelfth{.total_days = 12, .sign_list = {1, 2, 3, 4, 6, 7, 8}, .idx_list = {103}};

TEST(SignIn, CountsItsOwnMonths) {
  UiRig ui;
  SignDatas& sign = SignDatas::Ins();
  std::string days;
  // Months have 30 days and both numbers start at 1, so 30 is still 1.30 and 31 becomes 2.1.
  for (const std::uint32_t total : {1, 30, 31, 60, 61}) {
    sign.signData.total_days = total;
    days += Format("{0}.{1} ", sign.GetNowMonth(), sign.GetNowMonthDay());
  }
  EXPECT_EQ(days, "1.1 1.30 2.1 2.30 3.1 ");
}

TEST(SignIn, TheCalendarClosesInAMonthThatTheTablesDontHave) {
  PlayerRig ui;
  // The last day of month 90, by the same count.
  ui.Receive(TSM_SIGNIN{.total_days = 90 * 30});
  UISubsystem::PushUIPlugin<SignUILogic>();
  ui.Step(0.5);
  EXPECT_FALSE(UISubsystem::IsVisible<SignUILogic>());
}

TEST(SignIn, ClaimsTodayAndMissedDays) {
  PlayerRig ui;
  ui.Receive(kTwelfth);
  UISubsystem::PushUIPlugin<SignUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("SignItem#11/DoesLabel"), L("ID_Supplement"));
  EXPECT_EQ(ui.Text("SignItem#12/DoesLabel"), L("ID_Receive"));
  EXPECT_FALSE(ui.Shown("SignItem#13/Does"));
  EXPECT_TRUE(ui.Shown("SignItem#6/SignOver"));
  // Drops what opening the screen sent. Of the two clicks below only today's may send anything.
  ui.sent.clear();
  ui.Click("SignItem#13");  // tomorrow's reward
  ui.Click("SignItem#12");
  ASSERT_EQ(ui.sent.size(), 1u);
  EXPECT_EQ(int(ui.sent[0].Cmd), int(CM_SIGNIN));
  // A missed day costs something, so nothing is sent until the dialog is confirmed.
  ui.Click("SignItem#11");
  ui.Step(0.4);
  ui.Click("OKButton");
  ui.Step(0.4);
  EXPECT_EQ(ui.Sent<TCM_FILL_CHECK>()->day, 11u);
  ui.Click("SignItem#10");
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("DialogFrame")) << "its price isn't known before the answer";
  ui.Click("FiveAward#2/GetAwardBut");  // the reward for seven days; the one for three is claimed
  EXPECT_EQ(ui.Sent<TCM_GET_REWARD>()->reward_id, 107u);

  // total_days stays 12: the same day, now signed.
  TSM_SIGNIN taken = kTwelfth;
  taken.sign_list.push_back(12);
  ui.Receive(taken);
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("SignItem#12/SignOver"));
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
