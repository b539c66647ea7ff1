// The screens of the guild war, with a made-up server.
#include "core/util/ServerCalendar.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_SHARE.h"
#include "protocol/PROTO_TEAM.h"
#include "protocol/PROTO_VEHICLE.h"
#include "social/guild/screens/LegionMainUILogic.h"
#include "social/guild/war/LegionWarRankingListUILogic.h"
#include "social/guild/war/LegionWarTaskUILogic.h"
#include "social/guild/war/LegionWarTeamUILogic.h"
#include "social/guild/war/LegionWarUILogic.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_match.h"
#include "tests/rig/GuildRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ARMY_FRAME;
using namespace PROTO_ARMYBATTLE;

// Plays the server's part: the constructor sends a vehicle, role abstracts, guilds, the player's
// own guild and its members, and each test adds what it needs with the helpers below. Results are
// read from the shown texts or from the requests in ui.sent.
struct WarScreens : testing::Test {
  WarScreens() {
    // The clock must be set before the messages, since join times and the hours of the war are
    // counted from it.
    GlobalDatas::Datas().SetCurServerTime(1'935'000'000);
    PROTO_VEHICLE::TSM_VEHICLE_ADD vehicle;
    vehicle.Vehicle.Make() = {.VehicleStdID = 110024, .IsGet = true, .IsBattleList = true, .Rank = 1};
    ui.Receive(std::move(vehicle));
    constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    for (int i = 1; i <= 40; ++i) {
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i), .Time = 0};
      auto& about = who.Abstract.Make();
      // Names repeat every six roles, so role 2 is Lindqvist and role 3 HammerAmber99x, which the
      // team tests rely on. Every fourth role has no guild name.
      about = {.RoleName = kNames[i % 6],
               .online = 1,
               .Level = std::uint32_t(5 + i % 20),
               .army_name = i % 4 ? "Copper Foxes" : ""};
      about.armybattle_count_week = 3;
      about.armybattle_win_week = 2;
      about.armybattle_score_week = std::uint32_t(30 * i);
      about.armybattle_score_month = std::uint32_t(100 * i);
      ui.Receive(std::move(who));
    }
    TSM_ARMY_LIST guilds;
    for (int i = 1; i <= 40; ++i)
      guilds.List.push_back({.ID = std::to_string(1000 + i),
                             .Name = i % 4 ? "Copper Foxes" : "MMMMMMMMMMMMMM",
                             .Level = 3,
                             .MasterID = std::to_string(1 + i % 30),
                             .Member = std::uint32_t(i),
                             .MemberMax = 40});
    ui.Receive(std::move(guilds));
    ui.Join(GuildRig::CopperFoxes(3));
    TSM_MEMBER_LIST members;
    // Role 7 joined a minute ago and the others a day ago. The online value i % 3 is 1 for roles
    // 1, 4, 7 and 10, and 0 for 3, 6, 9 and 12.
    for (int i = 1; i <= 12; ++i)
      members.List.push_back({.RoleID = std::to_string(i),
                              .Job = eArmyJob_Normal,
                              .Contribution = 10,
                              .online = std::uint32_t(i % 3),
                              .joinTime = std::uint32_t(Now() - (i == 7 ? 60 : 86400))});
    ui.Receive(std::move(members));
  }
  static std::int64_t Now() { return GlobalDatas::Datas().CurServerTime(); }
  // Negative hours lie in the past: Open(-2, 5) is a war that began two hours ago and lasts five
  // more. The show time covers twelve hours on both sides whatever the arguments, so the fighting
  // hours alone decide whether the war is open.
  void Open(int from, int until, std::uint32_t left = 3) {  // hours from now
    const auto at = [](int hours) { return std::uint32_t(Now() + hours * 3600); };
    ui.Receive(TSM_ARMYBATTLE_INFO{.lastCount = left,
                                   .showBeginTime = at(-12),
                                   .showEndTime = at(12),
                                   .beginTime = at(from),
                                   .endTime = at(until)});
  }
  // With months at 0 or more, week and month get one row each, and the history gets that many
  // rows. With -1 all three answers are empty, as for a guild that has never fought. Row i scores
  // 1240 + 10 * i and begins about 30 days before the row ahead of it, so the oldest month is the
  // best.
  void Records(int months) {
    const auto receive = [this](EArmyBattleData type, int count) {
      TSM_ARMY_BATTLE_ASK message{.DataType = std::uint32_t(type)};
      for (int i = 0; i < count; ++i)
        message.ArmyBattleDataList.push_back({.DataType = std::uint32_t(type),
                                              .Score = std::uint32_t(1240 + 10 * i),
                                              .Kill = 48,
                                              .WinCount = 9,
                                              .BattleCount = 13,
                                              .ScoreRoleID = "2",
                                              .BeginTime = std::uint32_t(1'700'000'000 - 2'600'000 * i),
                                              .Rank = std::uint32_t(2 + i)});
      ui.Receive(std::move(message));
    };
    receive(EArmyBattleData_Week, months >= 0);
    receive(EArmyBattleData_Month, months >= 0);
    receive(EArmyBattleData_History, std::max(0, months));
  }
  // Task 2 has its reward waiting (status 1), the reward of task 1 is already taken (2), and the
  // rest are unfinished (0). Task 2 isn't first in the list, so a screen that kept the server's
  // order would be noticed.
  void Tasks() {
    TSM_ARMYBATTLE_TASK_LIST list;
    for (std::uint32_t i = 1; i <= 5; ++i)
      list.TaskList.push_back({.taskstdid = i,
                               .status = i == 2   ? 1u
                                         : i == 1 ? 2u
                                                  : 0u,
                               .progress = {{.conditionid = 1160 + i, .progressval = 1}}});
    ui.Receive(std::move(list));
  }
  // Sends the places from..to, both included; a range such as (1, 0) gives an empty answer. The
  // guild's own line agrees with the list: place 7 has 1000 - 70 = 930 points.
  void Guilds(std::uint32_t from, std::uint32_t to) {
    TSM_ARMY_BATTLE_RANK message{.RankID = 26, .RankIdx = 7, .RankValue = 930};
    for (std::uint32_t i = from; i <= to; ++i)
      message.ArmyRankDataList.push_back({.ArmyID = std::to_string(1000 + i), .Score = 1000 - 10 * i, .RankIdx = i});
    ui.Receive(std::move(message));
  }
  // Place i belongs to role i + 1, except that place 5 is role 1, the player, whose 500 - 50 = 450
  // points match rank_value. Role 6 is therefore left out, and no role appears twice.
  void Players(std::uint32_t count) {
    PROTO_RANK::TSM_RANK_RESULT message{.rank_id = 24, .rank_idx = 5, .rank_value = 450};
    for (std::uint32_t i = 1; i <= count; ++i)
      message.player_list.push_back(
          {.role_id = std::to_string(i == 5 ? 1 : i + 1), .rank_value = 500 - 10 * i, .rank_idx = i});
    ui.Receive(std::move(message));
  }
  // The step gives the pushed screen time to open before a test clicks on it or reads it.
  template <class T> void Push() {
    UISubsystem::PushUIPlugin<T>();
    ui.Step(0.6);
  }
  GuildRig ui;
};

TEST_F(WarScreens, TheDoorOpensTheWarAndItsHoursDecideWhoCanFight) {
  Push<LegionMainUILogic>();
  // The war begins in two hours, so the door may open its screen but a click on the fight button
  // must send nothing.
  Open(2, 5);
  ui.Click("WarButton");
  ui.Step(0.6);
  ASSERT_TRUE(ui.Shown("LegionWarFrame"));
  EXPECT_TRUE(ui.Text("TimeDescLable").starts_with("Opens in")) << ui.Text("TimeDescLable");
  EXPECT_EQ(ui.Text("WaitLabel"), "This mode is closed now");
  // Requests pile up in ui.sent. Without this, an earlier one could be taken for the result of the
  // next click.
  ui.sent.clear();
  ui.Click("BotLeftbgSprite");
  EXPECT_FALSE(ui.Sent<PROTO_TEAM::TCM_TEAM_CREATE_ALONE>());
  Open(-2, 5);
  ui.Step(1.1);
  EXPECT_TRUE(ui.Text("TimeDescLable").starts_with("Open for")) << ui.Text("TimeDescLable");
  ui.Click("BotLeftbgSprite");
  const auto request = ui.Sent<PROTO_TEAM::TCM_TEAM_CREATE_ALONE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->StdModeID, 1101u);

  // Week, month, best month and five months of history make eight records, two to a page, hence
  // four pages. The second page pairs the best, 1240 + 10 * 4 = 1280, with the newest month, and
  // the third goes on with 1250.
  Records(5);
  EXPECT_EQ(ui.Text("PageNumLabel"), "1/4");
  ui.Click("Br_R_Btn");
  EXPECT_EQ(ui.Text("BattleRecordL/IntegralValue"), "1280") << "the best month";
  EXPECT_EQ(ui.Text("BattleRecordR/IntegralValue"), "1240");
  ui.Click("Br_R_Btn");
  EXPECT_EQ(ui.Text("BattleRecordL/IntegralValue"), "1250");
  // The empty answers come while a later page is open, so the screen also has to find its way back
  // to a first page without data.
  Records(-1);
  EXPECT_FALSE(ui.Shown("PageButtons"));
  EXPECT_TRUE(ui.Shown("BattleRecordL/DataNullLable"));
  ui.sent.clear();
  // Nothing is clicked here: the open screen must ask again by itself.
  ui.Step(11);
  EXPECT_TRUE(ui.Sent<TCM_ARMY_BATTLE_ASK>()) << "a friend may have won meanwhile";
}

TEST_F(WarScreens, OtherTablesMayGiveTheWarAnyDifficulty) {
  // Replaces only the table of team modes. Its one row has difficulty 0, so a screen that looked
  // for the mode by a fixed difficulty would find none and send no request.
  const TestTables tables({{&StdTeamMode::kClass, "mode_id battle_mode difficulty\n1101 11 0\n"}},
                          TestTables::Others::OfTheGame);
  Open(-2, 5);
  Push<LegionWarUILogic>();
  ui.Click("BotLeftbgSprite");
  EXPECT_TRUE(ui.Sent<PROTO_TEAM::TCM_TEAM_CREATE_ALONE>());
}

TEST_F(WarScreens, TheSelectedVehicleIsStillThereAfterABattle) {
  // A second vehicle is needed so that the selection can differ from the one shown at first.
  PROTO_VEHICLE::TSM_VEHICLE_ADD second;
  second.Vehicle.Make() = {.VehicleStdID = 110030, .IsGet = true, .IsBattleList = true, .Rank = 1};
  ui.Receive(std::move(second));
  Push<LegionWarUILogic>();
  const std::string inTheHall = ui.Text("SelectVehicleName");
  ui.Click("TimeIcon");
  ui.Step(0.3);
  ui.Click("Vehicle110024");
  const std::string selected = ui.Text("SelectVehicleName");
  // If the clicked vehicle were the one shown at first, the last check would pass even with the
  // selection forgotten.
  EXPECT_NE(selected, inTheHall);
  // This removes the screen, and the next Push builds it anew, so the selection has to be kept
  // outside the screen.
  UISubsystem::ClearAllUI();  // as a battle does
  Push<LegionWarUILogic>();
  EXPECT_EQ(ui.Text("SelectVehicleName"), selected);
}

TEST_F(WarScreens, RankingsAreSortedWhateverTheOrderOfTheAnswers) {
  Push<LegionWarRankingListUILogic>();
  EXPECT_EQ(ui.Sent<TCM_ARMY_BATTLE_RANK>()->ToIdx, 20u);
  // The second page arrives twice, and an answer with rank_id 24 comes between the pages. Board 26
  // must merge the repeated places and ignore the other ranking: 40 entries, not 60 or 43.
  Guilds(1, 20);
  Players(3);  // of another ranking
  Guilds(21, 40);
  Guilds(21, 40);
  const auto all = RankBoards::Ins().Of(26).Entries();
  // Stops the test on a wrong size, before the loop compares entries by index: entry 0 is guild
  // 1001 and entry 39 is guild 1040.
  ASSERT_EQ(all.size(), 40u);
  for (std::size_t i = 0; i < all.size(); ++i) EXPECT_EQ(all[i].who, std::to_string(1001 + i));
  EXPECT_EQ(ui.Text("LegionRanking/PersonalList/RankLabel"), "7");
  EXPECT_EQ(ui.Text("LegionRanking/FirstItem/LegionName"), "Copper Foxes");
}

TEST_F(WarScreens, RankingsBeginAnewAtMidnight) {
  Push<LegionWarRankingListUILogic>();
  Guilds(1, 20);
  ui.sent.clear();
  // The clock jumps while the ranking stays open, so the new request must come from the screen
  // itself.
  GlobalDatas::Datas().SetCurServerTime(ServerCalendar::Hour(1, 0));
  ui.Step(4);
  EXPECT_TRUE(ui.Sent<TCM_ARMY_BATTLE_RANK>());
  // An empty answer for the new day. The label can appear only if yesterday's twenty guilds are
  // gone.
  Guilds(1, 0);
  EXPECT_TRUE(ui.Shown("LegionRanking/NobodyLabel"));
}

TEST_F(WarScreens, ARankingOpensThePlayersVehicles) {
  Push<LegionWarRankingListUILogic>();
  ui.Click("Tabs/CommonTabItem#3");
  Players(5);
  // The second place belongs to role 3, because Players gives place i to role i + 1.
  ui.Click("LegionPersonRanking/SecondItem");
  ui.Step(0.4);
  ui.Click("FurtherButton");
  EXPECT_EQ(ui.Sent<PROTO_SHARE::TCM_RANK_VEHICLE_INFO>()->RoleID, "3");
}

TEST_F(WarScreens, ATeamInvitesMembersWhoHaveBeenInTheGuildForAWhile) {
  Open(-2, 5);
  PROTO_TEAM::TSM_TEAM_INFO team{.StdModeID = 1101, .TeamID = "T1"};
  team.Members.push_back(
      {.MemberID = "1", .VehicleID = 110024, .VehicleRank = 1, .IsCaptain = 1, .IsReady = 1, .unNumID = 1});
  // No screen is pushed here; the message about the team has to open the team's frame.
  ui.Receive(std::move(team));
  ui.Step(0.6);
  ASSERT_TRUE(ui.Shown("LegionWarTeamFrame"));
  EXPECT_FALSE(ui.Shown("FightReady"));  // only for missions
  EXPECT_FALSE(ui.Shown("ScieneDropDown")) << "an empty list must not be open";
  ui.Click("InvitePlayer");
  ui.Step(0.4);
  // Of the members whose online value is 1, role 1 is the player and role 7 is too new, which
  // leaves 4 and 10. Those with the value 2 must not be invited either.
  ui.Click("SelectAllButton");
  ui.sent.clear();
  ui.Click("sureButton");
  const auto asked = ui.Sent<PROTO_TEAM::TCM_TEAM_INVITATION>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->TargetRoles.size(), 2u) << "4 and 10: 7 is new, and they are themselves";
  ui.Click("InviteTeamButton");
  const auto said = ui.Sent<TCM_ARMY_CHAT>();
  ASSERT_TRUE(said);
  EXPECT_NE(std::string(said->TextContent).find("JTYQ"), std::string::npos);
}

TEST_F(WarScreens, ANewCaptainWaitsUntilAllAreReadyAgain) {
  Open(-2, 5);
  constexpr std::uint32_t kWar = 11;
  PROTO_TEAM::TSM_TEAM_INFO team{.StdModeID = 1101, .TeamID = "T1"};
  // UMemberID runs against the order of the list: role 3 gets 1 and role 1 gets 3. After the
  // captain, role 3 must therefore come second, though role 1 was sent first.
  for (std::uint32_t i = 1; i <= 3; ++i)
    team.Members.push_back({.MemberID = std::to_string(i),
                            .VehicleID = 110024,
                            .VehicleRank = 1,
                            .IsCaptain = i == 2,
                            .IsReady = 1,
                            .UMemberID = 4 - i,
                            .unNumID = i});
  ui.Receive(std::move(team));
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("Place/Playername"), "Lindqvist") << "the captain";
  EXPECT_EQ(ui.Text("Place#2/Playername"), "HammerAmber99x") << "the others in the order of their numbers";
  // Everyone was sent as ready, but the change of captain cancels that. Roles 2 and 3 must both
  // report again before role 1 can start.
  ui.Receive(PROTO_TEAM::TSM_TEAM_CAPTAIN_CHG{.MemberID = "1", .MatchMode = kWar});
  // Clicks the start button and tells whether this click sent the request to enter a match.
  // Clearing ui.sent first keeps the two calls apart.
  const auto starts = [this] {
    ui.sent.clear();
    ui.Click("StarFightButton");
    return std::ranges::any_of(ui.sent, [](const MessageObject& one) {
      return one.CmdType == std::uint32_t(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM) &&
             one.Cmd == std::uint32_t(PROTO_TEAM::CM_TEAM_MATCH_ENTER);
    });
  };
  EXPECT_FALSE(starts());
  for (const char* other : {"2", "3"})
    ui.Receive(PROTO_TEAM::TSM_TEAM_READY{.MemberID = other, .MatchMode = kWar, .IsReady = 1});
  EXPECT_TRUE(starts());
}

TEST_F(WarScreens, ATeamIsToldWhyItCantStart) {
  Open(-2, 5);
  constexpr std::uint32_t kTank = 110024, kMortar = 110034, kWar = 11;
  PROTO_TEAM::TSM_TEAM_INFO team{.StdModeID = 1101, .TeamID = "T1"};
  // Roles 1 and 2 drive tanks, 3 and 4 mortars. Two mortars are just within the limit of 0 to 2,
  // so the button glows.
  for (std::uint32_t i = 1; i <= 4; ++i)
    team.Members.push_back({.MemberID = std::to_string(i),
                            .VehicleID = i < 3 ? kTank : kMortar,
                            .VehicleRank = 1,
                            .IsCaptain = i == 1,
                            .IsReady = 1,
                            .unNumID = i});
  ui.Receive(std::move(team));
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("StarFightButton/Glow"));
  // Role 2 changes to a mortar, which makes three and exceeds the limit by one.
  ui.Receive(PROTO_TEAM::TSM_TEAM_CHANGE_VEHICLE{
      .MemberID = "2", .VehicleID = kMortar, .VehicleRank = 1, .VehicleScore = 600, .MatchMode = kWar});
  EXPECT_EQ(ui.Text("StartHint"), "Artillery 3 (0 to 2)");
  EXPECT_FALSE(ui.Shown("StarFightButton/Glow")) << "the server would refuse";
  // The war ended an hour ago. The team still has three mortars, so this also shows that closed
  // hours take precedence in the hint.
  Open(-5, -1);
  ui.Step(1.1);
  EXPECT_EQ(ui.Text("StartHint"), "This mode is closed now") << "the war has ended meanwhile";
}

TEST_F(WarScreens, FinishedTasksComeFirst) {
  Push<LegionWarTaskUILogic>();
  Tasks();
  EXPECT_EQ(ui.Text("TaskItem/TaskName"), "For the flag");
  ui.sent.clear();
  ui.Click("TaskItem/GetButton");
  EXPECT_EQ(ui.Sent<TCM_ARMYBATTLE_TASK_REWARD>()->TaskID, 2u);
  // Status 2 marks the reward as taken, so task 2 must give up the top row to another task.
  ui.Receive(TSM_ARMYBATTLE_TASK_UPDATE{.Task = stTask{.taskstdid = 2, .status = 2}});
  ui.Step(0.5);  // its row slides out
  EXPECT_EQ(ui.Text("TaskItem/TaskName"), "Hard hitter");
  ui.Leave();
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("LegionWarTaskFrame")) << "who was expelled has no tasks";
}

TEST_F(WarScreens, TasksAskForWhatTheServerSays) {
  Push<LegionWarTaskUILogic>();
  // Condition 1165 goes with task 5 in Tasks() but comes with task 3 here, so the description has
  // to follow the condition in the message. Task 1 comes without any progress, which the screen
  // must accept too.
  ui.Receive(TSM_ARMYBATTLE_TASK_LIST{
      .TaskList = {{.taskstdid = 1, .status = 1},  // asks for nothing
                   {.taskstdid = 3, .status = 0, .progress = {{.conditionid = 1165, .progressval = 1}}}}});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("TaskItem#1"));
  EXPECT_FALSE(ui.Shown("TaskItem#2")) << "there is only one today";
  EXPECT_EQ(ui.Text("TaskItem/TaskDes"), "Destroy 5 vehicles in the guild war");
}

TEST_F(WarScreens, LookGood) {
  // Clears the screens first, so that no set of pictures shows what the one before left open.
  // Records and tasks arrive after the Push, and the button is clicked last, when its data is
  // there.
  const auto war = [this](const char* name, int months, const char* button) {
    UISubsystem::ClearAllUI();
    ui.Pictures(name, [&, this] {
      Push<LegionWarUILogic>();
      Open(-2, 5);
      Records(months);
      Tasks();
      if (button) ui.Click(button);
    });
  };
  war("war", 3, nullptr);
  war("war-new", -1, nullptr);
  war("war-awards", 1, "AwardButton");
  war("war-members", 1, "IntegralButton");
  ui.Pictures("war-door", [&] {
    Push<LegionMainUILogic>();
    Open(-2, 5);
  });
  ui.Pictures("war-tasks", [&] {
    Push<LegionWarTaskUILogic>();
    Tasks();
  });
  // No guild, a list of two and a long one. Count 0 makes the range (1, 0), which is an empty
  // answer.
  for (const std::uint32_t count : {0u, 2u, 40u})
    ui.Pictures("war-guilds-" + std::to_string(count), [&, this] {
      Push<LegionWarRankingListUILogic>();
      Guilds(1, count);
    });
  ui.Pictures("war-players", [&] {
    Push<LegionWarRankingListUILogic>();
    // The tab of the players must be chosen before their ranking arrives, as in the test of their
    // vehicles.
    ui.Click("Tabs/CommonTabItem#3");
    Players(30);
  });
}

}  // namespace
