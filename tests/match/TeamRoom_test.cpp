// The rooms of teams: empty and full, as the captain and as a member.
#include "match/team/MatchTeamUILogic.h"

#include "core/event/EventSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/state/GlobalConfig.h"
#include "io/voice/VoiceEngine.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/stage/DepotStageEvent.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "state/match/invitations/InvitManager.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_match.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/UISubsystem.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/teams/TeamModuleManager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

// Drives the team room's screen through a PlayerRig: server messages go in with ui.Receive, taps
// and text follow, and the tests then read the visible widgets and the requests gathered in
// ui.sent. Room makes the player role 1 with two vehicles, and Open builds a team around them.
// After that the test itself plays the server, so an answer to a request arrives only if the test
// receives it by hand. Time passes through ui.Step, on which countdowns and waiting times depend.
// Much of the state sits in singletons such as GlobalDatas and GlobalConfig and not in the
// fixture.
class BattleModeSelectUILogic;
// A declaration is enough here, as the class serves only as a template argument that names the
// screen to push or to look for.
class ChatMainUILogic;

namespace {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_TEAM;

// The player owns exactly the two ids that Open hands out, 110024 and 110025, both at rank 1.
// Tests that swap vehicles or compare ranks and scores start from this state.
struct Room : testing::Test {
  Room() {
    GlobalDatas::Datas().Uid = "1";
    for (const std::uint32_t id : {110024u, 110025u}) {
      PROTO_VEHICLE::TSM_VEHICLE_ADD vehicle;
      vehicle.Vehicle.Make() = {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1};
      ui.Receive(std::move(vehicle));
    }
  }
  // The player is the last member, unless they are the captain.
  void Open(int members, bool captain, std::uint32_t mode = 101) {
    TSM_TEAM_INFO team{.StdModeID = mode, .TeamID = "T1"};
    for (int i = 1; i <= members; ++i) {
      const bool first = i == 1, own = captain ? first : i == members;
      // The player is role 1 wherever they stand, and the others are numbered from their place
      // plus one. Open(3, true) therefore makes 1, 3 and 4, and Open(3, false) makes 2, 3 and 1.
      // The tests name members by these ids, so another numbering would break them.
      const std::string role = own ? "1" : std::to_string(i + 1);
      constexpr const char* kNames[] = {"Steel Fox", "Okafor", "Lindqvist", "HammerAmber", "Marta"};
      const PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = kNames[i % 5], .online = 1, .Level = 4};
      // The member entries below carry no name or level; those are looked up by role, so they are
      // stored before the team's message arrives.
      OtherRoles::Ins().AddRoleAbstract(role, &about);
      // Odd places are ready and even ones aren't: in a team of five that the player leads, roles
      // 3 and 5 still have to declare themselves. Every third member brings 110025, the others
      // 110024. VehicleScore counts tenths, so 600 is a score of 60.
      team.Members.push_back({.MemberID = role,
                              .VehicleID = i % 3 ? 110024u : 110025u,
                              .VehicleRank = 1,
                              .IsCaptain = first,
                              .IsReady = first || i % 2,
                              .VehicleScore = 600,
                              .EndlessRound = 1});
    }
    ui.Receive(std::move(team));
    // The room gets half a second to open before a test looks for its widgets.
    ui.Step(0.5);
  }
  // MatchMode 1 belongs to the default mode 101, so these lines fit a room that was opened without
  // a mode of its own.
  void Say(const char* role, const char* text) {
    ui.Receive(TSM_CHAT_TEAM{.RoleID = role, .TextContent = text, .MatchMode = 1, .unShowGroup = 0});
  }
  PlayerRig ui;
};

TEST_F(Room, ACaptainStartsAndAMemberDeclaresReady) {
  Open(3, true);
  // Open sets both Level 4 and EndlessRound 1 for each member; an ordinary team must show the
  // first of them.
  EXPECT_EQ(ui.Text("Place#2/ModeInfoLabel"), "Lv.4") << "waves belong to another mode";
  EXPECT_EQ(ui.Text("StarFightButton"), "START");
  ui.Click("StarFightButton");
  EXPECT_TRUE(ui.sent.back().Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER));
  // Role 3 is the second member of Open(3, true). Once it leads, the player is an ordinary member,
  // and the button that started the battle declares readiness instead.
  ui.Receive(TSM_TEAM_CAPTAIN_CHG{.MemberID = "3", .MatchMode = 1});
  // No step lies between the two clicks, so they fall into the same moment for the screen.
  for (int tap = 0; tap < 2; ++tap) ui.Click("StarFightButton");
  // Counts over the whole test, because ui.sent isn't cleared here: the expected totals run 1, 1
  // and 2. Declaring and withdrawing use the same CM_TEAM_READY, which is why one request too many
  // would undo the first.
  const auto sent = [this] {
    return std::ranges::count_if(ui.sent,
                                 [](const MessageObject& one) { return one.Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY); });
  };
  EXPECT_EQ(sent(), 1) << "the second of two quick taps would take it back";
  ui.Step(3);
  ui.Click("StarFightButton");
  EXPECT_EQ(sent(), 1) << "so would any other before a slow answer";
  // Only this answer makes the player ready. From here on another tap is a deliberate withdrawal
  // and has to be sent.
  ui.Receive(TSM_TEAM_READY{.MemberID = "1", .MatchMode = 1, .IsReady = 1});
  ui.Step(0.5);
  ui.Click("Place#2/Playername");
  EXPECT_EQ(ui.Text("ToastFrame"), "You are ready: cancel that first to change your vehicle");
  ui.Click("StarFightButton");
  EXPECT_EQ(sent(), 2) << "they have seen that they are ready, and changed their mind";
}

TEST_F(Room, ACaptainOnAnotherScreenIsToldThatTheOthersAreReady) {
  Open(2, true);
  // Leaves the room's screen while the team's data stays, so the message below has to be noticed
  // without the room.
  UISubsystem::ClearAllUI();
  // Role 3 is the second of two members and the one that Open leaves unready, so this message
  // completes the team.
  ui.Receive(TSM_TEAM_READY{.MemberID = "3", .MatchMode = 1, .IsReady = 1});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Toast1/Description"), "Your team is ready");
}

TEST_F(Room, WhoeverReturnsAfterItsEndIsTold) {
  Open(2, false);
  // Runs the steps of a new login before the exit arrives, as for a player whose connection was
  // lost while the team ended.
  DepotStageEvent::Run(DepotStageEvent::ReloginSteps());
  UISubsystem::ClearAllUI();
  // SM_TEAM_EXIT is sent without a record, so the message is made from its two numbers and handed
  // to the event system directly.
  EventSubsystem::InnerProcessMessage(MessageObject::New(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT));
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Toast1/Description"), "You were removed from the team");
}

TEST_F(Room, TasksLeadToThePlayersTeamOrFoundOne) {
  GlobalDatas::Datas().SetMilitaryrank(12);
  // There is no team yet, so the task can only ask the server for one. The room has to wait for
  // the TSM_TEAM_INFO that Open delivers further down.
  UICommon::ShowQuickUI({QUI_Team});
  ui.Step(0.5);
  EXPECT_TRUE(ui.sent.back().Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE));
  EXPECT_FALSE(UISubsystem::IsTop<MatchTeamUILogic>()) << "there is nothing to show yet";
  Open(2, true);
  for (const auto task : {QUI_Team, QUI_NormalBattle}) {
    // Open has already shown the room. Without clearing the screens, IsTop would be true even if
    // the task did nothing.
    UISubsystem::ClearAllUI();
    UICommon::ShowQuickUI({task});
    ui.Step(0.5);
    EXPECT_TRUE(UISubsystem::IsTop<MatchTeamUILogic>()) << task;
  }
}

TEST_F(Room, WhoJoinsByALinkInTheChatDoesntGoBackThere) {
  UISubsystem::PushUIPlugin<ChatMainUILogic>();
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<ChatMainUILogic>());
  Open(2, false);
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<MatchTeamUILogic>());
  // IsTop alone would also hold with the chat waiting below the room, and closing the room would
  // then lead back to it.
  EXPECT_FALSE(UISubsystem::IsExistUI(UISubsystem::GetUI(kScreenType<ChatMainUILogic>)));
}

TEST_F(Room, RankedBattlesNeedCredit) {
  // Rank 12 is well above 4, the rank at which a later test gets mode 201. The refusal below must
  // therefore come from the missing credit and not from a locked function.
  FunctionUnlockManager::Init(12);
  Open(2, false, 201);
  GlobalDatas::Datas().Credit = 0;
  // Drops what opening the room may have sent, so that the empty list at the end speaks for this
  // one click.
  ui.sent.clear();
  ui.Click("StarFightButton");
  ui.Step(0.5);
  EXPECT_NE(ui.Text("ToastFrame"), "");
  EXPECT_TRUE(ui.sent.empty());
}

TEST_F(Room, WithoutChatLinesPlayersStillTalk) {
  // The factory returns no engine, so the microphone button has to depend on the setting and not
  // on a working voice connection.
  VoicePlatform::Ins().create = [](VoiceEngine::Events) { return std::unique_ptr<VoiceEngine>(); };
  GameSetting::SetEnabledRealTimeVoice(true);
  GlobalConfig::Ins().EnableChat = false;
  GlobalDatas::Datas().SetMilitaryrank(1);  // opens the offers
  Open(2, true);
  EXPECT_TRUE(ui.Shown("MicButton"));
  EXPECT_FALSE(ui.Shown("NormalInput"));
  // Lines are off already; with the voice gone too, the bottom panel has nothing left to hold and
  // must vanish.
  GameSetting::SetEnabledRealTimeVoice(false);
  EXPECT_FALSE(ui.Shown("TweenBottom"));
  for (const bool open : {true, false}) {
    ui.Click("ShowHideButton");
    ui.Step(0.5);
    EXPECT_EQ(ui.Shown("FastBugObj"), open);
  }
  EXPECT_FALSE(ui.Shown("TweenBottom")) << "an empty panel appears when the offers close";
  // The switch lives in GlobalConfig's instance and not in the fixture, so it is set back by hand
  // for later tests. The checks above are EXPECTs, which let the test run on to this line after a
  // failure.
  GlobalConfig::Ins().EnableChat = true;
}

TEST_F(Room, CaptainsInviteNobodyInAClosedChat) {
  GlobalDatas::Datas().SetMilitaryrank(1);  // opens the offers
  Open(2, true);
  // The round ends with true, which leaves the chat open for the rest of this test and for those
  // after it.
  for (const bool open : {true, false, true}) {  // while the room is open
    GlobalConfig::Ins().EnableChat = open;
    UISubsystem::SyncServerFunctionSwitchState();
    EXPECT_EQ(ui.Shown("InviteTeamButton"), open);
  }
  ui.Click("ShowHideButton");
  // The chat is open again, so this call has a reason to bring the panel back, and must still
  // leave it hidden while the offers cover its place.
  UISubsystem::SyncServerFunctionSwitchState();
  EXPECT_FALSE(ui.Shown("TweenBottom")) << "the offers are in its place";
}

TEST_F(Room, ChatLinesAreSentWithoutColoursAndShownToAll) {
  Open(2, true);
  ui.Type("NormalInput", "[b]left ford?[/b]");
  ui.Click("SendButton");
  const auto line = ui.Sent<TCM_CHAT_TEAM>();
  ASSERT_TRUE(line);
  EXPECT_EQ(line->TextContent, "left ford?");
  // Two blanks: a line is judged by what remains without them, not by its length.
  ui.Type("NormalInput", "  ");
  ui.Click("SendButton");
  EXPECT_EQ(ui.Text("ToastFrame"), "There is nothing to send");
  Say("3", "yes");
  EXPECT_NE(ui.Text("ContentLabel").find("yes"), std::string::npos) << ui.Text("ContentLabel");
  EXPECT_FALSE(ChatMsgDataManager::Ins().GetMainChatMsgPrompt()) << "the main screen has nothing new to show";
}

TEST_F(Room, TheLinesComeBackWhenTheEmojisClose) {
  Open(2, true);
  Say("3", "Ready?");
  ui.Click("EmojiButton");
  ui.Step(0.2);
  ASSERT_TRUE(ui.Shown("EmojiItem"));
  EXPECT_FALSE(ui.Shown("ContentLabel"));
  // Tapping the input closes the emojis, which share their place with the lines: one of the two is
  // shown at a time.
  ui.Click("NormalInput");
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("EmojiItem"));
  EXPECT_TRUE(ui.Shown("ContentLabel"));
}

TEST_F(Room, ARangeOfVehiclesIsAModeOfItsOwn) {
  // Replaces the modes by two that differ only in their range of scores, so the range must appear
  // wherever the name Common alone would be ambiguous: in the list and in the invitation.
  // FreedomRoom_1 is the second row, 102.
  const TestTables tables({{&StdTeamMode::kClass,
                            "mode_id dis_name team_count battle_mode min_vehicle_score max_vehicle_score\n"
                            "101 Common 5 1 0 0\n102 Common 5 1 62 70\n"}});
  Open(2, true);
  ui.Click("ModeButton");
  EXPECT_EQ(ui.Text("FreedomRoom_1"), "Common 62–70");
  ui.Click("FreedomRoom_1");
  const auto request = ui.Sent<TCM_TEAM_CHANGE_MODE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->StdModeID, 102u);
  // The request alone must not change the room. The hint appears once the server confirms the
  // mode: a VehicleScore of 600 means 60, which is below the minimum of 62.
  EXPECT_NE(ui.Text("StartHint"), "Choose a vehicle below");
  ui.Receive(TSM_TEAM_CHANGE_MODE{.StdModeID = 102});
  EXPECT_EQ(ui.Text("StartHint"), "Choose a vehicle below") << "the captain's vehicle has a score of 60";
  ui.Click("InviteTeamButton");
  const auto line = ui.Sent<PROTO_CHAT::TCM_CHAT_WORLD>();
  ASSERT_TRUE(line);
  EXPECT_NE(line->TextContent.find("62–70"), std::string::npos) << line->TextContent;
}

TEST_F(Room, AVehicleInABattleThatThePlayerHasLeftIsMissing) {
  Open(1, true);
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_USEING{.VehicleID = {110024}});
  EXPECT_EQ(ui.Text("StartHint"), "In battle");
  // The message carries the complete list of vehicles in battle, so an empty one releases 110024
  // again.
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_USEING{});
  EXPECT_FALSE(ui.Shown("StartHint"));
}

TEST_F(Room, PlayersWithoutFuelStillFightEachOther) {
  // Mode 101, which Open takes by default, costs 10 energy here. The request has to go out all the
  // same.
  const TestTables tables(
      {{&StdTeamMode::kClass, "mode_id dis_name team_count battle_mode Cost_Energy\n101 Common 5 1 10\n"}});
  Open(1, true);
  ui.Click("StarFightButton");
  EXPECT_TRUE(ui.sent.back().Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER));
}

TEST_F(Room, AFullTeamStartsItsMissionByItself) {
  // In these messages the match mode is the hundreds of the mode's id: 101 goes with 1, 401 with 4
  // and 1501 with 15.
  constexpr std::uint32_t kConvoy = 4;
  Open(5, true, 401);
  // Roles 3 and 5 stand at the even places that Open leaves unready. With them the team of five is
  // complete, and the countdown of 20 s begins.
  for (const char* late : {"3", "5"}) ui.Receive(TSM_TEAM_READY{.MemberID = late, .MatchMode = kConvoy, .IsReady = 1});
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("StartHint"), "Begins in 20 s");
  ui.Step(10);
  ui.Receive(TSM_TEAM_CHANGE_VEHICLE{
      .MemberID = "1", .VehicleID = 110025, .VehicleRank = 1, .VehicleScore = 600, .MatchMode = kConvoy});
  UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  // The steps add up to 0.2 + 10 + 1 + 8 = 19.2 s, and the remaining 0.8 s are shown rounded up as
  // 1. A countdown that the new vehicle had restarted would still show 11.
  ui.Step(8);
  EXPECT_EQ(ui.Text("StartHint"), "Begins in 1 s") << "neither another vehicle nor another screen delays it";
  ui.sent.clear();
  // The end comes within the first second, and the other four would reveal a request that is
  // repeated.
  ui.Step(5);
  const auto starts = std::ranges::count_if(
      ui.sent, [](const MessageObject& one) { return one.Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER); });
  EXPECT_EQ(starts, 1);
}

TEST_F(Room, ACaptainStopsTheCountdownOfTheirMissionForAll) {
  constexpr std::uint32_t kConvoy = 4;
  Open(5, false, 401);
  for (const char* late : {"3", "5"}) ui.Receive(TSM_TEAM_READY{.MemberID = late, .MatchMode = kConvoy, .IsReady = 1});
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("StartHint"), "Begins in 20 s");
  // Role 2 leads this team and was ready from the start, so the message changes nobody's
  // readiness. Coming from the captain during the countdown, it is the sign to stop.
  ui.Receive(TSM_TEAM_READY{.MemberID = "2", .MatchMode = kConvoy, .IsReady = 1});
  ui.Step(2);
  EXPECT_FALSE(ui.Shown("StartHint"));
}

TEST_F(Room, ACaptainWhoIsAskedWhetherToBeginStopsTheCountdown) {
  GlobalDatas::Datas().Medals = 100;
  Open(5, true, 402);
  // Takes a copy of the stored team, changes it and receives it as a new message, which makes
  // everyone ready at once.
  TSM_TEAM_INFO team = *MatchDatas::Ins().mTeamInfodata;
  for (stTeamMember& one : team.Members) {
    one.IsReady = 1;
    one.PveFightCount = {0, 0, 0};
  }
  ui.Receive(std::move(team));
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("StartHint"), "Begins in 20 s");
  ui.Click("StarFightButton");
  ASSERT_FALSE(ui.sent.empty());
  // The last request must be the captain's CM_TEAM_READY, the sign that stops the countdown for
  // the members in the test before this one.
  EXPECT_TRUE(ui.sent.back().Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY)) << "the others don't wait for it any more";
}

TEST_F(Room, TheTeamLearnsTheNewRankAndScoreOfEachVehicle) {
  Open(2, true);
  // Computed from the vehicle and not written as a number, since the score depends on the tables.
  // The message counts tenths, hence the factor of 10 and the rounding.
  const auto score = std::uint32_t(std::lround(10 * VehicleDatas::Ins().GetVehicleById(110025)->GradeScore()));
  // If the server's score equals the player's own, nothing may be sent, or both sides would answer
  // each other without end. A difference of one tenth is enough for a correction.
  for (const std::uint32_t told : {score, score - 1}) {
    ui.sent.clear();
    ui.Receive(TSM_TEAM_CHANGE_VEHICLE{
        .MemberID = "1", .VehicleID = 110025, .VehicleRank = 1, .VehicleScore = told, .MatchMode = 1});
    EXPECT_EQ(bool(ui.Sent<TCM_TEAM_CHANGE_VEHICLE>()), told != score);
  }
  for (const std::uint32_t id : {110024u, 110025u}) {
    PROTO_VEHICLE::TSM_VEHICLE_UPDATE upgraded;
    upgraded.Vehicle.Make() = {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 3};
    ui.Receive(std::move(upgraded));
    // Cleared after the upgrade, so what counts is the reply to the outdated rank 1 below and not
    // something sent for the upgrade itself.
    ui.sent.clear();
    ui.Receive(TSM_TEAM_CHANGE_VEHICLE{
        .MemberID = "1", .VehicleID = id, .VehicleRank = 1, .VehicleScore = 600, .MatchMode = 1});
    const auto told = ui.Sent<TCM_TEAM_CHANGE_VEHICLE>();
    ASSERT_TRUE(told) << id;
    EXPECT_EQ(told->VehicleID, id);
  }
}

TEST_F(Room, TheVehicleForTheTeamStandsInTheHall) {
  Open(2, true);
  // The captain starts with 110024, so beginning with 110025 makes both rounds a real change.
  for (const std::uint32_t id : {110025u, 110024u}) {
    ui.Receive(TSM_TEAM_CHANGE_VEHICLE{
        .MemberID = "1", .VehicleID = id, .VehicleRank = 1, .VehicleScore = 600, .MatchMode = 1});
    EXPECT_EQ(int(id), DepotVehicleDatas::Ins().GetCurDepotVehicle()->Vehicle->Id());
  }
}

// On a slow line the server's answer comes when the room is open already.
TEST_F(Room, TheListShowsTheVehicleThatThePlayerBringsAlong) {
  constexpr std::uint32_t kFirst = 110024, kLast = 110044;
  PROTO_VEHICLE::TSM_VEHICLE_LIST all;
  // Makes 21 vehicles, more than the list shows at once. The first hidden one is searched for
  // below, so the test doesn't depend on how many fit.
  for (std::uint32_t id = kFirst; id <= kLast; ++id)
    all.Vehicle.push_back({.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1});
  ui.Receive(std::move(all));
  TSM_TEAM_INFO team{.StdModeID = 101, .TeamID = "T1"};
  // The member has no vehicle yet, which leaves the list at its beginning when the room opens.
  team.Members.push_back({.MemberID = "1", .IsCaptain = 1, .IsReady = 1});
  ui.Receive(std::move(team));
  ui.Step(0.5);
  const auto isSeen = [this](std::uint32_t id) { return ui.Shown("UserVehicleList/Vehicle" + std::to_string(id)); };
  std::uint32_t own = kFirst;
  while (own <= kLast && isSeen(own)) ++own;
  ASSERT_LE(own, kLast) << "the list shows all vehicles at once";
  ui.Receive(TSM_TEAM_CHANGE_VEHICLE{
      .MemberID = "1", .VehicleID = own, .VehicleRank = 1, .VehicleScore = 600, .MatchMode = 1});
  ui.Step(0.5);
  EXPECT_TRUE(isSeen(own));
}

TEST_F(Room, TheEndlessTeamHasARoomOfItsOwn) {
  Open(3, false, 1501);
  EXPECT_EQ(TeamModuleManager::Ins().team->StdModeID, 1501u);
  // Mode 1501 is kept by TeamModuleManager, so the ordinary room's question whether there is a
  // team has to be answered with no.
  EXPECT_FALSE(MatchTeamUILogic::B_IsTeam());
  EXPECT_TRUE(ui.Shown("TeamFrame"));
  EXPECT_FALSE(ui.Shown("ScieneDropDown")) << "there is nothing to choose from";
  EXPECT_FALSE(ui.Shown("ChannelButton")) << "only the captain invites";
  ui.Receive(TSM_TEAM_DEL{.MemberID = "2", .MatchMode = 15});
  EXPECT_EQ(TeamModuleManager::Ins().team->Members.size(), 2u);
  EventSubsystem::InnerProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_DISSOLUTION));
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("TeamFrame"));
}

TEST_F(Room, TheCaptainOfAnEndlessTeamInvitesTheWorldOrTheGuild) {
  using PROTO_ARMY_FRAME::TCM_ARMY_CHAT;
  using PROTO_CHAT::TCM_CHAT_WORLD;
  Open(2, true, 1501);
  // Without a guild this click must leave the world as the channel. After the guild's id is set,
  // the same click chooses the guild.
  ui.Click("ChannelButton");
  ui.Click("InviteTeamButton");
  EXPECT_TRUE(ui.Sent<TCM_CHAT_WORLD>()) << "without a guild there is no choice";
  LegionDataMod::Ins().Id = "7";
  ui.Step(16);  // until the next invitation is allowed
  ui.Click("ChannelButton");
  ui.Click("InviteTeamButton");
  const auto line = ui.Sent<TCM_ARMY_CHAT>();
  ASSERT_TRUE(line);
  EXPECT_EQ(line->Type, 4u) << "the guild's chat has a number of its own for invitations";
}

TEST_F(Room, TheCaptainAppointsASuccessorAndExpelsAfterAQuestion) {
  Open(3, true);
  ui.Click("Place#2/Playername");
  ui.Click("FurtherButton");
  // No answer to this request is received, so the player remains the captain and may still expel
  // somebody below. Places 2 and 3 hold roles 3 and 4.
  EXPECT_EQ(ui.Sent<TCM_TEAM_CAPTAIN_CHG>()->MemberID, "3");
  ui.Click("Place#3/KickPlayer");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Sent<TCM_TEAM_EXPEL>());
  ui.Click("DialogFrame/OKButton");
  EXPECT_EQ(ui.Sent<TCM_TEAM_EXPEL>()->MemberID, "4");
}

// Players who fight one battle after another with their friends never see the main screen.
TEST_F(Room, APromotionIsCelebratedAndUnlocksFunctions) {
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  GlobalDatas::Datas().SetMilitaryrank(3);
  // At rank 3 mode 201 is still locked, and FreedomRoom_1 stands for another mode. The same entry
  // must give 201 after the promotion to 4.
  FunctionUnlockManager::Init(3);
  Open(1, true);
  ui.Click("ModeButton");
  ui.Click("FreedomRoom_1");
  EXPECT_NE(ui.Sent<TCM_TEAM_CHANGE_MODE>()->StdModeID, 201u) << "ranked battles are locked";
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 4});
  bool celebrated = false;
  // Waits up to 200 × 0.1 = 20 s for both: the celebration was seen, and the room is on top again.
  // The room alone wouldn't do, as it is on top before the celebration begins.
  for (int i = 0; i < 200 && !(celebrated && UISubsystem::IsTop<MatchTeamUILogic>()); ++i) {
    if (ui.Shown("CloseHint")) {
      celebrated = true;
      ui.Click("Mask");
    }
    ui.Step(0.1);
  }
  ui.Step(0.5);
  ui.Click("ModeButton");
  ui.Click("FreedomRoom_1");
  const auto request = ui.Sent<TCM_TEAM_CHANGE_MODE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->StdModeID, 201u);
}

TEST_F(Room, OneTapInvitesAllAvailablePlayers) {
  ui.Pictures("picker", [&] {
    Open(2, true);
    PROTO_FRIEND::TSM_FRIEND_LIST friends{.MaxCount = 50};
    // Roles 10 to 15 get the levels 2 to 7, and 15 is offline.
    for (std::uint32_t i = 10; i < 16; ++i) {
      constexpr const char* kNames[] = {"Steel Fox", "Okafor", "铁狐狸", "HammerAmber99x", "Marta", "Lindqvist"};
      const std::string role = std::to_string(i);
      const PROTO_ROLEABSTRACT::stRoleAbstract about{
          .RoleName = kNames[i - 10], .country = 15, .online = i != 15, .Level = i - 8};
      OtherRoles::Ins().AddRoleAbstract(role, &about);
      friends.FriendsList.push_back({.friendRoleID = role});
    }
    ui.Receive(std::move(friends));
    ui.Click("InvitePlayer");
    ui.Step(0.5);
    // Role 13 counts as asked while the list is open already, so choosing everybody must go by the
    // present state.
    InvitManager::Ins().Asked({"13"});
    ui.Click("SelectAllButton");
    ui.Step(0.5);
  });
  ui.Click("sureButton");
  const auto asked = ui.Sent<TCM_TEAM_INVITATION>();
  ASSERT_TRUE(asked);
  for (const char* role : {"13", "15"})
    EXPECT_EQ(std::ranges::count(asked->TargetRoles, role), 0) << "one was invited before, one is offline";
  // Roles 10, 11, 12 and 14 are left. The bound of 2 leaves open whether the lowest levels
  // suffice.
  EXPECT_GE(asked->TargetRoles.size(), 2u);
  ui.Click("InvitePlayer");
  ui.Step(62);
  EXPECT_TRUE(ui.Shown("SelectAllButton")) << "there is no answer yet";
}

// The server sends changed ranks up to a second late.
TEST_F(Room, TheOnlyFriendIsSelectedAsSoonAsTheirRankSuffices) {
  Open(2, true);
  PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = "Marta", .online = 1, .Level = 1};
  OtherRoles::Ins().AddRoleAbstract("10", &about);
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_LIST{.FriendsList = {{.friendRoleID = "10"}}, .MaxCount = 50});
  ui.Click("InvitePlayer");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("sureButton"));
  // Only the stored level changes; no list arrives again. The open screen has to notice it by
  // itself and select the friend without a tap.
  about.Level = 4;
  OtherRoles::Ins().AddRoleAbstract("10", &about);
  ui.Step(0.5);
  ui.Click("sureButton");
  const auto asked = ui.Sent<TCM_TEAM_INVITATION>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->TargetRoles.size(), 1u);
}

TEST_F(Room, WhoCanBeInvitedIsSortedAsInADictionary) {
  Open(2, true);
  PROTO_FRIEND::TSM_FRIEND_LIST friends{.MaxCount = 50};
  // By their codes, capitals would come first in both alphabets: Carl before bob and Яна before
  // борис. None of the roles arrives at its final position.
  for (const char* name : {"Яна", "Carl", "борис", "bob"}) {
    const std::string role = std::to_string(10 + friends.FriendsList.size());
    const PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = name, .online = 1, .Level = 4};
    OtherRoles::Ins().AddRoleAbstract(role, &about);
    friends.FriendsList.push_back({.friendRoleID = role});
  }
  ui.Receive(std::move(friends));
  ui.Click("InvitePlayer");
  ui.Step(0.5);
  std::string names;
  for (int row = 1; row <= 4; ++row) names += ui.Text(Format("UserItem#{0}/Name", row)) + " ";
  EXPECT_EQ(names, "bob Carl борис Яна ");
}

// Friends and other members of the guild have a list each, and are invited together.
TEST_F(Room, FriendsAndTheGuildAreInvitedFromTwoLists) {
  const auto open = [&] {
    Open(2, true);
    PROTO_FRIEND::TSM_FRIEND_LIST friends{.MaxCount = 50};
    PROTO_ARMY_FRAME::TSM_MEMBER_LIST guild;
    for (const char* role : {"10", "11", "12", "13"}) {
      const PROTO_ROLEABSTRACT::stRoleAbstract about{
          .RoleName = std::string("Fox ") + role, .country = 15, .online = 1, .Level = 4};
      OtherRoles::Ins().AddRoleAbstract(role, &about);
      // Roles 10 and 11 are friends, and 11, 12 and 13 are in the guild. Comparing the ids as text
      // works because they all have two digits.
      if (role < std::string("12")) friends.FriendsList.push_back({.friendRoleID = role});
      if (role > std::string("10")) guild.List.push_back({.RoleID = role, .online = 1});
    }
    ui.Receive(std::move(friends));
    ui.Receive(std::move(guild));
    ui.Click("InvitePlayer");
    ui.Step(0.5);
  };
  ui.Pictures("invite", open);
  UISubsystem::ClearAllUI();
  open();
  EXPECT_EQ(ui.Text("FriendsTab"), "Friends  2");
  EXPECT_EQ(ui.Text("GuildTab"), "Guild  2") << "11 is a friend";
  EXPECT_EQ(ui.Text("UserItem#1/Name"), "Fox 10");
  ui.Click("UserItem#1");
  ui.Click("GuildTab");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("UserItem#1/Name"), "Fox 12");
  ui.Click("SelectAllButton");
  ui.Click("sureButton");
  const auto asked = ui.Sent<TCM_TEAM_INVITATION>();
  ASSERT_TRUE(asked);
  // Role 10 was chosen among the friends, 12 and 13 in the guild's list, so a choice has to
  // outlast the change of lists.
  EXPECT_EQ(asked->TargetRoles.size(), 3u);
}

TEST_F(Room, AsksForAVehicleWhoeverHasNone) {
  for (const std::uint32_t vehicle : {0u, 110024u}) {
    ui.Receive(TSM_TEAM_INFO{
        .StdModeID = 101, .Members = {{.MemberID = "1", .VehicleID = vehicle, .IsCaptain = 1}}, .TeamID = "T1"});
    ui.Step(0.5);
    EXPECT_EQ(ui.Shown("SelectVehicleLabel"), vehicle == 0);
  }
}

// Some servers don't tell first that the player has left the old one.
TEST_F(Room, ANewTeamBeginsWithoutTheLinesOfTheLastOne) {
  Open(2, true);
  Say("3", "Left ford?");
  const auto lines = [] { return ChatMsgDataManager::Ins().GetChatDataList(ChatChannel::Team).size(); };
  // The same TeamID is an update of the present team and keeps its lines; T2 below is a new team.
  ui.Receive(TSM_TEAM_INFO{.StdModeID = 101, .TeamID = "T1"});
  EXPECT_EQ(lines(), 1u);
  ui.Receive(TSM_TEAM_INFO{.StdModeID = 101, .TeamID = "T2"});
  EXPECT_EQ(lines(), 0u);
}

TEST_F(Room, LooksGood) {
  // There are no checks here: the test supplies the rooms, and ui.Pictures does the rest.
  for (const auto& [members, captain] :
       {std::pair(1, true), std::pair(5, true), std::pair(5, false), std::pair(10, false)})
    ui.Pictures(Format("room-{0}-{1}", members, captain ? "captain" : "member"), [&] {
      Open(members, captain);
      Say("1", "Who takes the left ford?");
      Say("3", "I do. Stay behind me, and look out for the bridge");
      if (members == 1) ui.Click("ModeButton");
    });
}

}  // namespace
