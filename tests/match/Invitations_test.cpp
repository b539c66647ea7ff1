// Invitations that the player receives in the lobby.
#include "core/state/GlobalDatas.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/widget.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_TEAM.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/GamePlayType.h"
#include "state/match/invitations/InvitManager.h"
#include "state/social/people/OtherRoles.h"
#include "tests/rig/PlayerRig.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

#include <utility>

// Feeds invitations to the lobby as server messages and checks which of them the player sees, in
// which order, and what a click sends back. Ask delivers one invitation together with its sender's
// name, and Joined reads the join request that a click has produced. The fixture starts with a
// rank, a finished guide and the main screen, because a pending guide, a promotion, a loading
// screen or another page holds the invitation back. InvitManager keeps the list behind the
// widgets, so some tests look there directly.
class BattleModeSelectUILogic;
class DepotMainUILogic;
class MatchTimeUILogic;
class MilitaryUpUILogic;

namespace {

using namespace PROTO_TEAM;

struct Invitations : testing::Test {
  Invitations() {
    GlobalDatas::Datas().SetMilitaryrank(5);
    // Must be set before a test asks: at another step of the guide the invitation stays hidden, as
    // a later test shows.
    GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    ui.Step(0.5);
  }
  void Ask(const char* role, const char* name) {
    const PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = name, .Level = 4};
    // The invitation itself carries only the sender's id, so the name is registered under that id
    // before the message arrives.
    OtherRoles::Ins().AddRoleAbstract(role, &about);
    ui.Receive(TSM_TEAM_INVITATION{.InvitationRoleID = role, .StdModeID = 101, .Password = "", .MatchMode = 1});
    ui.Step(0.3);
  }
  // Gives the id of the inviter whose team the client asked to join, or an empty string if no
  // request was sent. Called again after another click, it is expected to give the later request.
  std::string Joined() {
    const auto request = ui.Sent<TCM_TEAM_JOIN>();
    return request ? std::string(request->InvitationRoleID) : "";
  }
  PlayerRig ui;
};

TEST_F(Invitations, ANewOneDoesntReplaceTheOneThatIsShown) {
  Ask("2", "Bob");
  Ask("3", "Marta");
  EXPECT_EQ(ui.Text("RightInvitItem/UserName"), "Bob");
  // The label counts those behind the one on display: two have come, one is shown, so one remains.
  EXPECT_EQ(ui.Text("AllButton"), "1 more");
  ui.Click("RightInvitItem/SureButton");
  EXPECT_EQ(Joined(), "2");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("RightInvitItem/UserName"), "Marta");
  Ask("4", "Okafor");
  ui.Click("AllButton");
  ui.Step(0.3);
  // Bob's has been answered, which leaves Marta's and the newer one of Okafor. The first entry of
  // the list is therefore the one with id 4.
  ui.Click("InvitItem#1/SureButton");
  EXPECT_EQ(Joined(), "4") << "the newest invitation comes first";
  ui.Step(61);
  EXPECT_FALSE(ui.Shown("InvitFrame")) << "all invitations have expired";
}

TEST_F(Invitations, TheNextOneIsntAnsweredByATapOnTheLast) {
  Ask("2", "Bob");
  Ask("3", "Marta");
  // Waits at most 150 steps of 0.1, or 15 seconds, for Bob's to give way without an answer.
  for (int i = 0; i < 150 && ui.Text("RightInvitItem/UserName") == "Bob"; ++i) ui.Step(0.1);
  ASSERT_EQ(ui.Text("RightInvitItem/UserName"), "Marta") << "Bob's has folded up";
  // The button of the new invitation doesn't count as read yet, so a tap that was aimed at Bob's
  // can't accept Marta's.
  EXPECT_FALSE(engine::SpendingButton::IsRead(*ui.Find("RightInvitItem/SureButton")));
}

TEST_F(Invitations, ExpiredOnesLeaveTheList) {
  Ask("2", "Bob");
  ui.Step(40);
  Ask("3", "Marta");
  Ask("4", "Okafor");
  ui.Click("AllButton");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("InvitItem#3"));
  // Bob's is now about 66 seconds old and the other two about 26, so the list shrinks from three
  // entries to two.
  ui.Step(25);
  EXPECT_FALSE(ui.Shown("InvitItem#3")) << "Bob's";
  EXPECT_TRUE(ui.Shown("InvitItem#2"));
}

TEST_F(Invitations, OfTeammatesAndBlockedPlayersAreGone) {
  // The client needs its own id to find itself among the members of the team that arrives below.
  GlobalDatas::Datas().Uid = "1";
  for (const char* role : {"2", "3", "4"}) Ask(role, "Bob");
  TSM_TEAM_INFO team{.StdModeID = 101, .TeamID = "T1"};
  // Sender 2 becomes a teammate here and sender 3 is blocked below, so just the invitation of 4
  // remains.
  for (const char* role : {"2", "1"}) team.Members.push_back({.MemberID = role});
  ui.Receive(std::move(team));
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_BLACK_ADD{.BlackID = "3"});
  const auto& left = InvitManager::Ins().ListTeamInvit();
  // Stops the test on a wrong size, because the next line reads the first element.
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0].InvitationRoleID, "4");
}

TEST_F(Invitations, IntoModesThatThisGameDoesntHaveStayAway) {
  ui.Receive(TSM_TEAM_INVITATION{.InvitationRoleID = "2", .StdModeID = 99901, .Password = "", .MatchMode = 999});
  EXPECT_TRUE(InvitManager::Ins().ListTeamInvit().empty());
  // The list was empty a line earlier, so a size of 1 can only come from this message.
  ui.Receive(TSM_TEAM_INVITATION{.InvitationRoleID = "3", .StdModeID = 0, .Password = "", .MatchMode = 8});
  EXPECT_EQ(InvitManager::Ins().ListTeamInvit().size(), 1u) << "custom rooms need no row";
}

TEST_F(Invitations, WaitWhileThePlayerMustNotBeDisturbed) {
  GuideDatas::Ins().ServerSyncGuideStep = 201100;
  Ask("2", "Bob");
  EXPECT_FALSE(ui.Shown("RightInvitItem")) << "hidden during the guide";
  // The invitation was kept while hidden: it appears without a second message.
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("RightInvitItem"));
  UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Single_Game);
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("RightInvitItem")) << "hidden while the player chooses a mode";
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("RightInvitItem"));
  // The start lies below the fixture's rank of 5, so there is a promotion to show.
  GlobalDatas::Datas().MilitaryUpStart = 4;
  UISubsystem::PushUIPlugin<MilitaryUpUILogic>();
  ui.Step(5);
  EXPECT_FALSE(ui.Shown("RightInvitItem")) << "hidden until the promotion, which may unlock teams, has been seen";
  // Taps until the frame has closed, however many taps its pages take.
  while (ui.Shown("MilitaryUpFrame")) {
    ui.Click("Mask");
    ui.Step(0.3);
  }
  EXPECT_FALSE(ui.Shown("RightInvitItem")) << "another promotion follows";
}

TEST_F(Invitations, ThatComeWhileTheLobbyLoadsAppearThere) {
  // The loading screen gets a camera node on its own layer, with a canvas in the loading band,
  // before it is shown.
  const auto loading = engine::Node::New("LoadingCamera");
  loading->SetLayer(GameActor::LAYER_LOADING_CAMERA);
  loading->Add<engine::Canvas>()->band = engine::Band::Loading;
  UIHelper::ShowLoadingUI();
  Ask("2", "Bob");
  EXPECT_FALSE(ui.Shown("RightInvitItem"));
  UIHelper::CloseLoadingUI();
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("RightInvitItem"));
}

TEST_F(Invitations, AreOnlyAFlagOverOtherScreens) {
  UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
  ui.Step(1);
  Ask("2", "Bob");
  EXPECT_FALSE(ui.Shown("RightInvitItem"));
  // Over another page the flag stands in for the invitation. A click on it unfolds the invitation,
  // which can then be accepted as usual.
  ui.Click("TeamFlag");
  ui.Click("RightInvitItem/SureButton");
  EXPECT_EQ(Joined(), "2");
}

TEST_F(Invitations, DontCoverTheTeamThatThePlayerJoins) {
  GlobalDatas::Datas().Uid = "1";
  for (const char* role : {"2", "3", "4"}) Ask(role, "Bob");
  ui.Click("AllButton");
  ui.Step(0.3);
  ui.Click("InvitItem#1/SureButton");
  EXPECT_EQ(Joined(), "4");
  TSM_TEAM_INFO team{.StdModeID = 101, .TeamID = "T1"};
  // The ids have one digit, so comparing the first character is enough to mark 4 as captain.
  for (const char* role : {"4", "1"}) team.Members.push_back({.MemberID = role, .IsCaptain = *role == '4'});
  ui.Receive(std::move(team));
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("InvitItem"));
  EXPECT_FALSE(ui.Shown("RightInvitItem"));
  // Of the three senders, 4 is now a teammate, while 2 and 3 still wait behind the flag.
  EXPECT_TRUE(ui.Shown("TeamFlag")) << "two are left";
}

TEST_F(Invitations, StayWhileThePlayerIsInATeamWithOthers) {
  GlobalDatas::Datas().Uid = "1";
  TSM_TEAM_INFO team{.StdModeID = 101, .TeamID = "T1"};
  for (const char* role : {"5", "1"})
    team.Members.push_back({.MemberID = role,
                            .VehicleID = 110024,
                            .VehicleRank = 1,
                            .IsCaptain = *role == '5',
                            .IsReady = 0,
                            .VehicleScore = 600});
  ui.Receive(std::move(team));
  ui.Step(1);
  Ask("2", "Bob");
  ui.Click("TeamFlag");
  ui.Click("RightInvitItem/SureButton");
  // A player who already has company sends no request, and the refused click doesn't use up the
  // invitation.
  EXPECT_EQ(Joined(), "");
  EXPECT_EQ(ui.Text("RightInvitItem/UserName"), "Bob");
}

TEST_F(Invitations, StayWhileANewRankHasYetToUnlockTheMode) {
  // A reference into the live list, so the assignments below lock and unlock the mode for the
  // client at once.
  bool& unlocked = FunctionUnlocks::Ins().FunctionUnlockStateList[int(FunctionType::Team)];
  unlocked = false;
  Ask("2", "Bob");
  ui.Click("RightInvitItem/SureButton");
  EXPECT_EQ(Joined(), "");
  ui.Step(1);
  unlocked = true;
  // The same invitation is clicked again without a new Ask, which shows that the locked click left
  // it in place.
  ui.Click("RightInvitItem/SureButton");
  EXPECT_EQ(Joined(), "2");
}

TEST_F(Invitations, LookGood) {
  ui.Pictures("invitations", [&] {
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    Ask("2", "Bob");
    Ask("3", "Marta");
    // Puts a long name beside the two short ones in the picture.
    Ask("4", "Steel Fox of the Seven");
    ui.Click("AllButton");
    ui.Step(0.5);
  });
}

}  // namespace
