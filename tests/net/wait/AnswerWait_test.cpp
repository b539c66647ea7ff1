/*
 * Checks how an AnswerWait lasts from a request to its answer and disables the buttons that it
 * holds meanwhile. The fixture builds a small shop in which a tap on Buy sends through the wait,
 * and it logs each start as "+" and each end as "-". Tests then feed in answers, refusals, a login
 * or time. The wait itself changes at once, but buttons follow in a later step of the game, so the
 * tests step before they look at them.
 */
#include "net/wait/AnswerWait.h"

#include "base/Format.h"
#include "engine/ui/layout.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_SHOP.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_SHOP;

class AnswerWaits : public testing::Test {
protected:
  AnswerWaits() {
    engine::Module<engine::Layouts>().Put("Shop", R"(
Shop         row 500x100
  Buy        button 200x60 "=Buy"
  Sell       button 200x60 "=Sell"
)");
    ui.Make("Shop");
    UIEventListener::Get(ui.Find("Buy"))->onClick += [this](const Ref<engine::Node>&) {
      // Counts the requests that were really sent, apart from the taps that reached the button.
      sent += buying.Send(TCM_SHOP_COMMON_BUY{.shop_id = 1004, .item_id = 7, .count = 1});
      ++taps;
    };
    buying.Holds(ui.Find("Buy"));
    buying.changed = [this] { changes += buying.Waits() ? "+" : "-"; };
  }
  bool LooksEnabled(const Ref<engine::Node>& button) { return button->Get<engine::Button>()->IsEnabled(); }

  PlayerRig ui;
  AnswerWait buying;
  int taps = 0, sent = 0;
  std::string changes;
};

TEST_F(AnswerWaits, EndWithAnyAnswerAndWithTheNextLogin) {
  const std::pair<const char*, std::function<void()>> kEnds[] = {
      {"the answer", [&] { ui.Receive(TSM_BUY_RESULT()); }},
      {"a refusal", [&] { ui.Receive(TSM_SEND_ERROR{.error = 1082}); }},
      {"a login",
       [&] {
         EventSubsystem::InnerProcessMessage(
             MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END));
       }},
  };
  for (const auto& [name, end] : kEnds) {
    SCOPED_TRACE(name);
    // The rounds share one fixture, so each starts its counts anew.
    taps = sent = 0;
    changes.clear();
    // Buy may still be disabled from the round before.
    ui.Step(0.5);
    ui.Click("Buy");
    ui.Step(0.5);
    // Must not reach onClick: the button is disabled by now, so taps stays 1.
    ui.Click("Buy");
    ui.Receive(TSM_LOTTERY_UPDATE());  // another subject
    EXPECT_EQ(taps, 1);
    EXPECT_EQ(sent, 1);
    EXPECT_TRUE(buying.Waits());
    EXPECT_FALSE(LooksEnabled(ui.Find("Buy")));
    EXPECT_TRUE(LooksEnabled(ui.Find("Sell")));
    end();
    EXPECT_FALSE(buying.Waits());
    // One start and one end: neither the second tap nor the answer on another subject has changed
    // the wait.
    EXPECT_EQ(changes, "+-");
    ui.Step(0.5);
    EXPECT_TRUE(LooksEnabled(ui.Find("Buy")));
  }
}

TEST_F(AnswerWaits, EndWithARefusalInTheRequestsArea) {
  using namespace PROTO_ACTIVITY;
  AnswerWait claiming;
  claiming.Send(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = 1});
  EXPECT_TRUE(claiming.Waits());
  // The success and the request have different command types here, so the refusal has to be found
  // by the type of the request.
  ASSERT_NE(TSM_ACTIVITY_TASK_UPDATE::kRecord.cmdType, TCM_ACTIVITY_TASK_GETREWARD::kRecord.cmdType);
  const proto::Command& refusal = proto::RefusalOf(TCM_ACTIVITY_TASK_GETREWARD::kRecord.cmdType);
  EventSubsystem::InnerProcessMessage(MessageObject::New(refusal.type, refusal.command));
  EXPECT_FALSE(claiming.Waits());
}

TEST_F(AnswerWaits, KeepTheScreensStateOfTheButtons) {
  const Ref<engine::Node> buy = ui.Find("Buy");
  ui.Click("Buy");
  UISetters::UpdateEnabled(buy->Get<engine::Button>(), true);  // the screen is refilled in the meantime
  ui.Step(0.5);
  // The wait outweighs what the screen has set.
  EXPECT_FALSE(LooksEnabled(buy));
  const Ref<engine::Node> copy = UIBinding::NewUIObjectInstance(buy);  // and creates another cell
  ui.Step(0.5);
  // The copy was made while its model was disabled by the wait, but nothing holds the copy, so it
  // must not stay that way.
  EXPECT_TRUE(LooksEnabled(copy));
  UISetters::UpdateEnabled(buy->Get<engine::Button>(), false);  // the offer is sold out
  ui.Receive(TSM_BUY_RESULT());
  ui.Step(0.5);
  // What the screen set last during the wait applies after it. Simply enabling the button at the
  // end would offer something that is sold out.
  EXPECT_FALSE(LooksEnabled(buy));
}

TEST_F(AnswerWaits, EndAfterTenSeconds) {
  ui.Click("Buy");
  ui.Step(9);
  EXPECT_TRUE(buying.Waits());
  // 9 + 2 = 11 s, which is past the limit.
  ui.Step(2);
  EXPECT_FALSE(buying.Waits());
  EXPECT_EQ(changes, "+-");
  EXPECT_TRUE(LooksEnabled(ui.Find("Buy")));
}

TEST_F(AnswerWaits, DontEndWithTheAnswerToAnEarlierRequest) {
  {
    AnswerWait closed;
    // Goes out of scope unanswered. Its answer is still due and comes before that to the tap
    // below, so the first result must not end the wait of the button.
    closed.Send(TCM_SHOP_COMMON_BUY{.shop_id = 1004, .item_id = 8, .count = 1});
  }
  ui.Click("Buy");
  ui.Receive(TSM_BUY_RESULT());
  EXPECT_TRUE(buying.Waits());
  ui.Receive(TSM_BUY_RESULT());
  EXPECT_FALSE(buying.Waits());
}

TEST_F(AnswerWaits, LastForAllRequestsOfAFunction) {
  AnswerWait all, none;
  // Covers whatever is sent while the function runs, also through another wait or directly through
  // NetSubsystem. Two requests need two answers.
  all.Around([&] {
    ui.Click("Buy");  // whose own wait ends with the first answer
    // Item 8, while the button buys 7, so it isn't a repeat of the open request.
    NetSubsystem::Send(TCM_SHOP_COMMON_BUY{.shop_id = 1004, .item_id = 8, .count = 1});
  });
  // A function that sends nothing starts no wait, as no answer would end it.
  none.Around([] {});
  EXPECT_FALSE(none.Waits());
  ui.Receive(TSM_BUY_RESULT());
  EXPECT_FALSE(buying.Waits());
  EXPECT_TRUE(all.Waits());
  ui.Receive(TSM_BUY_RESULT());
  EXPECT_FALSE(all.Waits());
}

TEST_F(AnswerWaits, EndWithTheirScreen) {
  {
    AnswerWait selling;
    selling.Holds(ui.Find("Sell"));
    selling.Send(TCM_SHOP_COMMON_BUY{.shop_id = 1004, .item_id = 8, .count = 1});
    ui.Step(0.5);
    EXPECT_FALSE(LooksEnabled(ui.Find("Sell")));
  }
  // The destroyed wait has let go of the button, though its request is still open.
  ui.Step(0.5);
  EXPECT_TRUE(LooksEnabled(ui.Find("Sell")));
  // The late answer finds its wait gone.
  ui.Receive(TSM_BUY_RESULT());
}

}  // namespace
