/*
 * Tests the activity centre, where tasks, exchanges, sales, fuel and gift codes share one screen
 * with a list of activities and a page for the selected one. The calendar message says which
 * activities exist and when, and separate messages bring the lines of their pages; ActivityDatas
 * and ActivityLines keep both, and the tests read them directly where no screen is needed. A click
 * is checked by the request that it sends, and its effect by the server's answer, which the test
 * has to send itself. Time passes in two ways: Step runs the screen, while SetCurServerTime moves
 * the server's clock.
 */
#include "activities/centre/ActivityMainUILogic.h"

#include "core/state/GlobalDatas.h"
#include "engine/ui/controls/input_field.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/garage/VehicleItem.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace activity_centre_test {

using namespace PROTO_ACTIVITY;

constexpr std::uint32_t kNow = 1700000000, kDay = 86400;

// Gives every test six activities with the lines of their pages and a player who can afford some
// of them. Tests that need other lines send the same kind of message again, and Receive can be
// repeated to restore the whole state.
struct ActivityCentre : testing::Test {
  ActivityCentre() { Receive(); }
  void Receive() {
    GlobalDatas::Datas().SetCurServerTime(kNow);
    GlobalDatas::Datas().SetMilitaryrank(9);
    // An activity stays visible for a day after its end_time, so there is a time when it is listed
    // but nothing in it can be claimed.
    const auto activity = [](std::uint32_t id, std::uint32_t type, std::uint32_t page, const std::string& name) {
      return TACTIVITY{.activity_id = id,
                       .start_time = kNow - 10,
                       .end_time = kNow + 3 * kDay,
                       .show_start_time = kNow - 10,
                       .show_end_time = kNow + 4 * kDay,
                       .activity_name = name,
                       .description = name + "Text",
                       .activity_type = type,
                       .page_type = page,
                       .sort = 100 - id};
    };
    // Activities 1 to 3 have page type 1 and 4 to 6 have page type 0, which is the daily page that
    // the screen begins with.
    ui.Receive(
        TSM_ACTIVITY_LIST{.activities = {activity(1, 2, 1, "ID_Act_Drive"), activity(2, 8, 1, "ID_Act_DriveGoods"),
                                         activity(3, 3, 1, "ID_Act_Sale"), activity(4, 1, 0, "ID_Act_Fuel"),
                                         activity(5, 5, 0, "ID_Act_Code"), activity(6, 4, 0, "ID_GuildCollection")}});
    const auto task = [](std::uint32_t id, std::uint32_t status, const std::string& text, std::uint32_t reached) {
      return TACTIVITY_TASK{.activity_id = 1,
                            .task_id = id,
                            .status = status,
                            .button_id = id == 12 ? 0u : 1u,
                            .show_count = 1,
                            .contion_list = {{.id = text, .max_count = 30, .progressval = reached}},
                            .item_list = {{.item_id = 2002, .count = 1500}, {.item_id = 2306, .count = 10}}};
    };
    // Task 13 can be claimed and 14 has been claimed, while the others are still running.
    std::vector<TACTIVITY_TASK> tasks{task(11, 0, "ID_Do_Fight", 12), task(12, 0, "ID_Do_Damage", 3),
                                      task(13, 1, "ID_Do_Destroy", 30), task(14, 2, "ID_Do_Capture", 30),
                                      task(15, 0, "ID_Do_Forge", 0)};
    // Task 15 depends on 12, so it stays out of the list as long as 12 is running.
    tasks.back().need_id = 12;
    // With show_box this task is the page's reward box and doesn't take a row among the tasks.
    tasks.push_back({.activity_id = 1,
                     .task_id = 19,
                     .contion_list = {{.id = "ID_Do_FinishTasks", .max_count = 4, .progressval = 2}},
                     .item_list = {{.item_id = 2001, .count = 12}},
                     .show_box = 1});
    ui.Receive(TSM_ACTIVITY_TASK{.task_list = tasks});
    const auto goods = [](std::uint32_t id, std::uint32_t price, std::uint32_t currency, std::uint32_t item,
                          std::uint32_t had) {
      return TACTIVITY_BUY{.activity_id = 3,
                           .buy_id = id,
                           .price = price,
                           .discount = 80,
                           .buy_count = had,
                           .max_count = 5,
                           .sort = id,
                           .currency_type = currency,
                           .item_list = {{.item_id = item, .count = 5}}};
    };
    // The first item is in no table, so it isn't sold. The second is sold out at 5 of 5, which
    // leaves 32 and 33 to be bought.
    ui.Receive(TSM_ACTIVITY_BUY{.buy_list = {goods(30, 60, 1, 99'999'999, 0), goods(31, 999, 2, 1001, 5),
                                             goods(32, 50, 1, 2021, 0), goods(33, 4'000'000, 2, 1003, 1)}});
    const auto exchange = [](std::uint32_t id, std::uint32_t price, std::uint32_t item, std::uint32_t most) {
      return TACTIVITY_EXCHANGE{.activity_id = 2,
                                .exchange_id = id,
                                .max_count = most,
                                .sort = id,
                                .befor_item_list = {{.item_id = 2306, .count = price}},
                                .after_item_list = {{.item_id = item, .count = 1}}};
    };
    // The player gets 35 of item 2306 below: too few for exchange 21, which costs 60, but enough
    // for 22 and 23.
    ui.Receive(TSM_ACTIVITY_EXCHANGE{
        .exchange_list = {exchange(21, 60, 3101, 1), exchange(22, 10, 1001, 3), exchange(23, 15, 1002, 0)}});
    ui.Receive(TSM_ACTIVITY_ENERGY{.active_status = 1, .next_time = kNow + 9000, .end_time = kNow + 900, .amount = 30});
    ui.Have(2306, 35);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 20000);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 500);
  }
  void Open(std::uint32_t activity) {
    UISubsystem::PushUIPlugin<ActivityMainUILogic>(nullptr, Param(activity));
    ui.Step(0.8);
  }
  PlayerRig ui;
};

TEST_F(ActivityCentre, ClaimsTasksAndTheirBox) {
  EXPECT_EQ(ActivityDatas::Ins().CountWaiting(), 3) << "a task, an exchange, the fuel";
  Open(1);
  EXPECT_EQ(ui.Text("TaskItem/TaskName"), "Destroy vehicles") << "claimable tasks come first";
  // Tasks 11 to 14 take four rows, so a fifth one could only be task 15.
  EXPECT_FALSE(ui.Find("TaskItem#5")) << "a task is hidden until the one that it requires is done";
  EXPECT_EQ(ActivityLines::Ins().TasksOf(1).at(3).text, "Some normal battles have flags");
  ui.Click("TaskItem/GetButton");
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_TASK_GETREWARD>()->taskstdid, 13u);
  // Task 12 needs only to be finished for this, not claimed: status 1 already reveals task 15.
  ui.Receive(TSM_ACTIVITY_TASK_UPDATE{.task = TACTIVITY_TASK{.activity_id = 1, .task_id = 12, .status = 1}});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Find("TaskItem#5"));
  ui.Receive(TSM_ACTIVITY_EXPIRED{.activity_id = {1}});
  ui.Step(0.8);
  EXPECT_EQ(ui.Text("ActivityExchangeLogic/Title"), "Depot exchange") << "the next activity is selected";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(ActivityCentre, BeginsWithTheDailyEvents) {
  Open(0);
  EXPECT_EQ(ui.Text("ActivityItem/ItemTitle"), L("ID_Act_Fuel"));
}

TEST_F(ActivityCentre, HidesWhatAHiddenTaskLeadsTo) {
  const auto task = [](std::uint32_t id, std::uint32_t status, std::uint32_t after) {
    return TACTIVITY_TASK{.activity_id = 1, .task_id = id, .status = status, .need_id = after};
  };
  // The message replaces the activity's earlier tasks; otherwise the fixture's tasks would be
  // counted here too.
  const auto listed = [&](const std::vector<TACTIVITY_TASK>& tasks) {
    ui.Receive(TSM_ACTIVITY_TASK{.task_list = tasks});
    return ActivityLines::Ins().TasksOf(1).size();
  };
  // Task 3 requires 2, and 2 requires 1, which is still running. Task 2 is finished but hidden,
  // and so it can't reveal 3: only task 1 is left.
  EXPECT_EQ(listed({task(3, 1, 2), task(2, 1, 1), task(1, 0, 0)}), 1u);
  EXPECT_EQ(listed({task(3, 1, 2), task(2, 1, 1), task(1, 1, 0)}), 3u);
  EXPECT_EQ(ActivityLines::Ins().TasksOf(1)[0].id, 1u) << "servers list them in any order";
  // The search along need_id has to come to an end even for a circle, and neither task may be
  // shown.
  EXPECT_EQ(listed({task(1, 1, 2), task(2, 1, 1)}), 0u) << "they require each other";
}

TEST_F(ActivityCentre, TellsAllThatATaskAsksFor) {
  ui.Receive(TSM_ACTIVITY_TASK{
      .task_list = {{.activity_id = 1,
                     .task_id = 11,
                     .show_count = 1,
                     .contion_list = {{.id = "ID_Do_Fight", .max_count = 3, .progressval = 3},
                                      {.id = "ID_Do_Destroy", .max_count = 8, .progressval = 5},
                                      {.id = "ID_Do_Damage", .max_count = 900, .progressval = 120}}}}});
  const TaskData task = ActivityLines::Ins().TasksOf(1).at(0);
  // The first condition is met at 3/3, so the second gives the name and the progress. The
  // remaining ones go into the text in their own order, whether they are met or not.
  EXPECT_EQ(task.name + " " + ProgressText(task), "Destroy vehicles 5/8") << "the first that isn't met";
  EXPECT_EQ(task.text, L("ID_Do_Fight") + ": 3/3, " + L("ID_Do_Damage") + ": 120/900");
}

TEST_F(ActivityCentre, SaysWhenAnAnnouncedEventBegins) {
  // It is visible already but starts in an hour, so the page has to count down to start_time and
  // not to the end.
  TACTIVITY event{.activity_id = 7, .start_time = kNow + 3600, .end_time = kNow + 3 * kDay, .page_type = 1};
  event.show_start_time = kNow - 10;
  event.activity_name = "ID_Act_Drive";
  event.activity_type = EACTIVITY_TASK;
  ui.Receive(TSM_ACTIVITY_LIST{.activities = {event}});
  ui.Receive(TSM_ACTIVITY_TASK{
      .task_list = {
          {.activity_id = 7,
           .task_id = 71,
           .show_count = 1,
           .contion_list = {{.id = "ID_Do_Fight", .max_count = 50000, .progressval = 12345, .complete_type = 41}}}}});
  Open(7);
  EXPECT_TRUE(ui.Text("ActivityTime").starts_with("Opens in ")) << ui.Text("ActivityTime");
  // For complete_type 41 both numbers are divided by 100: 12345 becomes 123.45 and 50000 becomes
  // 500.
  EXPECT_EQ(ProgressText(ActivityLines::Ins().TasksOf(7).at(0)), "123.45/500") << "paid money is counted in cents";
  ui.Step(1);
  // No message arrives at the start, so the open page must notice by the clock alone that the
  // event has begun.
  GlobalDatas::Datas().SetCurServerTime(kNow + 3600);
  ui.Step(1.5);
  EXPECT_EQ(ui.Text("ActivityTime").find("Opens"), std::string::npos);
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(ActivityCentre, ListsAnEventThatBeginsWhileItIsOpen) {
  Open(1);
  std::vector<TACTIVITY> all = ActivityDatas::Ins().activityList;
  all.push_back(all[0]);
  all.back().activity_id = 8;
  // Visible only from a minute ahead, so the list has to stay at three activities until the clock
  // gets there.
  all.back().show_start_time = all.back().start_time = kNow + 60;
  ui.Receive(TSM_ACTIVITY_LIST{.activities = all});
  ui.Step(0.3);
  EXPECT_FALSE(ui.Find("ActivityItem#4"));
  GlobalDatas::Datas().SetCurServerTime(kNow + 60);
  ui.Step(1.5);
  EXPECT_TRUE(ui.Find("ActivityItem#4"));
  // The new event belongs to the other page and mustn't raise the count of the daily one, which
  // has the activities 4, 5 and 6.
  EXPECT_EQ(ui.Text("DayRedPoint/Count"), "3");
  // This is the end_time but a day before show_end_time: the activity is still listed, and only
  // its red dot has to go.
  GlobalDatas::Datas().SetCurServerTime(kNow + 3 * kDay);
  ui.Step(1.5);
  EXPECT_FALSE(ui.Shown("ActivityItem/RedPoint")) << "its tasks can't be claimed any more";
}

TEST_F(ActivityCentre, SellsGoodsUntilTheyAreSoldOut) {
  Open(3);
  EXPECT_EQ(ui.Text("TimeRedPoint/Count"), "2") << "as many as there are red dots in the list";
  EXPECT_EQ(ui.Text("Row/Price"), "40") << "20 % off; sold-out goods come last, and unknown ones aren't sold";
  EXPECT_EQ(ui.Text("TimeRedPoint/Count"), "2") << "the opened event isn't new any more";
  ui.Click("Row/BuyButton");
  ui.Step(0.4);
  ui.Click("OKButton");
  ui.Step(0.4);
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_BUY>()->buy_id, 32u);
  // The order is 32, 33 and then 31, which is sold out, so index 2 is the one for 999. At 80
  // percent that is 799.2, which becomes 799.
  EXPECT_EQ(ActivityLines::Ins().TradesOf(3).at(2).takes[0].count, 799) << "computed in 64 bits, and rounded down";
  // No max_count is given, so it is 0. For goods this means that none are left, not that there is
  // no limit.
  ui.Receive(TSM_ACTIVITY_BUY{.buy_list = {{.activity_id = 3, .buy_id = 34, .item_list = {{.item_id = 1001}}}}});
  EXPECT_FALSE(ActivityLines::Ins().TradesOf(3).at(0).IsLeft()) << "a limit of 0 ends the sale";
}

TEST_F(ActivityCentre, DoesntSellWhatThePlayerOwnsForGood) {
  constexpr std::uint32_t kVehicle = 110050;
  ui.Receive(TSM_ACTIVITY_BUY{.buy_list = {{.activity_id = 3,
                                            .buy_id = 41,
                                            .price = 50,
                                            .max_count = 1,
                                            .currency_type = 1,
                                            .item_list = {{.item_id = VehicleItem(kVehicle), .count = 1}}}}});
  Open(3);
  EXPECT_EQ(ui.Text("Row/Price"), "50");
  // The vehicle is put into the garage directly, without a server message, so changed() has to be
  // called by hand to make the page draw its rows again.
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = kVehicle, .IsGet = true});
  ActivityLines::Ins().changed();
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("Row/Caption"), "Owned");

  // The exchange costs one of item 2306 and the player has 35, so owning the vehicle is the only
  // thing that keeps the red dot away.
  ui.Receive(
      TSM_ACTIVITY_EXCHANGE{.exchange_list = {{.activity_id = 2,
                                               .exchange_id = 28,
                                               .befor_item_list = {{.item_id = 2306, .count = 1}},
                                               .after_item_list = {{.item_id = VehicleItem(kVehicle), .count = 1}}}}});
  EXPECT_FALSE(ActivityLines::Ins().Waits(*ActivityDatas::Ins().GetActivity(2))) << "no red dot for it";
}

TEST_F(ActivityCentre, AsksHowManyAreExchanged) {
  Open(2);
  // The first row is exchange 22, not 21, because the player can't afford 21.
  ui.Click("Row/BuyButton");
  ui.Step(0.5);
  ui.Click("ConfirmButton");
  ui.Step(0.4);
  const auto sent = ui.Sent<TCM_ACTIVITY_EXCHANGE>();
  ASSERT_TRUE(sent);
  EXPECT_EQ(sent->exchange_id, 22u);
  // No answer has arrived, so the coupons are still there and would be enough: it is having seen
  // the page that removes the dot.
  EXPECT_FALSE(ActivityLines::Ins().Waits(*ActivityDatas::Ins().GetActivity(2)))
      << "no red dot after the player has seen the page";
}

TEST_F(ActivityCentre, ShowsHowManyOfEachPriceItemThePlayerHas) {
  const auto exchange = [](std::uint32_t id, std::uint32_t price) {
    return TACTIVITY_EXCHANGE{.activity_id = 2,
                              .exchange_id = id,
                              .befor_item_list = {{.item_id = price, .count = 10}},
                              .after_item_list = {{.item_id = 1001, .count = 1}}};
  };
  // Each exchange is paid with a different item, so the page must show two amounts: the fixture's
  // 35 and the 12 that are added here.
  ui.Receive(TSM_ACTIVITY_EXCHANGE{.exchange_list = {exchange(21, 2306), exchange(22, 8102)}});
  ui.Have(8102, 12);
  Open(2);
  EXPECT_EQ(ui.Text("CurrencyItem/Count"), "35");
  EXPECT_EQ(ui.Text("CurrencyItem#2/Count"), "12");
}

TEST_F(ActivityCentre, OnlyTheServerOpensABoxForTasks) {
  // Returns false for a missing box as well as for one that doesn't wait. The two calls differ
  // only in the status, so the second also proves that the box is there.
  const auto waits = [this](std::uint32_t status) {
    ui.Receive(TSM_ACTIVITY_TASK{
        .task_list = {{.activity_id = 1,
                       .task_id = 19,
                       .status = status,
                       .contion_list = {{.max_count = 4, .progressval = 4}, {.max_count = 2, .progressval = 1}},
                       .show_box = 1}}});
    const auto box = ActivityLines::Ins().BoxOf(1);
    return box && RewardBox::Waits({box->box}, box->progress);
  };
  EXPECT_FALSE(waits(kTaskRuns)) << "only one of its conditions is met";
  EXPECT_TRUE(waits(kTaskWaits));
}

TEST_F(ActivityCentre, ABoxForPaidMoneyDoesntShowCents) {
  ui.Receive(TSM_ACTIVITY_TASK{
      .task_list = {{.activity_id = 1,
                     .task_id = 19,
                     .contion_list = {{.max_count = 50000, .progressval = 12345, .complete_type = 41}},
                     .show_box = 1}}});
  const auto box = ActivityLines::Ins().BoxOf(1);
  ASSERT_TRUE(box);
  // A box counts in whole numbers: 12345 / 100 is cut to 123, where a task's row would show
  // 123.45.
  EXPECT_EQ(box->progress, 123);
  EXPECT_EQ(box->box.needs, 500);
}

TEST_F(ActivityCentre, ABoxWaitsForAllThatItCosts) {
  // The player has 35 of the first price item, of which 10 are needed, but none of the second. The
  // box may wait only when both are covered.
  ui.Receive(TSM_ACTIVITY_EXCHANGE{
      .exchange_list = {{.activity_id = 2,
                         .exchange_id = 29,
                         .max_count = 1,
                         .show_box = 1,
                         .befor_item_list = {{.item_id = 2306, .count = 10}, {.item_id = 1003, .count = 2}},
                         .after_item_list = {{.item_id = 3101, .count = 1}}}}});
  const auto waits = [] {
    const auto box = ActivityLines::Ins().BoxOf(2);
    return box && RewardBox::Waits({box->box}, box->progress);
  };
  EXPECT_FALSE(waits()) << "there are coupons, but nothing else";
  ui.Have(1003, 2);
  EXPECT_TRUE(waits());
}

TEST_F(ActivityCentre, GivesFuelAndTakesCodes) {
  Open(4);
  ui.Click("ActivityGetEnergyLogic/GetButton");
  EXPECT_EQ(int(ui.sent.back().Cmd), int(CM_ACTIVITY_ENERGY));
  // Status 2 means that the fuel has been claimed, which starts its flight across the screen.
  ui.Receive(TSM_ACTIVITY_ENERGY{.active_status = 2, .next_time = kNow + 9000, .amount = 30});
  ui.Step(0.2);
  // The flight is still under way here, so the click must have no effect; the longer Step below
  // lets it finish before another page is chosen.
  ui.Click("CloseButton");
  ui.Step(0.2);
  EXPECT_TRUE(UISubsystem::IsTop<ActivityMainUILogic>()) << "can't be closed before the fuel has arrived";
  ui.Step(1);
  ui.Click("ActivityItem#2");
  ui.Step(0.5);
  ui.Type("CodeInput", "STEELFOX");
  ui.Click("ActivityRedeemCodeLogic/GetButton");
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_LIBAOMA>()->libaoma, "STEELFOX");
  const auto input = ui.Find("CodeInput")->Get<engine::InputField>();
  EXPECT_EQ(input->Value(), "STEELFOX") << "it may have to be corrected";
  // The answer to a code is a bare command without data, so it is handed to the event system
  // directly. Only this success empties the field.
  EventSubsystem::InnerProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, SM_ACTIVITY_LIBAOMA));
  EXPECT_EQ(input->Value(), "") << "ready for the next one";
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ToastFrame")) << "no window shows what the code brings: it comes by mail";
}

TEST_F(ActivityCentre, FuelThatCameBehindAnotherPageDoesntFlyLater) {
  Open(4);
  ui.Click("ActivityGetEnergyLogic/GetButton");
  ui.Click("ActivityItem#2");
  ui.Step(0.5);
  // The answer arrives while the code page is open. If the fuel page kept the flight for later, it
  // would be busy as soon as the player came back and would block the close button.
  ui.Receive(TSM_ACTIVITY_ENERGY{.active_status = 2, .next_time = kNow + 9000, .amount = 30});
  ui.Click("ActivityItem#1");
  ui.Step(0.1);
  const auto page = RefCast<ActivityGetEnergyLogic>(UISubsystem::GetUI<ActivityMainUILogic>()->GetSubTopUI());
  ASSERT_TRUE(page);
  EXPECT_FALSE(page->IsBusy());
}

TEST_F(ActivityCentre, LooksGood) {
  for (const std::uint32_t activity : {1, 2, 3, 4, 5, 6})
    ui.Pictures("centre" + std::to_string(activity), [&] {
      // Each picture starts from the fixture's full state again, so what was seen on one page
      // doesn't change the red dots on the next.
      Receive();
      Open(activity);
    });
}

}  // namespace activity_centre_test
