// The study of a remoulded vehicle.
#include "garage/study/VehicleStudyUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "localserver/garage/Garage.h"
#include "state/garage/vehicles/VehicleWaits.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "widgets/jumps/UICommon.h"

// Only named as the template argument of PushUIPlugin, for which a declaration at global scope is
// enough.
class StorageUILogic;

namespace study_screen_test {

using namespace PROTO_TASK_VEHICLE_STUDY;
constexpr std::uint32_t kNotes = 6301;

TEST(StudyScreen, RaisesExplainsAndShowsTasks) {
  PlayerRig ui;
  ui.Have(kNotes, 20);
  PROTO_VEHICLE_STUDY::TSM_STUDY_UPDATE update;
  // Node ids are the vehicle's id times 100 plus the node's number. The levels add up to 5 + 3 + 2
  // + 1 = 11 while cur_process says 12, so that the text "12/35 points" below can't come from a
  // sum made by the client.
  update.info.Make() = {
      .vehicle_std_id = kPeregrine,
      .cur_process = 12,
      .node_list = {
          {kPeregrine * 100 + 1, 5}, {kPeregrine * 100 + 2, 3}, {kPeregrine * 100 + 3, 2}, {kPeregrine * 100 + 4, 1}}};
  ui.Receive(update);
  // Starts from an empty stack, so that neither a panel nor a tab left open by an earlier visit
  // has an influence. The step gives the screen time to open before something is clicked.
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleStudyUILogic>(nullptr, VehicleDatas::Ins().Of(kPeregrine));
    ui.Step(0.6);
  };
  // The list of vehicles hasn't been received yet, so the player doesn't own this one: its nodes
  // can be looked at, but there is a reason instead of an upgrade, and no tab for tasks.
  open();
  ui.Click("Node2");
  EXPECT_EQ(ui.Text("WhyLabel"), "Get the vehicle first");
  EXPECT_FALSE(ui.Shown("TaskTab"));
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_LIST{
      .Vehicle = {{.VehicleStdID = kPeregrine, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
  TSM_TASK_INFO tasks{.vehicle_std_id = kPeregrine};
  // The third value is the status, the fourth the progress. EAlreadyGet is an accepted task,
  // EComplete one whose reward can be claimed, so of these three only 3654 raises the red dot.
  tasks.task_list = {{3653, 1, EAlreadyGet, 2}, {3654, 2, EComplete, 12000}, {3657, 3, ENotGet, 0}};
  for (TTask& one : tasks.task_list) one.task_reward.push_back({kNotes, 12});
  tasks.task_list[1].task_params = {kPeregrine, 12000};
  // The counts become "4/10" below. A refresh_left_second above 0 means that the tasks are still
  // those of today; the test later sets it to 0 to let the day end.
  TSM_TASK_OTHER_INFO info{.complete_count = 4,
                           .total_count = 10,
                           .refresh_left_second = 20000,
                           .refresh_cost_type = 2,
                           .refresh_cost_num = 2000};
  // Each scene begins with open(), so the pictures don't depend on their order. They leave the
  // screen in the state of the last scene, which is why it is opened once more before the checks.
  ui.Pictures("study", [&] {
    open();
    ui.Click("Node2");
  });
  ui.Pictures("study-reset", [&] {
    open();
    ui.Click("ResetButton");
  });
  ui.Pictures("study-tasks", [&] {
    open();
    ui.Click("TaskTab");
    ui.Receive(tasks);
    ui.Receive(info);
  });
  open();
  EXPECT_EQ(ui.Text("StudyPoints"), "12/35 points") << "as the server says, though the levels are 11";
  const auto width = [&ui](const char* name) { return ui.Find(name)->Get<engine::Widget>()->size.x; };
  // The second ability starts at 20 points and the third takes 15 more, which makes the 35 of the
  // whole bar. Its section should thus cover 15 / 35, or about 0.43, of the width.
  EXPECT_NEAR(width("Section#3") / width("StudyBar"), 15 / 35.0, 0.01) << "the third ability takes 15 points more";
  ui.Click("Node2");
  ui.Click("ItemGridCost/UpgradeButton");
  const auto request = ui.Sent<PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->std_id, kPeregrine * 100 + 2);
  ui.Receive(PROTO_VEHICLE_STUDY::TSM_SEND_ERROR{.error = 1082});  // the button works again
  ui.Click("Node6");
  ui.Click("ItemGridCost/UpgradeButton");
  // The error received above has freed the button, so a missing request can only come from the
  // node's own condition. The check also relies on Sent not returning the earlier request again.
  EXPECT_FALSE(ui.Sent<PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP>()) << "the previous node's level is too low";
  ui.Click("SkillItem#2");
  EXPECT_EQ(ui.Text("TipLabel"), "from 20 points");
  ui.Click("ResetButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("DestroyVehicle/ItemProfile")) << "what comes back";
  ui.Click("BreakButton");
  EXPECT_FALSE(ui.Sent<PROTO_VEHICLE_STUDY::TCM_STUDY_RESET>()) << "the player has time to read";
  // The same click was ignored a moment ago. Once these seconds have passed it sends the reset,
  // and the dialog closes without waiting for an answer.
  ui.Step(3);
  ui.Click("BreakButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Sent<PROTO_VEHICLE_STUDY::TCM_STUDY_RESET>());
  EXPECT_FALSE(ui.Shown("DestroyVehicle"));
  ui.Click("TaskTab");
  // Opening the tab asks the server for the tasks. The test plays the server and answers with the
  // list first and the counts after it.
  EXPECT_TRUE(ui.Sent<TCM_QUERY_TASK>());
  ui.Receive(tasks);
  ui.Receive(info);
  EXPECT_EQ(ui.Text("TipsLabel"), "Done today: 4/10");
  EXPECT_EQ(ui.Text("TaskItem#2/TaskDes"), "Deal 12000 damage with it") << "as the server says";
  EXPECT_EQ(ui.Text("TaskItem#2/ProgressLabel"), "12000/12000");
  EXPECT_TRUE(ui.Shown("TaskRed")) << "a reward can be claimed";
  EXPECT_TRUE(VehicleWaits(*VehicleDatas::Ins().Of(kPeregrine))) << "the red dots of the hall lead here";
  ui.Click("TaskItem#2/OKButton");
  EXPECT_EQ(ui.Sent<TCM_GET_REWARD>()->task_id, 3654u);
  ui.Step(0.7);
  ui.Click("RefreshButton");
  EXPECT_TRUE(ui.Sent<TCM_REFRESH_TASK>());
  // The pause rules out that the second click is ignored just for following the first too soon.
  // What holds it back is the missing answer.
  ui.Step(2);
  ui.Click("RefreshButton");
  EXPECT_FALSE(ui.Sent<TCM_REFRESH_TASK>()) << "the last request isn't answered yet";
  // The list is sent again unchanged, with 3654 still in EComplete. Only the 0 seconds tell the
  // client that its reward is no longer there to be claimed.
  info.refresh_left_second = 0;
  ui.Receive(tasks);
  ui.Receive(info);
  EXPECT_FALSE(ui.Shown("TaskRed")) << "yesterday's rewards have been mailed";
  EXPECT_FALSE(VehicleWaits(*VehicleDatas::Ins().Of(kPeregrine)));
  ui.Step(0.7);
  ui.Click("RefreshButton");
  EXPECT_TRUE(ui.Sent<TCM_REFRESH_TASK>());
  // Task 3653 was accepted from the start, and yet the exchange worked as long as 3657 was in
  // ENotGet. Now no task is left in that state, so the button has nothing to exchange.
  tasks.task_list[2].task_status = EAlreadyGet;
  ui.Receive(tasks);
  EXPECT_FALSE(ui.Find("RefreshButton")->Get<engine::Button>()->IsEnabled()) << "accepted tasks can't be exchanged";
  // With all three rewards collected the button works again, because only 4 of the day's 10 tasks
  // are counted as done.
  for (TTask& one : tasks.task_list) one.task_status = EGetReward;
  ui.Receive(tasks);
  EXPECT_TRUE(ui.Find("RefreshButton")->Get<engine::Button>()->IsEnabled()) << "this server has ten a day, not three";
  // Another screen is laid over this one and taken away again. The tab with the tasks must survive
  // that, instead of the nodes being shown as on a first visit.
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("TaskItem")) << "players return to the tasks";
  EXPECT_EQ(ui.Problems(), "");
}

TEST(StudyScreen, ResetsAlsoWhatBringsNothingBack) {
  PlayerRig ui;
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_LIST{
      .Vehicle = {{.VehicleStdID = kPeregrine, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
  UISubsystem::PushUIPlugin<VehicleStudyUILogic>(nullptr, VehicleDatas::Ins().Of(kPeregrine));
  ui.Step(0.6);
  ui.Click("ResetButton");
  EXPECT_FALSE(ui.Shown("DestroyVehicle")) << "nothing is studied";
  PROTO_VEHICLE_STUDY::TSM_STUDY_UPDATE update;
  constexpr std::uint32_t kNewNode = kPeregrine * 100 + 9;  // without a row of StdBreak
  // One studied point is enough for the dialog to open, even if it has no items to list as
  // returned.
  update.info.Make() = {.vehicle_std_id = kPeregrine, .cur_process = 1, .node_list = {{kNewNode, 1}}};
  ui.Receive(update);
  ui.Step(0.7);
  ui.Click("ResetButton");
  EXPECT_TRUE(ui.Shown("DestroyVehicle"));
}

TEST(StudyScreen, AnUpdateChangesTheTaskWithItsId) {
  PlayerRig ui;
  ui.Receive(TSM_TASK_INFO{.vehicle_std_id = kPeregrine, .task_list = {{3653, 0, ENotGet, 0}, {3654, 0, ENotGet, 0}}});
  TSM_TASK_UPDATE update{.vehicle_std_id = kPeregrine};
  update.task_list.Make() = {3654, 0, EAlreadyGet, 0};
  ui.Receive(update);
  const auto& tasks = VehicleStudyModuleManager::Ins().VsTasks[kPeregrine];
  // The count would be 0 if the update were lost, and 2 if it changed every task of the vehicle
  // instead of 3654 alone.
  EXPECT_EQ(std::ranges::count(tasks, EAlreadyGet, &TTask::task_status), 1);
}

TEST(StudyScreen, ForgetsYesterdaysTasksOfAllVehicles) {
  PlayerRig ui;
  const auto receive = [&ui](std::uint32_t vehicle, std::uint32_t leftOfTheDay) {
    ui.Receive(TSM_TASK_INFO{.vehicle_std_id = vehicle, .task_list = {{3654, 1, EComplete, 12000}}});
    ui.Receive(TSM_TASK_OTHER_INFO{.refresh_left_second = leftOfTheDay});
  };
  receive(kPeregrine, 0);
  // Both vehicles hold the same completed task. The new day's 20000 seconds arrive last and must
  // not bring back the reward of the first vehicle, whose day had ended with 0 seconds left.
  receive(kPeregrine + 1, 20000);
  EXPECT_TRUE(VehicleStudyModuleManager::Ins().HasTaskReward(kPeregrine + 1));
  EXPECT_FALSE(VehicleStudyModuleManager::Ins().HasTaskReward(kPeregrine)) << "its reward has been mailed";
}

TEST(StudyScreen, MarksWhatTheNotesOfATaskAreEnoughFor) {
  PlayerRig ui;
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_LIST{
      .Vehicle = {{.VehicleStdID = kPeregrine, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
  UISubsystem::PushUIPlugin<VehicleStudyUILogic>(nullptr, VehicleDatas::Ins().Of(kPeregrine));
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("Node1/UpgradeIcon"));
  ui.Have(kNotes, 20);
  // The screen isn't opened anew between the two checks, so it has to follow changes of the
  // player's items by itself.
  EXPECT_TRUE(ui.Shown("Node1/UpgradeIcon"));
}

TEST(StudyScreen, IsReachedFromTheNotesThatItCosts) {
  PlayerRig ui;
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_LIST{
      .Vehicle = {{.VehicleStdID = kWarden, .IsGet = true, .IsBattleList = true, .Rank = 1},
                  {.VehicleStdID = kPeregrine, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
  // Follows the jump stored in the item's own data, so the test also notices when the notes lead
  // elsewhere.
  UICommon::ShowQuickUI({ItemData::CreatItemData(kNotes, 1)->mItemData->jump});
  ui.Step(0.6);
  ASSERT_TRUE(ui.Shown("Node1")) << "the selected vehicle can't be studied, but another one";
  // The player has no notes here, so instead of a request the button brings up the places where
  // they can be found. The first of them leads back to this screen, with its tasks open.
  ui.Click("ItemGridCost/UpgradeButton");
  ui.Step(0.6);
  ui.Click("sourceItem_0");
  ui.Step(0.6);
  EXPECT_TRUE(UISubsystem::IsTop<VehicleStudyUILogic>());
  EXPECT_TRUE(ui.Shown("StudyTask")) << "the tasks bring notes";
  EXPECT_EQ(ui.Problems(), "");
}

TEST(StudyScreen, IsReachedInTheGarage) {
  LobbyRig rig;
  // Has to be set before the login, which creates the role. The level, the vehicle and the 30
  // notes are what the way through the garage to a first upgrade needs.
  rig.World().lobby.OnNewRole([](localserver::Player& player) {
    player.SetLevel(9);
    localserver::Garage::Add(player, kPeregrine);
    player.Give({kNotes, 30}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  rig.Login("Ann");
  rig.Step(3);
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kPeregrine));
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StudyButton"); }));
  rig.Step(0.5);
  rig.Click("StudyButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Node1"); }));
  rig.Step(0.5);
  rig.Click("ItemGridCost/UpgradeButton");
  // The local server answers here, not the test. Waiting for the client's own data to reach 1
  // covers the request, the server's decision and the update that comes back.
  ASSERT_TRUE(
      rig.Until([&] { return VehicleStudyModuleManager::Ins().GetVehicleStudyData(kPeregrine).cur_process == 1; }));
  rig.Step(0.5);
  rig.Picture("study-played");
}

}  // namespace study_screen_test
