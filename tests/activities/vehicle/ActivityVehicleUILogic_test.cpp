/*
 * Runs the screen of an event about a vehicle, which sells a pack and gives rewards for tasks.
 * Receive sets the clock, the rank and the switch for the event, then delivers it in three
 * messages that are tied together by activity id 2304: the event, its task, and the group with the
 * vehicle and the pack. Tests call it before they push the screen, and again to deliver a changed
 * state. From there the taps, the clock and further messages decide what is sold, claimed or
 * closed.
 */
#include "activities/vehicle/ActivityVehicleUILogic.h"

#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "lobby/main/DepotMainUILogic.h"
#include "rules/garage/VehicleItem.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace vehicle_week_test {

using namespace PROTO_TASKVEHICLE;
using namespace PROTO_ACTIVITY;

// Times are in seconds. A fixed present keeps the tests independent of the real clock.
constexpr std::uint32_t kNow = 1700000000, kDay = 86400;

struct VehicleWeek : testing::Test {
  // The defaults describe an event whose pack hasn't been bought. A second call replaces that
  // state, but also sets the clock back to kNow and pays the gold again.
  void Receive(std::uint32_t bought = 0, const char* picture = "", std::uint32_t vehicle = 110050) {
    GlobalDatas::Datas().SetCurServerTime(kNow);
    GlobalDatas::Datas().SetMilitaryrank(9);
    GlobalConfig::Ins().EnableActivityVehicle = true;
    ui.Receive(TSM_ACTIVITY_LIST{.activities = {{.activity_id = 2304,
                                                 .start_time = kNow - 10,
                                                 .end_time = kNow + 3 * kDay,
                                                 .show_start_time = kNow - 10,
                                                 .show_end_time = kNow + 3 * kDay,
                                                 .activity_name = "ID_ActivityVehicleTile",
                                                 .description = "ID_ActivityVehicleTileText",
                                                 .activity_type = EACTIVITY_TASK,
                                                 .page_type = 1,
                                                 .advert_url = picture}}});
    // The task stands at 30 of 30 with status 1, so its reward waits from the start.
    ui.Receive(TSM_ACTIVITY_TASK{
        .task_list = {{.activity_id = 2304,
                       .task_id = 1311,
                       .status = 1,
                       .show_count = 1,
                       .contion_list = {{.id = "ID_Do_Fight", .max_count = 30, .progressval = 30}},
                       .item_list = {{.item_id = 2002, .count = 4000}, {.item_id = 4069, .count = 1}}}}});
    // The pack ends after one day, while the event lasts three, so there are two days in which the
    // event goes on without a sale. It can be bought once: with bought at 1 it is sold out.
    ui.Receive(TSM_TASKVEHICLE_ACTIVITY{
        .group_list = {
            {.group_id = 1,
             .vehicle_id = vehicle,
             .activity_id = 2304,
             .gift = TTaskVehicleGift{
                 .gift_id = 1, .begin_time = kNow - 10, .end_time = kNow + kDay, .buy_num = bought, .max_num = 1}}}});
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 2000);
  }
  PlayerRig ui;
};

TEST_F(VehicleWeek, SellsThePackAndClaimsItsTasks) {
  Receive();
  // The one that waits is the finished task.
  EXPECT_EQ(ActivityVehicleManager::Ins().CountWaiting(), 1);
  // The lobby lies below the event's screen, so that the last check can see it return to the top.
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Step(0.5);
  UISubsystem::PushUIPlugin<ActivityVehicleUILogic>();
  ui.Step(0.8);
  ui.Click("BuyButton");
  ui.Step(0.4);
  // The purchase has to be confirmed before the request is expected.
  ui.Click("OKButton");
  ui.Step(0.4);
  EXPECT_EQ(ui.Sent<TCM_TASKVEHICLE_GIFT_BUY>()->gift_id, 1u);
  // Plays the server's answer to the purchase: the same event, now with 1 of 1 packs bought.
  Receive(1);
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("BuyButton/Caption"), "Bought");
  ui.Click("TaskItem/GetButton");
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_TASK_GETREWARD>()->taskstdid, 1311u);
  ui.Receive(TSM_ACTIVITY_EXPIRED{.activity_id = {2304}});
  ui.Step(0.8);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>()) << "the screen closes when the event is over";
}

TEST_F(VehicleWeek, ThePackIsSoldUntilItsOwnEnd) {
  Receive();
  UISubsystem::PushUIPlugin<ActivityVehicleUILogic>();
  ui.Step(0.8);
  EXPECT_TRUE(ui.Shown("BuyButton"));
  // This is exactly the pack's end_time, so the sale must already be over in that second and not
  // one later.
  GlobalDatas::Datas().SetCurServerTime(kNow + kDay);
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("BuyButton"));
  EXPECT_TRUE(ui.Shown("TaskItem/GetButton")) << "the event goes on";
}

TEST_F(VehicleWeek, CanBeAboutAVehicleThatNoItemBrings) {
  constexpr std::uint32_t kResearched = 110031;
  // Guards the premise: if the tables gain an item for this vehicle, the test stops here instead
  // of passing without testing anything.
  ASSERT_EQ(VehicleItem(kResearched), 0u);
  Receive(0, "", kResearched);
  UISubsystem::PushUIPlugin<ActivityVehicleUILogic>();
  ui.Step(0.8);
  EXPECT_TRUE(ui.Shown("La_VehicleInfo"));
}

TEST_F(VehicleWeek, EventsAboutTheSameVehicleHaveTheirOwnNames) {
  Receive();  // so that the player may open the screen
  TSM_ACTIVITY_LIST events;
  TSM_TASKVEHICLE_ACTIVITY groups;
  for (const char* name : {"Drills", "Spare parts"}) {
    // The id is taken before the event is added, so the two events get 7 and 8. Each group below
    // uses the id of its event, which links them.
    const auto id = std::uint32_t(7 + events.activities.size());
    events.activities.push_back(
        {.activity_id = id, .start_time = kNow - 10, .end_time = kNow + kDay, .activity_name = name});
    groups.group_list.push_back({.group_id = id, .vehicle_id = 110050, .activity_id = id});
  }
  ui.Receive(std::move(events));
  ui.Receive(std::move(groups));
  UISubsystem::PushUIPlugin<ActivityVehicleUILogic>();
  ui.Step(0.8);
  // Both groups have vehicle 110050, so tabs named after the vehicle would read the same.
  EXPECT_EQ(ui.Text("Tab#1/BtnItemLabel") + ", " + ui.Text("Tab#2/BtnItemLabel"), "Drills, Spare parts");
}

TEST_F(VehicleWeek, LooksGood) {
  ui.Pictures("vehicleweek", [this] {
    Receive();
    UISubsystem::PushUIPlugin<ActivityVehicleUILogic>();
    ui.Step(1);
  });
  ui.Pictures("vehicleweek picture", [this] {
    // The same event with a picture of its own, which arrives as the advert_url.
    Receive(0, "trophy");
    UISubsystem::PushUIPlugin<ActivityVehicleUILogic>();
    ui.Step(1);
  });
}

}  // namespace vehicle_week_test
