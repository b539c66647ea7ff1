/*
 * Plays a vehicle's promotion, reset and scrapping on its page without a server: messages go in
 * through the rig's Receive, clicks on named widgets follow, and texts, visible widgets and sent
 * requests are checked. The rig answers nothing by itself, so a test that clicks a button also
 * delivers the message that the server would send. The fixture starts with a Warden of rank 3 and
 * a Bulwark of rank 1, and a test may replace that list. Show opens the page anew, and Step lets
 * time pass so that the page can follow.
 */
#include "garage/research/ResearchTree.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "rules/garage/Promotions.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

class RechargeUILogic;
class VehicleUpgradeUILogic;

namespace promotion_test {

using namespace PROTO_VEHICLE;
using namespace PROTO_TASKVECHILEPROMOTE;

struct PromotionPage : testing::Test {
  PlayerRig ui;
  void SetUp() override { ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kWarden, 3), Record(kBulwark, 1)}}); }
  static stVehicle Record(std::uint32_t id, std::uint32_t rank) {
    return {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = rank};
  }
  void Task(std::uint32_t id, std::uint32_t status, std::uint32_t condition = 0, std::uint32_t reached = 0) {
    TSM_TASKVECHILEPROMOTE_UPDATE update;
    update.task.Make() = {.taskstdid = id, .status = status};
    if (condition) update.task.Make().progress.push_back({.conditionid = condition, .progressval = reached});
    ui.Receive(update);
  }
  // A mixed state: 101 has status 1, finished with its reward waiting, 103 has status 2, already
  // claimed, and the others are at 0, still in progress. The tests rely on exactly one reward
  // waiting, so that claiming 101 leaves none.
  void Tasks() {
    Task(101, 1, 301, 45);
    Task(102, 0, 302, 131500);
    Task(103, 2, 303, 50);
    Task(104, 0);
    Task(105, 0, 305, 3);
  }
  // Clears the UI first, so a test can call it again and get a fresh page instead of a second one
  // on top of the old.
  void Show(std::uint32_t vehicle = kWarden) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(vehicle));
    ui.Step(1);
  }
};

TEST_F(PromotionPage, ItsTasksLeadToABetterOne) {
  EXPECT_FALSE(ResearchTree::HasNews(EVehicleType::Vehicle_Razi));
  Tasks();
  EXPECT_TRUE(ResearchTree::HasNews(EVehicleType::Vehicle_Razi)) << "a reward waits, which unlocks further tasks";
  Show();
  ui.Click("PromotionButton");
  ui.Step(0.5);
  // Five tasks were sent but four are listed: one waits until the first is claimed, and the tip
  // names both.
  EXPECT_TRUE(ui.Shown("TaskItem#4")) << "battles, damage, kills, and the tasks that these unlock";
  EXPECT_FALSE(ui.Shown("TaskItem#5")) << "unlocked by a later task";
  EXPECT_TRUE(ui.Text("PromotionObj/TipLabel").ends_with("\nAfter “1. In service”: 4. Victories"));
  EXPECT_FALSE(ui.Shown("StartPromoteButton"));
  EXPECT_EQ(ui.Text("TaskItem#4/GetButtonLabel"), "Claimed");
  ui.Click("TaskItem#1/GetButton");
  const auto taken = ui.Sent<TCM_TASKVECHILEPROMOTE_GETREWARD>();
  ASSERT_TRUE(taken);
  EXPECT_EQ(taken->taskstdid, 101u) << "claimable tasks come first";
  // 103 is claimed already, so with these four all five stand at status 2 and the start button
  // appears.
  for (const std::uint32_t task : {101, 102, 104, 105}) Task(task, 2);
  ui.Step(0.5);
  ui.Click("StartPromoteButton");
  // Reading the last message, not just any, checks the order too: the claim for 106 leaves after
  // the promotion request.
  const auto last = ui.sent.back().Rec<TCM_TASKVECHILEPROMOTE_GETREWARD>();
  const auto promotes = ui.Sent<TCM_TASKVECHILEPROMOTE>();
  ASSERT_TRUE(promotes && last);
  EXPECT_EQ(promotes->VechilePromoteId, 1u);
  EXPECT_EQ(last->taskstdid, 106u) << "the promotion's own reward";
  // The vehicle comes before the promotion's answer. That it is new here is what makes the page
  // celebrate; the next test leaves this message out.
  TSM_VEHICLE_ADD added;
  added.Vehicle.Make() = Record(kCastellan, 1);
  ui.Receive(added);
  ui.Receive(TSM_TASKVECHILEPROMOTE{.VehicleID = kCastellan});
  ui.Step(1);
  EXPECT_EQ(ui.Text("RankSucess"), "Castellan is yours");
  EXPECT_EQ(ui.Text("RankBesides"), "You also get: Fine optics");
  ui.Step(6);
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Castellan");
  EXPECT_EQ(ui.Problems(), "");
  Tasks();
  ui.Pictures("promotion", [&] {
    Show();
    ui.Click("PromotionButton");
  });
}

// The Castellan is in the list before the promotion, so the same answer from the server must
// neither announce it nor move the page off the Warden.
TEST_F(PromotionPage, AVehicleThatThePlayerHadIsntCelebrated) {
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kWarden, 3), Record(kCastellan, 1)}});
  for (const std::uint32_t task : {101, 102, 103, 104, 105}) Task(task, 2);
  Show();
  ui.Click("PromotionButton");
  ui.Step(0.5);
  ui.Click("StartPromoteButton");
  ASSERT_TRUE(ui.Sent<TCM_TASKVECHILEPROMOTE>());
  ui.Receive(TSM_TASKVECHILEPROMOTE{.VehicleID = kCastellan});
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("RankSucess"));
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Warden");
}

// A task shows one pair of numbers for all its conditions: 1 of 301 and 2 of 303 give 3 reached,
// and the needed amount is the sum of both goals. The goals are read from the table, so other
// numbers there don't break the test.
TEST_F(PromotionPage, TasksWithSeveralConditionsShowTheirSum) {
  TSM_TASKVECHILEPROMOTE_UPDATE update;
  update.task.Make() = {.taskstdid = 101,
                        .progress = {{.conditionid = 301, .progressval = 1}, {.conditionid = 303, .progressval = 2}}};
  ui.Receive(update);
  const auto goal = [](std::int64_t condition) { return GetMetaData<StdTaskComplete>(condition)->ConditionP1; };
  const auto tasks = VehicleRDPromotionDataManager::Ins().TasksOf(*Promotions::StepOf(kWarden));
  ASSERT_FALSE(tasks.empty());
  EXPECT_EQ(tasks[0].reached, 3);
  EXPECT_EQ(tasks[0].needed, goal(301) + goal(303));
}

TEST_F(PromotionPage, ItsButtonFollowsTheTasks) {
  Tasks();
  Show();
  EXPECT_TRUE(ui.Shown("PromotionButton/RedState")) << "a reward waits";
  Task(101, 2);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("PromotionButton/RedState"));
  Task(106, 2);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("PromotionButton")) << "the vehicle has been promoted";
}

TEST_F(PromotionPage, TheBetterVehicleCanBeLookedAt) {
  Show();
  ui.Click("PromotionButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TaskItem#1/Process"), "0/45") << "before the server has counted anything";
  ui.Click("VehicleStrip/Vehicle110057");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Castellan");
  EXPECT_TRUE(ui.Shown("TaskItem")) << "the tasks of the player's own vehicle stay visible";
  ui.Click("PromotionObj/CloseButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Warden");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(PromotionPage, ABetterVehicleMayHaveBeenRemovedFromTheTables) {
  // The second step of the group names vehicle 999999, which has no row, so there is a next step
  // but no vehicle to draw for it. The strip must still show 110027, and both panels must open
  // without a problem.
  const TestTables tables(
      {{&StdVechilePromote::kClass, "id grouping order vchicleid taskset\n1 1 1 110027 1\n2 1 2 999999 0\n"}},
      TestTables::Others::OfTheGame);
  Show();
  ui.Click("PromotionButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("VehicleStrip/Vehicle110027"));
  ui.Click("PromotionObj/CloseButton");
  ui.Click("RecycleButton");
  ui.Step(0.5);
  ui.Click("DestoryBtn");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(PromotionPage, ComesBackAfterAnotherScreen) {
  Show();
  ui.Click("PromotionButton");
  ui.Step(0.5);
  for (int trip = 1; trip <= 2; ++trip) {
    UISubsystem::PushUIPlugin<RechargeUILogic>();
    ui.Step(1);
    UISubsystem::PopUIPlugin();
    ui.Step(1);
    EXPECT_TRUE(ui.Shown("PromotionObj/TaskItem")) << trip;
  }
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(PromotionPage, WhoResetsTheirVehicleFightsInTheNextBest) {
  // The Bulwark gets rank 2 here: the reset drops the Warden to 1, and with the fixture's rank of
  // 1 there would be a tie.
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kWarden, 3), Record(kBulwark, 2)}});
  SelectedVehicle::Ins().Select(VehicleDatas::Ins().Of(kWarden));
  Show();
  ui.Click("RecycleButton");
  ui.Step(6);
  TSM_VEHICLE_UPDATE reset{.Reason = UPDATE_RESET};
  reset.Vehicle.Make() = Record(kWarden, 1);
  ui.Receive(reset);
  EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kBulwark));
}

TEST_F(PromotionPage, TheLastVehicleIsntBroken) {
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kWarden, 3)}});
  Show();
  ui.Click("RecycleButton");
  ui.Step(0.5);
  ui.Click("BreakButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_RESET>()) << "the button is locked for some seconds";
  ui.Step(6);
  ui.Click("BreakButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_RESET>());
  ui.Receive(TSM_VEHICLE_ERROR{.error = 1082});
  ui.Click("DestoryBtn");
  ui.Click("BreakButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_BREAK>());
  TSM_VEHICLE_ADD added;
  added.Vehicle.Make() = Record(kBulwark, 1);
  ui.Receive(added);
  // No Step lies between this click and the refused one, so it is the second vehicle that makes
  // the difference, not a lock that ran out.
  ui.Click("BreakButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_BREAK>());
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kWarden});
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("VehicleAdvanceFrame")) << "closes with the vehicle that it showed";
  EXPECT_EQ(ui.Problems(), "");
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kWarden, 3), Record(kBulwark, 1)}});
  ui.Pictures("recycling", [&] {
    Show();
    ui.Click("RecycleButton");
  });
}

TEST_F(PromotionPage, ScrappingItsVehicleLosesUnclaimedRewards) {
  const auto warns = [&] { return ui.Text("ModeinfoLabel").ends_with("\n" + L("ID_Promote_UnclaimedTip")); };
  Tasks();
  Show();
  ui.Click("RecycleButton");
  ui.Step(0.5);
  EXPECT_FALSE(warns()) << "a reset vehicle keeps its tasks";
  ui.Click("DestoryBtn");
  EXPECT_TRUE(warns());
  Task(101, 2);
  ui.Click("RecycleBtn");
  ui.Click("DestoryBtn");
  EXPECT_FALSE(warns());
}

TEST_F(PromotionPage, AScrappedVehicleIsGoneAfterAReconnectToo) {
  Show();
  ui.Click("RecycleButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("BreakButton"));
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kBulwark, 1)}});  // the answer was lost with the connection
  ui.Step(1);
  // A full list replaces what the player had. The page must notice the missing Warden by itself,
  // as no deletion message comes.
  EXPECT_FALSE(ui.Shown("VehicleAdvanceFrame"));
}

TEST_F(PromotionPage, NobodyIsAskedAboutAVehicleThatHasGone) {
  Show();
  ui.Click("RecycleButton");
  ui.Step(0.5);
  // The page lies under another screen when its vehicle is deleted, so the question about the
  // Warden must not reappear when that screen is popped.
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kWarden});  // a late answer
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("BreakButton"));
}

}  // namespace promotion_test
