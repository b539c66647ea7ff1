// Missions against the computer: their screen, and how a battle starts from it.
#include "match/pve/BattleModeSelectUILogic.h"
#include "match/pve/PVEUILogic.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_TEAM.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/enums.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "widgets/offers/PVEBattleSellUILogic.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_TEAM;

// Stage ids in these tests are mode * 100 + difficulty: kConvoy on its second tab is 4 * 100 + 2 =
// 402.
constexpr std::uint32_t kConvoy = 4, kDefence = 5;

// The test itself plays the server: it hands messages to ui.Receive(), taps with ui.Click() and
// looks through ui.Sent() for the requests that come of it. Steps of time let screens open and
// countdowns run.
struct MissionScreens : testing::Test {
  MissionScreens() {
    GlobalDatas::Datas().Uid = "1";
    // Two vehicles, both owned and both on the battle list, so that tests can tell the selected
    // one from the other: if one is 110024, the other has to be 110025.
    for (const std::uint32_t id : {110024u, 110025u}) {
      PROTO_VEHICLE::TSM_VEHICLE_ADD vehicle;
      vehicle.Vehicle.Make() = {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1};
      ui.Receive(std::move(vehicle));
    }
    // Seven is enough for the missions to be open. LooksGood passes 3 to get the locked page.
    FunctionUnlockManager::Init(7);
    // Ten pays for the first difficulty, which costs 8, but not for the third, which takes 12. A
    // test that starts the third one has to pay in more.
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 10);
    ui.Receive(TSM_TEAM_PVEMODEL{.Model = 0, .OpenModel = {kConvoy}});
    Runs(1, {0, 3, 0});
  }
  void Runs(std::uint32_t used, std::vector<std::uint32_t> victories) {
    // The totals stay 0 while the entry of each mode has the real numbers, so a screen has to read
    // the entry: with used = 1 it leaves 3 - 1 = 2 battles.
    TSM_TEAM_PVECOUNT runs{.UsedCount = 0, .MaxCount = 0};
    // Other servers may count today's battles there.
    for (const std::uint32_t mode : {kConvoy, kDefence})
      runs.PveDate.push_back({.UsedCount = used, .MaxCount = 3, .PveFightCount = {0, 0, 0}, .Model = mode});
    // They may also list a mission without victories of its own.
    ui.Receive(TSM_TEAM_STARS_COUNT{.Count = std::move(victories), .StarData = {{.Model = kConvoy}}});
    // Arrives after the victories and has zeros in PveFightCount. A screen that took the victories
    // from here would offer the reward for the first victory on a difficulty that has already been
    // won.
    ui.Receive(std::move(runs));
  }
  // Goes the player's way, from the page of all missions to the screen of one. The messages
  // received before decide which mission StartButton opens.
  void Enter() {
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ui.Step(0.5);
    ui.Click("StartButton");
    ui.Step(0.5);
  }
  // Makes the player, who is role 1, the captain of a team with the given number of members. All
  // are ready and have the same victories, so a test varies only the stage, the size and those
  // counts.
  void Room(std::uint32_t mode, int members, std::vector<std::uint32_t> victories) {
    TSM_TEAM_INFO team{.StdModeID = mode, .TeamID = "T1"};
    for (int i = 1; i <= members; ++i) {
      const std::string role = std::to_string(i);
      const PROTO_ROLEABSTRACT::stRoleAbstract about{
          .RoleName = i == 1 ? "Steel Fox" : "Okafor", .online = 1, .Level = 7};
      // The team message has only role ids, so names and levels are stored before it arrives.
      OtherRoles::Ins().AddRoleAbstract(role, &about);
      team.Members.push_back({.MemberID = role,
                              .VehicleID = 110024,
                              .VehicleRank = 1,
                              .IsCaptain = i == 1,
                              .IsReady = 1,
                              .VehicleScore = 600,
                              .PveFightCount = victories});
    }
    ui.Receive(std::move(team));
    ui.Step(0.5);
  }
  PlayerRig ui;
};

TEST_F(MissionScreens, ThePlayerChoosesADifficultyAndPaysItsFuel) {
  Enter();
  ASSERT_TRUE(ui.Shown("PVEFrame"));
  EXPECT_EQ(ui.Text("UI_HaveTimesLabel"), "2");
  EXPECT_EQ(ui.Text("UI_CostNumLabel"), "8");
  EXPECT_TRUE(ui.Shown("First"));
  // The fixture's victories are {0, 3, 0}: none on the first tab, three on the second.
  ui.Click("CommonTabItem#2");
  EXPECT_FALSE(ui.Shown("First")) << "the reward for the first victory is gone";
  ui.Click("BotLeftbgSprite");
  auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->StdModeID, 402u);
  EXPECT_EQ(int(request->VehicleID), SelectedVehicle::Ins().Get()->Id());
  ui.Click("BotRightSprite");
  const auto team = ui.Sent<TCM_TEAM_CREATE_2>();
  ASSERT_TRUE(team);
  EXPECT_EQ(team->StdModeID, 402u);

  // Without this the request for 402 from above would still be found, and the last check would
  // fail.
  ui.sent.clear();
  ui.Click("CommonTabItem#3");  // takes 12
  ui.Click("BotLeftbgSprite");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("DialogFrame"));
  EXPECT_FALSE(ui.Sent<TCM_TEAM_CREATE_ALONE>());
}

TEST_F(MissionScreens, TheVehicleThatThePlayerHasChosenComesAlongIntoTheirTeam) {
  Enter();
  // Whichever vehicle is selected at the start, the test picks the other one, so a request with
  // the default can't pass.
  const int other = SelectedVehicle::Ins().Get()->Id() == 110024 ? 110025 : 110024;
  ui.Click("TimeIcon");
  ui.Step(0.5);
  ui.Click(Format("Vehicle{0}", other));
  ui.Click("BotRightSprite");
  TSM_TEAM_INFO team{.StdModeID = 401, .TeamID = "T1"};
  // The server's record of the player names no vehicle, so the game has to send the one that was
  // chosen before the team existed.
  team.Members.push_back({.MemberID = "1", .IsCaptain = 1, .IsReady = 1});
  ui.Receive(std::move(team));
  const auto request = ui.Sent<TCM_TEAM_CHANGE_VEHICLE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(int(request->VehicleID), other);
}

TEST_F(MissionScreens, AVehicleThatStillFightsDoesntComeIntoATeam) {
  const auto own = std::uint32_t(SelectedVehicle::Ins().Get()->Id());
  // Lets the player join a team and tells whether the game then reported a vehicle. Clearing first
  // keeps the request of an earlier call from counting.
  const auto joins = [this] {
    TSM_TEAM_INFO team{.StdModeID = 401, .TeamID = "T1"};
    team.Members.push_back({.MemberID = "1", .IsCaptain = 1, .IsReady = 1});
    ui.sent.clear();
    ui.Receive(std::move(team));
    return ui.Sent<TCM_TEAM_CHANGE_VEHICLE>() != nullptr;
  };
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_USEING{.VehicleID = {own}});
  EXPECT_FALSE(joins());
  // The empty list replaces the earlier one: the vehicle no longer fights, so it may come along.
  ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_USEING{});
  EXPECT_TRUE(joins());
}

TEST_F(MissionScreens, AChosenVehicleThatLeavesTheBattleListIsReplaced) {
  Enter();
  const int own = SelectedVehicle::Ins().Get()->Id(), other = own == 110024 ? 110025 : 110024;
  ui.Click("TimeIcon");
  ui.Step(0.5);
  ui.Click(Format("Vehicle{0}", other));
  PROTO_VEHICLE::TSM_VEHICLE_UPDATE left{.Reason = PROTO_VEHICLE::UPDATE_BATTLELIST};
  // Still owned, but off the battle list, which leaves own as the only vehicle to fall back on.
  left.Vehicle.Make() = {.VehicleStdID = std::uint32_t(other), .IsGet = true, .IsBattleList = false, .Rank = 1};
  ui.Receive(std::move(left));
  Runs(1, {0, 3, 0});  // redraws the page, as a return from the garage does
  ui.Click("BotLeftbgSprite");
  const auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(int(request->VehicleID), own) << "the server would refuse the other one";
}

TEST_F(MissionScreens, MidnightClosesAMissionWhoseScreensAreOpen) {
  constexpr const char* kClosed = "This mode is closed now";
  Enter();
  // The new list has only kDefence, so the mission that is on the screen is no longer open.
  ui.Receive(TSM_TEAM_PVEMODEL{.Model = 0, .OpenModel = {kDefence}});
  EXPECT_EQ(ui.Text("WaitLabel"), kClosed);
  ui.Click("BotLeftbgSprite");
  ui.Click("BotRightSprite");
  EXPECT_FALSE(ui.Sent<TCM_TEAM_CREATE_ALONE>());
  EXPECT_FALSE(ui.Sent<TCM_TEAM_CREATE_2>());
  // Five members, all ready: the hint can't be about a missing player or an unready one.
  Room(401, 5, {2, 0, 0});
  EXPECT_EQ(ui.Text("StartHint"), kClosed) << "though everybody is ready";
}

TEST_F(MissionScreens, ATeamChoosesADifficultyAndIsWarned) {
  Room(401, 2, {2, 0, 0});
  ui.Click("ModeButton");
  // The entries count from 0, so number 1 is the second difficulty, 402.
  ui.Click("FreedomRoom_1");
  EXPECT_EQ(ui.Sent<TCM_TEAM_CHANGE_MODE>()->StdModeID, 402u);
  // Counts the starts by their command, since the test must tell a second one from the first.
  const auto starts = [this] {
    return std::ranges::count_if(ui.sent,
                                 [](const auto& one) { return one.Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER); });
  };
  ui.Click("StarFightButton");
  ui.Step(0.5);
  EXPECT_EQ(starts(), 0);
  ui.Click("DialogFrame/OKButton");  // confirms to start with fewer than five players
  EXPECT_EQ(starts(), 1);
  // Stage 403 takes 12 and the fixture has paid in only 10. A lack of fuel must not get in the way
  // of the question about the difficulty.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 30);
  // Five members rule out the warning about too few players. The second of the counts {2, 0, 0}
  // belongs to normal, and its 0 is what brings the question before stage 403.
  Room(403, 5, {2, 0, 0});
  ui.Click("StarFightButton");
  ui.Step(0.5);
  EXPECT_EQ(starts(), 1) << "asks first, since no member has won on normal";
  ui.Click("DialogFrame/OKButton");
  EXPECT_EQ(starts(), 2);
}

TEST_F(MissionScreens, ATeamShowsHowOftenItsMembersHaveWon) {
  Room(401, 2, {2, 1, 0});
  EXPECT_EQ(ui.Text("Place#2/ModeInfoLabel"), "Lv.7   Won: 2 / 1 / 0");
  const PROTO_ROLEABSTRACT::stRoleAbstract about{
      .RoleName = "Okafor", .Level = 7, .pve_count_d1 = 5, .pve_count_d2 = 3};
  OtherRoles::Ins().AddRoleAbstract("2", &about);
  // Sends the same team again with empty PveFightCount lists. The label then falls back on the
  // counts in the role's abstract, where the third one isn't set and shows as 0.
  TSM_TEAM_INFO team = *MatchDatas::Ins().mTeamInfodata;
  for (stTeamMember& one : team.Members) one.PveFightCount.clear();
  ui.Receive(std::move(team));
  EXPECT_EQ(ui.Text("Place#2/ModeInfoLabel"), "Lv.7   Won: 5 / 3 / 0") << "other servers only count them together";
}

TEST_F(MissionScreens, TheCountdownStartsNothingThatMayBeTooHard) {
  Room(403, 5, {2, 0, 0});
  // Long enough for the countdown of a full and ready team to run out. Its end must lead to the
  // same question as a tap on the start button, not round it.
  ui.Step(21);
  EXPECT_TRUE(ui.Shown("DialogFrame")) << "the captain is asked";
  const auto isStart = [](const auto& one) { return one.Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER); };
  EXPECT_EQ(std::ranges::count_if(ui.sent, isStart), 0);
}

// Cards that rewards have brought for this mission and difficulty.
TEST_F(MissionScreens, NamesTheCardsThatCountInItAlone) {
  // Silver and Drops count in mode 5, on difficulty 1 and 2. Sold is for mode 4, and
  // StdmobilizationPve lists it, which keeps it out of the text.
  const TestTables tables(
      {{&StdDouble::kClass, "ID describe Pattern1 difficulty1\n10001 Silver 5 1\n10002 Drops 5 2\n100001 Sold 4 0\n"},
       {&StdmobilizationPve::kClass, "ID StdDoubleID\n1 100001\n"}});
  ui.Receive(PROTO_DOUBLE_REWARD::TSM_DOUBLE_REWARD{.double_list = {{.card_id = 10001, .count = 3},
                                                                    {.card_id = 10002, .count = 1},
                                                                    {.card_id = 100001, .count = 1}}});
  using enum EMatchMode;
  EXPECT_EQ(PVEBattleSellUILogic::Further(EMatchModePVEDefend, 1), "Silver: 3");
  EXPECT_EQ(PVEBattleSellUILogic::Further(EMatchModePVEDefend, 2), "Drops: 1");
  EXPECT_EQ(PVEBattleSellUILogic::Further(EMatchModePVEEscort, 1), "") << "the button shows the one that was bought";
}

TEST_F(MissionScreens, ASurpriseHasACardIfTheCalendarAnnouncesOne) {
  // The table has a row for mode 99 only, so kConvoy, though open, gets no card at first.
  const TestTables tables({{&StdPveMode::kClass, "id name bg IsInBattle\n99 ID_OK melee 1\n"}},
                          TestTables::Others::OfTheGame);
  UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ModeNameLabel"));
  // OpenModel is the same as in the fixture's message, so the card can only come from the entry in
  // DayModel.
  ui.Receive(TSM_TEAM_PVEMODEL{.Model = 0, .DayModel = {{.DayID = 7, .Model = kConvoy}}, .OpenModel = {kConvoy}});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ModeNameLabel"), "Surprise");
  EXPECT_TRUE(ui.Find("UI_ModeTexture")->Get<engine::Picture>()->texture);
  EXPECT_FALSE(ui.Shown("StartButton"));
}

TEST_F(MissionScreens, ShowsRewardsOfOtherServersAndTables) {
  // The drops are pairs of item and count. 99999 isn't an item of the tables and is skipped, so
  // 1001 with its count of 3 comes first.
  const TestTables tables(
      {{&StdPveMode::kClass,
        "id name bg sbg IsInBattle Difficulty1Drop\n4 ID_OK melee melee 1 99999|1,1001|3,1000|10\n"}},
      TestTables::Others::OfTheGame);
  PVEDataManager::Ins().PveDataDic.clear();  // the server doesn't count this mode's battles
  Enter();
  EXPECT_TRUE(ui.Shown("Each"));
  EXPECT_EQ(ui.Text("BestPublicItem/ItemCount"), "3") << "the first one that the tables have";
}

TEST_F(MissionScreens, LooksGood) {
  ui.Pictures("missions", [this] {
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ui.Step(0.5);
  });
  ui.Pictures("mission", [this] { Enter(); });
  ui.Pictures("mission-done", [this] {  // without rewards left today, and without fuel
    // All 3 of 3 battles are used, and the third tab takes 12 where only 10 were paid in.
    Runs(3, {1, 1, 1});
    Enter();
    ui.Click("CommonTabItem#3");
    ui.Step(0.5);
  });
  ui.Pictures("mission-cards", [this] {
    Enter();
    ui.Click("FightReadobj");
    ui.Step(0.5);
  });
  ui.Pictures("mission-card-held", [this] {
    ui.Receive(PROTO_DOUBLE_REWARD::TSM_DOUBLE_REWARD{.double_list = {{.card_id = 100002, .count = 1}}});
    Enter();
    ui.Click("FightReadobj");
    ui.Step(0.5);
  });
  ui.Pictures("mission-card", [this] { Enter(); });
  ui.Pictures("missions-locked", [this] {
    FunctionUnlockManager::Init(3);
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ui.Step(0.5);
  });
  // Twelve victories put a number of two digits into the members' labels.
  ui.Pictures("mission-room", [this] { Room(402, 3, {12, 3, 0}); });
}

}  // namespace
