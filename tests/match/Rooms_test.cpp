// Custom rooms: searching for one, and several battles in it.
#include "battle/arena/BattleReportDataManager.h"
#include "engine/ui/controls/input_field.h"
#include "localserver/match/Teams.h"
#include "match/custom_room/CustomTeamItem.h"
#include "match/custom_room/FreedomCreateRoomUILogic.h"
#include "match/custom_room/FreedomModeRoomListUILogic.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/RoomRules.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "state/match/custom_room/CustomRoomRequests.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/social/chat/ChatLink.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/Players.h"
#include "tests/rig/TestTables.h"

#include <algorithm>
#include <utility>

namespace {

using namespace PROTO_TEAM;

// ---- a list of sixty rooms

struct RoomList : testing::Test {
  // Makes the account, the role and the rooms directly on the server before the game logs in, so
  // the game finds a player of level 3 and a full list from its first request. The wait at the end
  // is for the server's answer, the step after it for the drawing.
  RoomList() {
    rig.World().lobby.Do("a player of the third rank", [&] {
      localserver::Lobby& lobby = rig.World().lobby;
      localserver::Player ann = lobby.Of(lobby.Part<localserver::Accounts>().Login("Ann", "secret of Ann"));
      lobby.CreateRole(ann, "Ann");
      ann.SetLevel(3);
      lobby.Part<localserver::Teams>().MakeUpRooms(60);
    });
    rig.Login("Ann");
    rig.Click("PlayButton");
    rig.Step(0.5);
    rig.Click("RoomGameButton");
    EXPECT_TRUE(rig.Until([&] { return rig.Shown("RoomItem"); }));
    rig.Step(0.5);
  }
  // Counts by name, from RoomItem#1 up to the first number that isn't there, so it relies on the
  // rows being numbered without gaps.
  int Rows() const {
    int rows = 0;
    while (rig.Find(Format("RoomItem#{0}", rows + 1))) ++rows;
    return rows;
  }
  std::string Cell(int row, const char* label) const { return rig.Text(Format("RoomItem#{0}/{1}", row, label)); }
  // Checks the rows of all pages. Returns the number of rooms.
  int CheckAll(const std::function<bool(int row)>& good) {
    // Starts at the page that is open and only ever turns to the right. The total is right only if
    // the list stands on its first page, as it has to after each change of a filter.
    int rooms = 0;
    // The step after the click gives the next page time to appear before its label is read.
    for (std::string last;; rig.Click("RightSprite"), rig.Step(0.2)) {
      const std::string page = rig.Text("PageLabel");
      // Stores the new label and compares it with the one before. If a click hasn't turned the
      // page, the test fails here instead of looping forever. An empty label fails on the first
      // pass already, since last begins empty.
      if (std::exchange(last, page) == page) {
        ADD_FAILURE() << "the list stays on page " << page;
        return rooms;
      }
      for (int row = 1; row <= Rows(); ++row, ++rooms) EXPECT_TRUE(good(row)) << "page " << page << ", row " << row;
      // "2/5" gives "2" and "5" and goes on; "5/5" ends the loop. Without a slash, npos + 1 wraps
      // round to 0, both halves are the whole text, and the loop ends after this page.
      const std::size_t slash = page.find('/');
      if (page.substr(0, slash) == page.substr(slash + 1)) return rooms;
    }
  }
  // Opens the menu under a column title and picks an entry. Entries count from 0, so
  // Choose("GTID", 1) takes the second one.
  void Choose(const char* title, int entry) {
    rig.Click(title);
    rig.Step(0.2);
    rig.Click(Format("FreedomRoom_{0}", entry));
    rig.Step(0.2);
  }
  LobbyRig rig;
};

TEST_F(RoomList, EveryFilterPageAndRefusal) {
  EXPECT_EQ(CheckAll([](int) { return true; }), 40) << "the number of rooms in the request";
  rig.Click("RefreshButton");
  // A refresh asks for more rooms: the game then holds 50 instead of 40, still fewer than the 60
  // that were made. The data is there before the screen, so one more step follows.
  EXPECT_TRUE(rig.Until([&] { return FreedomModeDataManager::Ins().ListFreeRoomData.size() == 50; }));
  rig.Step(0.2);

  // Entry 1 keeps the rooms with a lock and entry 2 those without. Together they must give all 50,
  // so no room may be lost or counted twice.
  Choose("GTID", 1);
  const int locked = CheckAll([&](int row) { return rig.Shown(Format("RoomItem#{0}/LockSprite", row)); });
  Choose("GTID", 2);
  const int open = CheckAll([&](int row) { return !rig.Shown(Format("RoomItem#{0}/LockSprite", row)); });
  EXPECT_GT(locked, 5);
  EXPECT_EQ(locked + open, 50);
  Choose("GTMapName", 2);
  EXPECT_EQ(rig.Text("GTID"), "All") << "only one filter is active at a time";
  // The title shows the chosen entry, so its text serves as the expected value for each row, and
  // the test needs no map names of its own.
  const std::string map = rig.Text("GTMapName");
  EXPECT_GT(CheckAll([&](int row) { return Cell(row, "RIMapNameLabel") == map; }), 5);
  Choose("GTMode", 4);
  const std::string rules = rig.Text("GTMode");
  EXPECT_GT(CheckAll([&](int row) { return Cell(row, "RIFightModeLabel") == rules; }), 5);
  // A room in a battle must not offer to join. Only the hidden button is checked for these rows,
  // along with the label of the state.
  Choose("GTStatue", 2);
  EXPECT_GT(CheckAll([&](int row) {
              return Cell(row, "RIFightStateLabel") == "Fighting" &&
                     !rig.Shown(Format("RoomItem#{0}/RIJoinButton", row));
            }),
            0);
  // Goes back to the first entry, so that the search by name isn't narrowed by the state as well.
  Choose("GTStatue", 0);

  rig.Type("mNameInput", "Okafor");
  rig.Click("FindButton");
  rig.Step(0.3);
  EXPECT_GT(CheckAll([&](int row) { return Cell(row, "RIRoomNameLabel").find("Okafor") != std::string::npos; }), 5);

  // Refusals: unknown numbers, wrong passwords, full rooms and rooms in a battle.
  const auto ask = [&](std::uint32_t room, const char* password) {
    // The toast is read by its frame, so an old one that still shows would be taken for the answer
    // to this request.
    rig.Step(2);  // the last toast has disappeared
    EnterRoom({.RoomID = room}, password);
    rig.Step(0.6);
    return rig.Text("ToastFrame");
  };
  EXPECT_EQ(ask(999, ""), "There is no room with this number");
  // Room 3 has the password 12, as the successful entry below shows; 21 has the same digits in the
  // wrong order.
  EXPECT_EQ(ask(3, "21"), "That isn’t the room’s password");
  EXPECT_EQ(ask(20, ""), "The team is looking for a battle or fighting");
  EXPECT_EQ(ask(8, ""), "The team is full");
  EnterRoom({.RoomID = 3}, "12");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("FreedomRoomFrame"); }));
  const auto* team = rig.World().lobby.Part<localserver::Teams>().Of(rig.Player().role);
  ASSERT_TRUE(team);
  // The game and the server are compared directly: the id in the client's data against the team
  // that the server's lobby keeps for this role.
  EXPECT_EQ(FreedomModeDataManager::Ins().team->TeamID, team->id) << "their voice chat needs the same id";
  // Four billion still fits into 32 bits, so such a number can arrive in a message. The result
  // must be capped before anything is allocated for it.
  EXPECT_LT(RoomSeats(CAMP_BULE, 4'000'000'000, 5).size(), 100u)
      << "an invalid record must not create billions of seats";
}

// ---- the screens, with screenshots

struct RoomScreens : testing::Test {
  // The player is role 1, the same id that Enter() gives to the first member. The two vehicle ids
  // follow each other, because Enter() picks them with 110024 + i % 2.
  RoomScreens() {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().Name = "Steel Fox";
    for (const std::uint32_t id : {110024u, 110025u}) {
      PROTO_VEHICLE::TSM_VEHICLE_ADD vehicle;
      vehicle.Vehicle.Make() = {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1};
      ui.Receive(std::move(vehicle));
    }
  }
  // Derives a varied but repeatable room from its number. Number 12 is even, has the password mark
  // since 12 % 3 is 0, uses battle mode 1 and isn't fighting. Number 4 fights, since 4 % 5 is 4.
  // The battle id is set in each case, even for rooms that don't fight.
  static TCUSTOMTEAM Room(std::uint32_t number, std::uint32_t map, std::uint32_t seats) {
    return {.TeamMatchModeID = map,
            .TeamID = number,
            .TeamName = number % 2 ? "Steel Fox’s room" : "HammerAmber99x’s room",
            .TeamMapID = 2,
            .BattleMode = 1 + number % 4,
            .bWarchWar = true,
            .Password = number % 3 ? "" : "*",
            .TeamStatus = number % 5 == 4,
            .TeamFightRoleCount = 3,
            .TeamFightRoleCountMax = seats,
            .TeamWatchRoleCount = 1,
            .TeamWatchRoleCountMax = 10,
            .CaptainID = "1",
            .fightInfo = TFightInfo{.fighting = number % 5 == 4 ? 2u : 0u, .fightBattleID = "b"}};
  }
  // Puts the player into room 12 with the given members; the last two digits of the map are its
  // seats, so 208 gives 8. As owner the player is captain, otherwise role 2 is.
  void Enter(bool owner, std::uint32_t map, std::uint32_t members) {
    TSM_TEAM_CUSTOM_INFO info{.TeamInfo = Room(12, map, map % 100)};
    constexpr const char* kNames[] = {"Steel Fox", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸"};
    // Each fifth member watches, the others alternate between sides 0 and 1, with i / 2 as their
    // seat. Five members give seats 0 and 1 on both sides and one viewer on seat 0. Members with
    // odd i are ready, so the player isn't, and each fourth one has no vehicle yet.
    for (std::uint32_t i = 0; i < members; ++i) {
      const std::string role = std::to_string(i == 0 ? 1 : i + 1);
      const PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = kNames[i % 5], .online = 1, .Level = 4};
      OtherRoles::Ins().AddRoleAbstract(role, &about);
      info.Members.push_back({.MemberID = role,
                              .VehicleID = i % 4 == 3 ? 0u : 110024u + i % 2,
                              .VehicleRank = 1,
                              .IsCaptain = owner ? i == 0 : i == 1,
                              .IsReady = i % 2,
                              .VehicleScore = 600,
                              .unGroup = i % 5 == 4 ? 2 : i % 2,
                              .UMemberID = i % 5 == 4 ? i / 5 : i / 2});
    }
    ui.Receive(std::move(info));
    ui.Step(0.5);
  }
  PlayerRig ui;
};

TEST_F(RoomScreens, TheOwnerStartsMembersDeclareReadyAndSpectatorsWatch) {
  Enter(true, 208, 5);
  // Sides and seats count from 0 in the message but the items from 1, so the fourth item asks for
  // slot 3. Only slots 0 and 1 of this side are taken.
  ui.Click("BTeamProfile#4");  // a free seat
  const auto moved = ui.Sent<TCM_TEAM_CHANGE_GROUP>();
  ASSERT_TRUE(moved);
  EXPECT_EQ(moved->joinGroupID, 0u);
  EXPECT_EQ(moved->joinSlot, 3u);
  // The rights move at once with the captain: the start button turns into the ready button, and
  // the settings disappear.
  ui.Receive(TSM_TEAM_CAPTAIN_CHG{.MemberID = "2", .MatchMode = 8});
  EXPECT_EQ(ui.Text("StarFightButton"), "Ready");
  EXPECT_FALSE(ui.Shown("RoomSetingButton"));
  // Changes a copy of the player's own record and sends it back as the server would, since the
  // screen follows only the server's word on seats.
  stTeamMember own = *FreedomModeDataManager::Ins().team.Own();
  own.unGroup = 2;
  own.UMemberID = 4;
  ui.Receive(TSM_TEAM_CHANGE_GROUP{.Members = own});
  EXPECT_TRUE(ui.Shown("Watching"));
  EXPECT_FALSE(ui.Shown("StarFightButton"));
  ui.Click("SpectatorButton");
  ui.Step(0.5);
  // Item 5 is seat 4, the one the player has just been given.
  ui.Click("watchItem#5");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("SubWatchUI/Window")) << "a tap on the own seat does nothing";
  // A second room, now with the player alone. One side is empty, which bots can fill.
  Enter(true, 208, 1);
  EXPECT_EQ(ui.Text("StartHint"), "Bots drive for the empty side");
  own = *FreedomModeDataManager::Ins().team.Own();
  // With the only member among the viewers, both sides are empty, and the hint must change from
  // bots to the missing player.
  own.unGroup = CAMP_WATCH;
  ui.Receive(TSM_TEAM_CHANGE_GROUP{.Members = own});
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("StartHint"), "A player must take a seat first");
}

TEST_F(RoomScreens, TheServerDecidesWhetherAllAreReady) {
  Enter(true, 208, 3);  // the third one isn't
  ui.Click("StarFightButton");
  // The last message must be the start itself: the game neither asks nor refuses on its own,
  // though role 3 isn't ready.
  EXPECT_TRUE(ui.sent.back().Is(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER));
}

TEST_F(RoomScreens, TheListOffersEachMapOfTheTableOnce) {
  // Ford stands in the table twice, for 8 and for 12 players. The menu must merge both, which
  // leaves Ford as entry 1, Ridge as entry 2 and no entry 3.
  const TestTables tables({{&StdCustomMatchConfig::kClass, "ID mapName Teamsize\n1 Ford 8\n2 Ridge 8\n3 Ford 12\n"}},
                          TestTables::Others::OfTheGame);
  UISubsystem::PushUIPlugin<FreedomModeRoomListUILogic>();
  ui.Step(0.5);
  ui.Receive(TSM_TEAM_CUSTOM_LIST{.TeamInfo = {Room(1, 1, 8), Room(2, 2, 8), Room(3, 3, 12)}});
  ui.Click("GTMapName");
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("FreedomRoom_3"));
  // The one entry has to find rooms on both rows of the table: rooms 1 and 3 stay, and room 2 on
  // Ridge goes.
  ui.Click("FreedomRoom_1");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("RoomItem#1/RIMapNameLabel"), "Ford");
  EXPECT_EQ(ui.Text("RoomItem#2/RIMapNameLabel"), "Ford");
  EXPECT_FALSE(ui.Shown("RoomItem#3"));
}

// Other servers may pass each line on to the side that it names.
TEST_F(RoomScreens, ALineSaysWhichSideItIsFor) {
  Enter(true, 208, 5);
  // Sends a line and returns the side it names, or -1 if nothing was sent. Clearing first makes
  // sure that the answer belongs to this line.
  const auto readers = [this] {
    ui.sent.clear();
    ui.Type("NormalInput", "left ford?");
    ui.Click("SendButton");
    const auto line = ui.Sent<TCM_CHAT_TEAM>();
    return line ? int(line->unShowGroup) : -1;
  };
  stTeamMember own = *FreedomModeDataManager::Ins().team.Own();
  // Seat 4 is free on each side when five have entered. Wherever the player goes, somebody else is
  // there: role 3 on side 0, roles 2 and 4 on side 1, role 5 among the viewers. So no line is held
  // back for want of readers.
  for (const CampGroup group : {CAMP_RED, CAMP_BULE, CAMP_WATCH}) {
    own.unGroup = group;
    own.UMemberID = 4;
    ui.Receive(TSM_TEAM_CHANGE_GROUP{.Members = own});
    EXPECT_EQ(readers(), group);
  }
  // The button switches from the own side to everybody.
  ui.Click("ChannelButton");
  EXPECT_EQ(readers(), CAMP_ALL);
}

TEST_F(RoomScreens, InADuelPlayersLearnThatNobodyReadsALineToTheirSide) {
  // Two members sit on opposite sides, so each is alone on theirs.
  Enter(true, 208, 2);
  ui.Type("NormalInput", "ready?");
  ui.Click("SendButton");
  EXPECT_EQ(ui.Text("ToastFrame"), "Nobody else on your side can read this");
  EXPECT_FALSE(ui.Sent<TCM_CHAT_TEAM>());
  ui.Click("ChannelButton");
  // Nothing is typed again: the refused line must still be in the input, and the switch of the
  // channel must not clear it.
  ui.Click("SendButton");
  const auto line = ui.Sent<TCM_CHAT_TEAM>();
  ASSERT_TRUE(line);
  EXPECT_EQ(line->TextContent, "ready?");
}

TEST_F(RoomScreens, ALinkAsksForThePasswordThatTheRoomHas) {
  GlobalDatas::Datas().SetMilitaryrank(3);
  FunctionUnlockManager::Init(3);
  ChatLink::Follow({"FRYQ", "299", "6", ""});
  EXPECT_TRUE(ui.Sent<TCM_TEAM_JOIN>()) << "it has none";
  ui.sent.clear();
  // The mark in the last field makes the game ask before it sends anything. The second field comes
  // back as Token and the third as InvitationRoleID, next to the password that was typed.
  ChatLink::Follow({"FRYQ", "300", "7", "*"});
  ui.Step(0.5);
  ui.Type("PasswordInput", "secret");
  ui.Click("SureButton");
  const auto request = ui.Sent<TCM_TEAM_JOIN>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->InvitationRoleID, "7");
  EXPECT_EQ(request->Token, 300u);
  EXPECT_EQ(request->Password, "secret");
  // Being in a room closes the password window. The next link then opens none, because the player
  // already has a team.
  Enter(false, 208, 2);
  EXPECT_FALSE(ui.Shown("FreedomModePasswordFrame"));
  ChatLink::Follow({"FRYQ", "301", "8", "*"});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("FreedomModePasswordFrame")) << "they must leave their team first";
}

TEST_F(RoomScreens, ARoomThatHasJustGotAPasswordAsksForIt) {
  // The list can be out of date: the player asks without a password, and the refusal 314 is the
  // first sign that one is needed. The window has to remember room 12 for the second request.
  EnterRoom({.RoomID = 12}, "");
  ui.Receive(TSM_TEAM_ERROR{.Error = 314});
  ui.Step(0.5);
  ASSERT_TRUE(ui.Shown("FreedomModePasswordFrame"));
  ui.sent.clear();
  ui.Type("PasswordInput", "7");
  ui.Click("SureButton");
  const auto request = ui.Sent<TCM_TEAM_CUSTOM_JOIN>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->TeamID, 12u);
  EXPECT_EQ(request->Password, "7");
  // The same error means something else once a password has been given: now it was wrong, and the
  // player is told so.
  ui.Receive(TSM_TEAM_ERROR{.Error = 314});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ToastFrame"), "That isn’t the room’s password");
  // Lets the toast about the password go, so that the next check reads the new one.
  ui.Step(2);
  ui.Receive(TSM_TEAM_ERROR{.Error = 313});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ToastFrame"), "There is no room with this number");
  EXPECT_FALSE(ui.Shown("FreedomModePasswordFrame")) << "the room has gone";
}

TEST_F(RoomScreens, NobodyIsInvitedIntoAFullRoom) {
  Enter(true, 208, 2);
  const auto invites = [this] { return ui.Find("InviteButton")->Get<engine::Button>()->IsEnabled(); };
  EXPECT_TRUE(invites());
  // With RoleNum 1 the two members, one on each side, fill the room. The button has to react to
  // changed settings, not just to people who come and go.
  ui.Receive(TSM_TEAM_CHANGE_CUSTOM{
      .RoomName = "Steel Fox", .Password = "", .RoleNum = 1, .MatchModeID = 208, .MapID = 2, .BattleMode = 1});
  EXPECT_FALSE(invites());
}

TEST_F(RoomScreens, WhoeverIsBackEarlySeesWhoStillFights) {
  Enter(true, 208, 2);
  // The first seat of the other side belongs to role 2. Its usual label is kept here, to check
  // that it comes back when the battle is over.
  const std::string vehicle = ui.Text("RTeamProfile#1/VehicleNameLabel");
  for (const bool fights : {true, false}) {
    // Only the state of the role changes and no team message arrives, so the seat has to notice
    // that by itself.
    OtherRoles::Ins().SetFight("2", fights ? 2 : 0);
    ui.Step(0.1);
    EXPECT_EQ(ui.Text("RTeamProfile#1/VehicleNameLabel"), fights ? "In battle" : vehicle);
  }
}

// The player accepts an invitation while they make a room, and leaves that team again.
TEST_F(RoomScreens, AnotherTeamKeepsTheChoicesForANewRoom) {
  UISubsystem::PushUIPlugin<FreedomModeRoomListUILogic>();
  ui.Step(0.5);
  UISubsystem::PushUIPlugin<FreedomCreateRoomUILogic>(nullptr, false);
  ui.Step(0.5);
  // A value that no fresh form would have: if it reaches the request at the end, the form was only
  // hidden and not built anew.
  ui.Type("PasInput", "77");
  TSM_TEAM_INFO team{.StdModeID = 101, .TeamID = "T1"};
  team.Members.push_back({.MemberID = "1", .VehicleID = 110024, .VehicleRank = 1, .IsCaptain = 1, .IsReady = 1});
  ui.Receive(std::move(team));
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("FreedomCreateRoomFrame"));
  // Stands for leaving the team. The form must come back without a tap, since the next click
  // already needs it.
  MatchDatas::Ins().mTeamInfodata.Clear();
  ui.Step(1);
  ui.Click("FreedomCreateRoomFrame/CreateButton");
  const auto request = ui.Sent<TCM_TEAM_CREATE_CUSTOM>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->Password, "77");
}

TEST_F(RoomScreens, SettingsBeginWithThoseOfTheRoom) {
  Enter(true, 412, 3);
  // These values differ from those that Enter() has set, such as 9 players instead of 12. The form
  // must start from the latest message, not from the room as it was on entry.
  ui.Receive(TSM_TEAM_CHANGE_CUSTOM{.RoomName = "Steel Fox’s room",
                                    .Password = "77",
                                    .RoleNum = 9,
                                    .MatchModeID = 412,
                                    .MapID = 4,
                                    .BattleMode = 3,
                                    .bWarchWar = false});
  ui.Click("RoomSetingButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MiniMapScrollView/SelectSprite")) << "the list begins at the room's map";
  // Confirms without touching anything, so each value in the request shows what the form began
  // with.
  ui.Click("FreedomCreateRoomFrame/CreateButton");
  const auto request = ui.Sent<TCM_TEAM_CHANGE_CUSTOM>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->Password, "77");
  EXPECT_EQ(request->RoleNum, 9u);
  EXPECT_EQ(request->MatchModeID, 412u);
  EXPECT_EQ(request->MapID, 4u);
  EXPECT_EQ(request->BattleMode, 3u);
  EXPECT_FALSE(request->bWarchWar);
}

TEST_F(RoomScreens, TheServerSaysHowManyMayWatch) {
  TSM_TEAM_CUSTOM_INFO info{.TeamInfo = Room(12, 208, 8)};
  info.TeamInfo.Make().TeamWatchRoleCountMax = 6;
  info.Members.push_back({.MemberID = "1", .VehicleID = 110024, .VehicleRank = 1, .IsCaptain = 1});
  ui.Receive(std::move(info));
  // The change of settings says only whether viewers are admitted, not how many. The 6 from the
  // room's record must survive being switched off and on again.
  for (const bool watched : {false, true}) {
    ui.Receive(TSM_TEAM_CHANGE_CUSTOM{
        .RoomName = "Steel Fox", .RoleNum = 8, .MatchModeID = 208, .MapID = 2, .BattleMode = 1, .bWarchWar = watched});
    ui.Step(0.5);
    EXPECT_NE(ui.Text("SpectatorButton").find(watched ? "0/6" : "0/0"), std::string::npos);
  }

  // Twenty viewers and nobody on a seat. Room() would allow 10, so the limit is raised to 20 here;
  // a form that assumed a fixed 10 would refuse to save.
  info = {.TeamInfo = Room(13, 208, 1)};
  info.TeamInfo.Make().TeamWatchRoleCountMax = 20;
  for (std::uint32_t i = 0; i < 20; ++i)
    info.Members.push_back(
        {.MemberID = std::to_string(i + 1), .IsCaptain = i == 0, .unGroup = CAMP_WATCH, .UMemberID = i});
  ui.Receive(std::move(info));
  ui.Step(0.5);
  ui.Click("RoomSetingButton");
  ui.Step(0.5);
  ui.Click("FreedomCreateRoomFrame/CreateButton");
  EXPECT_TRUE(ui.Sent<TCM_TEAM_CHANGE_CUSTOM>()) << "there is room for all of them";
}

TEST_F(RoomScreens, ARoomOnAnUnknownMapIsShown) {
  // Map 999 has no row in the tables. The room must open all the same and count its one member on
  // the first side.
  TSM_TEAM_CUSTOM_INFO info{.TeamInfo = Room(12, 999, 8)};
  info.Members.push_back({.MemberID = "1", .VehicleID = 110024, .VehicleRank = 1, .IsCaptain = 1});
  ui.Receive(std::move(info));
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("FightNumberTex"), "1 : 0");
}

TEST_F(RoomScreens, NothingIsLeftOfExcludedViewersOrTheLastRoom) {
  // Three members are too few for a viewer, as the first one would be the fifth, so the window
  // shows its note for an empty list.
  Enter(true, 208, 3);
  ui.Click("SpectatorButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("WatchGrid/NoData"));
  // The new settings don't admit viewers, and the window that is open must close by itself.
  ui.Receive(TSM_TEAM_CHANGE_CUSTOM{
      .RoomName = "Steel Fox", .Password = "", .RoleNum = 8, .MatchModeID = 208, .MapID = 2, .BattleMode = 1});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("SubWatchUI/Window"));

  const auto typed = [this] { return ui.Find("NormalInput")->Get<engine::InputField>()->Value(); };
  ui.Type("NormalInput", "left fo");
  EXPECT_EQ(typed(), "left fo");
  // Leaves the room with a half-written line in the chat. The step lets the screen notice that
  // before the next room arrives.
  FreedomModeDataManager::Ins().team.Clear();
  ui.Step(0.5);
  TSM_TEAM_CUSTOM_INFO another{.TeamInfo = Room(13, 208, 8)};
  another.Members.push_back({.MemberID = "1", .VehicleID = 110024, .VehicleRank = 1});
  ui.Receive(std::move(another));
  ui.Step(0.5);
  EXPECT_EQ(typed(), "");
}

TEST_F(RoomScreens, WhoWasReadyLearnsThatTheSettingsHaveChanged) {
  Enter(false, 208, 3);
  // Enter() leaves the player unready, and only somebody who was ready has something to lose by
  // new settings.
  ui.Receive(TSM_TEAM_READY{.MemberID = "1", .MatchMode = 8, .IsReady = 1});
  ui.Receive(TSM_TEAM_CHANGE_CUSTOM{
      .RoomName = "Okafor", .Password = "", .RoleNum = 8, .MatchModeID = 408, .MapID = 4, .BattleMode = 1});
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("ToastFrame"), "The room’s settings have changed: get ready again");
}

TEST_F(RoomScreens, TheOpenListOfViewersShowsWhoIsAway) {
  Enter(true, 208, 5);
  ui.Click("SpectatorButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("watchItem#1/VehicleNameLabel"));
  // Role 5 is the only viewer and thus item 1. The list is already open, so the row must update
  // without being opened again.
  OtherRoles::Ins().SetOnline("5", false);
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("watchItem#1/VehicleNameLabel"));
}

TEST_F(RoomScreens, RoomsThatNameABattleBeforeItBeginsCanBeJoined) {
  UISubsystem::PushUIPlugin<FreedomModeRoomListUILogic>();
  ui.Step(0.5);
  // Room 1 has a battle id although its fighting count is 0. Only the count may decide between
  // joining and watching.
  ui.Receive(TSM_TEAM_CUSTOM_LIST{.TeamInfo = {Room(1, 208, 8)}});
  ui.Step(0.2);
  EXPECT_TRUE(ui.Shown("RIJoinButton"));
  EXPECT_FALSE(ui.Shown("RIWatchButton"));
}

TEST_F(RoomScreens, LookGood) {
  // An empty list, a single room and more than one screenful; the largest one also has its menu
  // open.
  for (const int rooms : {0, 1, 17})
    ui.Pictures(Format("rooms-{0}", rooms), [&] {
      UISubsystem::PushUIPlugin<FreedomModeRoomListUILogic>();
      ui.Step(0.5);
      TSM_TEAM_CUSTOM_LIST list;
      for (int i = 1; i <= rooms; ++i) list.TeamInfo.push_back(Room(std::uint32_t(i), i % 2 ? 208 : 612, 8));
      ui.Receive(std::move(list));
      if (rooms == 17) ui.Click("GTMapName");
    });
  ui.Pictures("new-room", [&] {
    UISubsystem::PushUIPlugin<FreedomCreateRoomUILogic>(nullptr, false);
    ui.Step(0.5);
  });
  ui.Pictures("password", [&] {
    UISubsystem::PushUIPlugin("FreedomRoomPaswordUILogic", RoomDoor{.RoomID = 1});
    ui.Step(0.5);
  });
  // A lone owner, a full room of 12 against 12, and a plain member among seven.
  for (const auto& [owner, map, members] :
       {std::tuple(true, 208u, 1u), std::tuple(true, 212u, 24u), std::tuple(false, 608u, 7u)})
    ui.Pictures(Format("room-{0}-{1}", members, owner ? "owner" : "member"),
                [&, owner = owner, map = map, members = members] {
                  Enter(owner, map, members);
                  // The line comes from role 3, who exists only in the larger rooms.
                  if (members > 1)
                    ui.Receive(TSM_CHAT_TEAM{
                        .RoleID = "3", .TextContent = "Who takes the left ford?", .MatchMode = 8, .unShowGroup = 3});
                });
  ui.Pictures("guests", [&] {
    // Among twelve members the fifth and the tenth are viewers, so the window has two rows.
    Enter(true, 208, 12);
    ui.Click("SpectatorButton");
    ui.Step(0.5);
  });
}

TEST_F(RoomScreens, AMembersMenuShowsTheirTitle) {
  ui.Pictures("room-menu", [&] {
    Enter(true, 208, 5);
    const PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = "Okafor", .Level = 4, .title = 110};
    // Added after Enter(), which stores its own record for role 2, without a title.
    OtherRoles::Ins().AddRoleAbstract("2", &about);
    ui.Click("RTeamProfile#1");
    ui.Step(0.3);
    EXPECT_TRUE(ui.Shown("OperateBox/PreviewTitle"));
  });
}

// ---- several battles with four games

struct Evening : Players<4> {
  Evening() {
    // Registered before EnterLobby(), so that it is there when the games get their roles.
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(3);
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
  }
  // Each game has data of its own, so the id must be read inside In() of the game that is meant.
  localserver::RoleId Role(std::size_t game) {
    return localserver::RoleOf(games[game].In([] { return GlobalDatas::Datas().Uid; }));
  }
  // Looks at the server's side, where a change counts, and returns null for a player without a
  // team. The pointer leads into the list of members, so call this again after each change instead
  // of keeping it.
  const localserver::Teams::Member* Member(std::size_t game) {
    const localserver::RoleId role = Role(game);
    const auto* team = server.world.lobby.Part<localserver::Teams>().Of(role);
    if (!team) return nullptr;
    const auto member = std::ranges::find(team->members, role, &localserver::Teams::Member::role);
    return member == team->members.end() ? nullptr : &*member;
  }
  // Not for the owner, whose button of the same name starts the battle. Returns once the server
  // has noted it, so that the owner can start right after.
  void Ready(std::size_t game) {
    PressIn(game, "StarFightButton");
    EXPECT_TRUE(Until([&] { return Member(game) && Member(game)->ready; }));
  }
  // The quick join names no room, so the owner's room has to exist before anybody calls this.
  void Join(std::size_t game) {
    for (const char* button : {"PlayButton", "RoomGameButton", "FastJoinButton"}) PressIn(game, button);
    EXPECT_TRUE(Until([&] { return Shows(games[game], "FreedomRoomFrame"); }));
  }
};

// Two players fight and one watches; a fourth one joins for the next battle. After each battle all are back in the
// room.
TEST_F(Evening, TwoFightOneWatchesAndOneJoinsTheNextBattle) {
  constexpr std::size_t kOwner = 0, kRival = 1, kGuest = 2, kLate = 3;
  EnterLobby();
  // CreateButton comes twice: the one in the list opens the form, the one on the form makes the
  // room.
  for (const char* button : {"PlayButton", "RoomGameButton", "CreateButton", "CreateButton", "OKButton"})
    PressIn(kOwner, button);
  ASSERT_TRUE(Until([&] { return Shows(games[kOwner], "FreedomRoomFrame"); }));
  Join(kRival);
  Join(kGuest);
  for (const char* button : {"SpectatorButton", "TempItem_0"}) PressIn(kGuest, button);
  ASSERT_TRUE(Until([&] { return Member(kGuest)->side == CAMP_WATCH; }));
  PressIn(kGuest, "CloseButton");
  // The second player must have been put opposite the first, or the battle below would need
  // computer players.
  EXPECT_NE(Member(kOwner)->side, Member(kRival)->side);

  for (int round = 0; round < 2; ++round) {
    SCOPED_TRACE(round);
    // Read anew in each round, so that both battles are checked for a reward of their own.
    const std::int64_t silver = Silver();
    std::vector<std::size_t> fighters{kOwner, kRival}, all{kOwner, kRival, kGuest};
    if (round == 1) {
      Join(kLate);
      for (std::vector<std::size_t>* list : {&fighters, &all}) list->push_back(kLate);
    }
    // The owner doesn't declare ready; their press on the same button is the start and has to come
    // last.
    for (const std::size_t game : fighters)
      if (game != kOwner) Ready(game);
    PressIn(kOwner, "StarFightButton");
    for (const std::size_t game : all) ASSERT_TRUE(Until([&] { return Fighting(games[game]); })) << game;
    localserver::Battle& battle = SeatOf(games[kOwner]).battle;
    // Compares addresses: all fighters must sit in one battle, not in equal ones.
    for (const std::size_t game : fighters) EXPECT_EQ(&SeatOf(games[game]).battle, &battle);
    // In the second round three players make uneven sides, two against one, and still no bot may
    // join.
    EXPECT_EQ(battle.Seats().size(), fighters.size()) << "no computer players if there are players on both sides";
    EXPECT_TRUE(games[kGuest].In([] { return GlobalDatas::Datas().IsLookBattle; }));
    // The server must not list the viewer among the fighters of a battle.
    EXPECT_FALSE(server.world.lobby.Part<localserver::Fights>().battles.Of(
        games[kGuest].In([] { return GlobalDatas::Datas().Uid; })));
    for (const std::size_t game : fighters) SeatOf(games[game]).orders = 5;  // as if they had driven
    Run(2);
    games[kOwner].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
    // Only the fighters leave by a button; the guest has to get back to the room without one.
    for (const std::size_t game : fighters) PressIn(game, "QuitBtn");
    for (const std::size_t game : all)
      ASSERT_TRUE(Until([&] { return Shows(games[game], "FreedomRoomFrame"); })) << game;
    EXPECT_EQ(Silver(), silver) << "battles in rooms aren't rewarded";
    // Ready() waits for this flag, so one left over from the first round would let the second go
    // on before the server has heard anything.
    for (const std::size_t game : all) EXPECT_FALSE(Member(game)->ready);
  }
}

template <std::size_t kPlayers> struct OfRankThree : Players<kPlayers> {
  OfRankThree() {
    // The base class depends on the template parameter, so its member is found only through
    // this->.
    this->server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(3);
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);
    });
  }
};

using Alone = OfRankThree<1>;
using TwoOfRankThree = OfRankThree<2>;

TEST_F(TwoOfRankThree, WhoKnowsThePasswordCanStillWatchTheBattle) {
  EnterLobby();
  games[0].In([] {
    // The row of the map supplies the team mode and the first rules it allows, so the request
    // stays valid if the table changes.
    const auto* map = GetMetaData<StdCustomMatchConfig>(208);
    NetSubsystem::Send(TCM_TEAM_CREATE_CUSTOM{.RoomName = "Steel Fox",
                                              .Password = "secret",
                                              .TeamModeID = std::uint32_t(map->StdTeamModeid),
                                              .RoleNum = 1,
                                              .MatchModeID = 208,
                                              .BattleMode = std::uint32_t(RulesOf(*map).front().id),
                                              .bWarchWar = true});
  });
  // Nobody else is in the room, so the battle begins at once, and the second player finds it
  // already running.
  PressIn(0, "StarFightButton");
  ASSERT_TRUE(Until([this] { return Fighting(games[0]); }));
  for (const char* button : {"PlayButton", "RoomGameButton", "RIWatchButton"}) PressIn(1, button);
  ASSERT_TRUE(Until([this] { return Shows(games[1], "FreedomModePasswordFrame"); }));
  // Takes the room's number from the second game's own list, as that game knows nothing else about
  // the room.
  games[1].In([] { EnterRoom({.RoomID = FreedomModeDataManager::Ins().ListFreeRoomData.at(0)->TeamID}, "secret"); });
  ASSERT_TRUE(Until([this] { return Fighting(games[1]); }));
  EXPECT_TRUE(games[1].In([] { return GlobalDatas::Datas().IsLookBattle; }));
}

TEST_F(Alone, AnOwnerWithoutOpponentsFightsAgainstTheComputer) {
  EnterLobby();
  for (const char* button :
       {"PlayButton", "RoomGameButton", "CreateButton", "CreateButton", "OKButton", "StarFightButton"})
    Press(button);
  ASSERT_TRUE(Until([this] { return Fighting(games[0]); }));
  const auto& seats = SeatOf(games[0]).battle.Seats();
  // One seat for the owner and one for the computer, which fills the empty side with a single
  // opponent. A seat without a role is the computer's.
  ASSERT_EQ(seats.size(), 2u);
  EXPECT_TRUE(seats[1].role.empty());
  EXPECT_NE(seats[1].camp, seats[0].camp);
}

}  // namespace
