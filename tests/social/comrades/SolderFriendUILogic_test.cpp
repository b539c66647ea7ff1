/*
 * Checks the comrades' screen from both sides: a newcomer who enters a code and claims rewards,
 * and a veteran who answers requests. ComradeScreen plays the server's part itself: Be delivers
 * the state that follows a login, Open shows the screen, and the tests compare what a click has
 * sent with what they expect. A request gets no answer there unless the test hands one in with
 * Receive. The last test runs a local server with two players instead, so its answers arrive by
 * themselves and are awaited with Until.
 */
#include "social/comrades/SolderFriendUILogic.h"

#include "engine/ui/controls/input_field.h"
#include "localserver/social/InviteCode.h"
#include "protocol/PROTO_SHARE.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_SOLDER;
using namespace PROTO_TASKSOLDER;

struct ComradeScreen : testing::Test {
  // Names repeat after six players. 3 % 6 and 9 % 6 are both 3, so newcomer "3" and veteran "9"
  // show the same name, HammerAmber99x, in the tests below.
  void Meet(int first, int last) {
    constexpr const char* kNames[] = {"Steel Fox", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    for (int i = first; i <= last; ++i) {
      const PROTO_ROLEABSTRACT::stRoleAbstract about{
          .RoleName = kNames[i % 6],
          .country = 15,
          .online = i % 3 == 0,
          .logouttime = std::uint32_t(GlobalDatas::Datas().CurServerTime() - 3700 * i),
          .Level = std::uint32_t(1 + i % 9)};
      OtherRoles::Ins().AddRoleAbstract(std::to_string(i), &about);
    }
  }
  // The messages that the server sends after the login.
  void Be(std::uint32_t rank, const std::string& veteran = {}, std::vector<std::string> led = {},
          std::vector<std::string> asking = {}) {
    Meet(1, 12);
    GlobalDatas::Datas().SetMilitaryrank(rank);
    TSM_TASKSOLDER_LIST own;
    // Without a veteran the seven statuses are 0. With one, tasks 1 and 3 have status 1, a reward
    // that can be claimed, task 2 has 2, and tasks 4 to 7 stay at 0.
    for (std::uint32_t i = 1; i <= 7; ++i)
      own.task.push_back({.taskstdid = i,
                          .status = veteran.empty() || i > 3 ? 0
                                    : i == 2                 ? 2u
                                                             : 1u,
                          .progress = {{.conditionid = 900 + i, .progressval = 3}}});
    ui.Receive(std::move(own));
    TSM_SOLDER_LIST newcomers;
    // The roles are copied, not moved, because the loop below goes over led again.
    newcomers.RoleID.assign(led.begin(), led.end());
    ui.Receive(std::move(newcomers));
    TSM_SOLDER_APPLY applications;
    applications.RoleID.assign(asking.begin(), asking.end());
    ui.Receive(std::move(applications));
    for (const std::string& role : led) {
      // Newcomer "3" is the one with something to claim: task 1 has status 1 and task 2 has status
      // 2. For the others the status is 0.
      TSM_SOLDER_TASK tasks{.RoleID = role};
      for (std::uint32_t i = 1; i <= 5; ++i)
        tasks.Tasks.push_back({.taskstdid = i, .progressval = 3, .status = role == "3" && i < 3 ? i : 0});
      ui.Receive(std::move(tasks));
    }
    // With 70 reached and the award for 20 taken, the box for 50 can be claimed, while the third
    // box is still closed.
    ui.Receive(TSM_SOLDER_PROGRESS{.progress = 70, .AwardGetted = {20}});
    // These limits decide which parts of the screen a player gets: rank 1 is a newcomer, rank 12 a
    // veteran, and rank 6, between 5 and 10, can be both.
    ui.Receive(TSM_SOLDER_BASE{.Invitation_Code = "K7M2QA",
                               .Solder_Total = 7,
                               .Solder_Total_MAX = 30,
                               .Solder_MAX = 5,
                               .SolderRoleID_LOG = veteran,
                               .NewMaxLevel = 10,
                               .OldMinLevel = 5});
  }
  void Open() {
    UISubsystem::PushUIPlugin<SolderFriendUILogic>();
    ui.Step(0.6);
  }
  // Closes the screens afterwards, so that the next picture doesn't open on top of them. The data
  // isn't reset here, so show has to bring its own with Be.
  void Look(const std::string& name, const std::function<void()>& show) {
    ui.Pictures("comrades-" + name, show);
    UISubsystem::ClearAllUI();
  }
  PlayerRig ui;
};

TEST_F(ComradeScreen, ANewcomerEntersACodeAndClaimsRewards) {
  Be(1);
  Open();
  EXPECT_FALSE(ui.Shown("Tabs"));
  ui.Type("CodeInput", "K7M");
  // The same messages arrive again while half of the code is typed. If they rebuilt the input
  // field, the request below would hold "2QA" instead of the whole code.
  Be(1);  // after a lost connection
  ui.Type("CodeInput", "2QA");
  ui.Click("InviteCodeConfirmBtn");
  const auto asked = ui.Sent<TCM_SOLDER_ADD>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->invitation_code, "K7M2QA") << "other updates must keep the typed code";
  EXPECT_FALSE(ui.Shown("GetButton")) << "without a veteran there is nothing to take";
  // Now the update does empty the field, unlike the one above, because the code has been sent in
  // between.
  Be(1);
  EXPECT_EQ(ui.Find("CodeInput")->Get<engine::InputField>()->Value(), "") << "the request has been sent";

  Be(1, "9");
  EXPECT_FALSE(ui.Shown("CodeInput"));
  EXPECT_EQ(ui.Text("SolderFriend/Name"), "HammerAmber99x");
  // Tasks 1 and 3 both have status 1; the button claims the first of them.
  ui.Click("GetButton");
  const auto taken = ui.Sent<TCM_TASKSOLDER_GETREWARD>();
  ASSERT_TRUE(taken);
  EXPECT_EQ(taken->taskstdid, 1u);
}

TEST_F(ComradeScreen, AddsUpAllThatAServerCountsForATask) {
  // Two conditions of one task are added up: 2 + 1 = 3. The goal is read from row 907 of the
  // tables, so the test follows a change there.
  ui.Receive(TSM_TASKSOLDER_LIST{
      .task = {
          {.taskstdid = 3, .progress = {{.conditionid = 1, .progressval = 2}, {.conditionid = 2, .progressval = 1}}}}});
  const auto awards = SolderFriendDataManager::Ins().GetSolderNewAwardList();
  const auto task = std::ranges::find(awards, 3u, &TaskData::id);
  EXPECT_EQ(task->reached, 3);
  EXPECT_EQ(task->needed, GetMetaData<StdTaskComplete>(907)->ConditionP1);
}

TEST_F(ComradeScreen, AVeteranAnswersRequestsClaimsRewardsAndRemovesComrades) {
  Be(12, {}, {"1", "3"}, {"4"});
  EXPECT_TRUE(SolderFriendDataManager::Ins().ShowSolderFreindBtnRed());
  Open();
  EXPECT_FALSE(ui.Shown("Tabs"));
  EXPECT_EQ(ui.Text("InviteCodeNum"), "K7M2QA");
  EXPECT_EQ(ui.Text("InviteItem#1/Name"), "HammerAmber99x") << "newcomers with a reward come first";
  // This sends a request and nothing more. Since no answer follows, player 4 doesn't become a
  // comrade, and the count at the end is 1: newcomers 1 and 3 without 3.
  ui.Click("AgreeButton");
  EXPECT_EQ(ui.Sent<TCM_SOLDER_AGREE>()->RoleID, "4");
  ui.Click("CanGetButton");
  ui.Step(0.5);
  ui.Click("GetButton");
  const auto award = ui.Sent<TCM_SOLDER_AWARD>();
  ASSERT_TRUE(award);
  EXPECT_EQ(award->RoleID, "3");
  EXPECT_EQ(award->TaskID, 1u);
  ui.Click("AwardParnetPanel/CloseButton");
  ui.Step(0.5);

  // The second box is the one for 50, which a progress of 70 has reached.
  ui.Click("Box#2");
  EXPECT_EQ(ui.Sent<TCM_SOLDER_PROGRESS_AWARD>()->Progress, 50u);
  ui.Click("Box#3");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("BoxPreviewFrame")) << "a closed box shows its contents";
  EXPECT_FALSE(ui.Sent<TCM_SOLDER_PROGRESS_AWARD>());
  ui.Click("BoxPreviewFrame/CloseButton");
  ui.Step(0.5);

  // Row 1 is newcomer "3". The confirmation keeps its button locked for a while: a click after 0.5
  // s sends nothing, but one after another 21 s does.
  ui.Click("InviteItem#1/InviteCloseButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  EXPECT_FALSE(ui.Sent<TCM_SOLDER_DEL>()) << "the button can't be pressed yet";
  ui.Step(21);
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto gone = ui.Sent<TCM_SOLDER_DEL>();
  ASSERT_TRUE(gone);
  EXPECT_EQ(gone->RoleID, "3");
  ui.Receive(TSM_SOLDER_LIST_DEL{.RoleID = "3"});
  EXPECT_EQ(SolderFriendDataManager::Ins().GetSolderList().size(), 1u);
}

TEST_F(ComradeScreen, APlayerInBothRolesHasTwoTabs) {
  Be(6, "9", {"1"}, {"4"});
  Open();
  EXPECT_TRUE(ui.Shown("SolderFriend"));
  EXPECT_TRUE(ui.Shown("InviteTabButton/Red"));
  ui.Click("InviteTabButton");
  EXPECT_TRUE(ui.Shown("InviteCodeNum"));
  EXPECT_FALSE(ui.Shown("SolderFriend"));
  // The mark may stay for a reward that can be claimed, such as the box for 50. The check fails if
  // it is shown without one.
  EXPECT_FALSE(ui.Shown("InviteTabButton/Red") && !SolderFriendDataManager::Ins().HaveCanReceiveTask());
  // An empty progress takes the claimable box away, so that a mark after the next message could
  // come from the new request alone.
  ui.Receive(TSM_SOLDER_PROGRESS{});
  ui.Receive(TSM_SOLDER_APPLY_ADD{.RoleID = "5"});
  EXPECT_FALSE(ui.Shown("InviteTabButton/Red")) << "they see the new request at once";
  // Status 2 for the seven tasks ends the newcomer's part. The veteran's part is left alone, so
  // the tabs go and its code stays visible.
  TSM_TASKSOLDER_UPDATE done;
  for (std::uint32_t i = 1; i <= 7; ++i) done.task.push_back({.taskstdid = i, .status = 2});
  ui.Receive(std::move(done));
  EXPECT_FALSE(ui.Shown("Tabs")) << "the newcomer's first week is over";
  EXPECT_TRUE(ui.Shown("InviteCodeNum"));
}

TEST_F(ComradeScreen, LooksGood) {
  Look("newcomer", [&] {
    Be(1);
    Open();
  });
  Look("led", [&] {
    Be(6, "9");
    Open();
  });
  Look("alone", [&] {
    Be(12);
    Open();
  });
  Look("veteran", [&] {
    Be(12, {}, {"1", "3", "6"}, {"4", "5"});
    Open();
  });
  Look("both", [&] {
    Be(6, "9", {"1", "3", "6", "7", "8"}, {"4"});
    Open();
    ui.Click("InviteTabButton");
  });
  Look("awards", [&] {
    Be(12, {}, {"3"});
    Open();
    ui.Click("CanGetButton");
  });
  // There is no Open here: the received message itself brings up the view with the invitation
  // code.
  Look("shared", [&] {
    Be(12);
    ui.Receive(PROTO_SHARE::TSM_VEHICLE_MOMENT{.UseVehicleID = 110024});
    ui.Step(0.5);
    EXPECT_EQ(ui.Text("InviteCode/InviteCodeNum"), "K7M2QA");
  });
  EXPECT_EQ(ui.Problems(), "");
}

// A game and another player on one server.
TEST(Comrades, GoFromTheCodeToTheFirstBox) {
  LobbyRig rig;
  localserver::Lobby& lobby = rig.World().lobby;
  // Ann's role exists at level 10 before her client logs in, so she arrives as a veteran. The
  // button stays hidden until Ben has joined the server.
  lobby.Do("a veteran", [&] {
    localserver::Player ann = lobby.Of(lobby.Part<localserver::Accounts>().Login("Ann", "secret of Ann"));
    lobby.CreateRole(ann, "Ann");
    ann.SetLevel(10);
  });
  rig.Login("Ann");
  EXPECT_FALSE(rig.Shown("SolderFriendButton")) << "the player has no comrades yet";
  LobbyClient ben(rig.World(), "Ben");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("SolderFriendButton"); }));
  ben.Send(TCM_SOLDER_ADD{.invitation_code = localserver::InviteCode::Of(rig.Player().role)});
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("SolderFriendButton/FunctionState"); }));
  rig.Click("SolderFriendButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("AgreeButton"); }));
  rig.Click("AgreeButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("CheckButton"); }));
  const localserver::Player newcomer =
      lobby.Of(rig.World().db.First<localserver::RoleId>("SELECT id FROM role WHERE name = 'Ben'").value_or(0));
  // Reaching level 5 completes tasks of the newcomer, and this is what makes CanGetButton appear
  // for Ann.
  lobby.Do("their first evening", [&] { newcomer.SetLevel(5); });
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("CanGetButton"); }));
  rig.Click("CanGetButton");
  // Two rewards are claimed one after the other. The frame with the received items has to be gone
  // before the next round, or it would still be there when the next reward is awaited.
  for (int task = 0; task < 2; ++task) {
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("GetButton"); }));
    rig.Click("GetButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
    rig.Step(2);
    rig.Click("CloseHintLabel");
    ASSERT_TRUE(rig.Until([&] { return !rig.Shown("ObtainItemFrame"); }));
  }
  rig.Click("AwardParnetPanel/CloseButton");
  rig.Step(1);
  // Counted after the task rewards, so that the difference of 5000 comes from the box alone.
  const std::int64_t silver = rig.Player().Count(2002);
  rig.Click("Box#1");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  EXPECT_EQ(rig.Player().Count(2002), silver + 5000);
}

}  // namespace
