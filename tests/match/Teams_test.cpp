// Teams: the server's data, and what the members' games make of its messages.
#include "localserver/match/Teams.h"

#include "base/BBCodeHelper.h"
#include "localserver/match/Calendar.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/access.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/chat/ChatLink.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <algorithm>
#include <deque>
#include <random>
#include <set>

namespace {

using namespace localserver;
using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

// A client without a game, which stores its team as a game does.
struct Friend {
  // Roles are numbered in the order of construction and not by this number, which only makes the
  // name. In the random test Player0 is role 1.
  Friend(World& world, int number) : client(world, "Player" + std::to_string(number)) {
    world.lobby.Do("a rank for teams and rooms, and more vehicles", [&] {
      // The client that has just joined is the last one online, so friends have to be constructed
      // one after another for the rank and vehicles to reach the right player.
      const Player player = world.lobby.Online().back();
      player.SetLevel(3);
      player.db.Run("UPDATE role_facts SET guide = 201502 WHERE role = ?", player.role);
      for (const std::uint32_t vehicle : {110025u, 110030u}) Garage::Add(player, vehicle);
    });
    // Lets the client take in what these changes sent before the test makes its first request.
    client.Settle();
  }

  // Tells whether the message held a T, not whether the team changed, so that Hear can chain the
  // types with || and stop at the first match. Types that FreedomModeDataManager accepts go to
  // rooms. The others go to the room's team if there is one, or else to the ordinary team, since
  // both kinds share messages such as TSM_TEAM_DEL.
  template <class T> bool Apply(const MessageObject& message) {
    const auto record = message.Rec<T>();
    if (!record) return false;
    if constexpr (requires { rooms.Apply(*record); })
      rooms.Apply(*record);
    else
      (rooms.team ? rooms.team : team).Apply(*record);
    return true;
  }
  // Applies what has arrived since the last call, in the order of arrival. The index is kept, so
  // nothing is applied twice, which would add a member again. The stored team is only as recent as
  // the last call, so tests call this before they read it.
  void Hear() {
    for (; received < client.received.size(); ++received) {
      const MessageObject& one = client.received[received];
      if (one.CmdType != CMD_TYPE_SOCIAL_TEAM) continue;
      // After an exit, an expulsion or error 300 the player has no team. Both stores are emptied,
      // as these messages don't tell which kind it was.
      if (one.Cmd == SM_TEAM_EXIT || one.Cmd == SM_TEAM_EXPEL) Clear();
      if (const auto error = one.Rec<TSM_TEAM_ERROR>(); error && error->Error == 300) Clear();
      Apply<TSM_TEAM_INFO>(one) || Apply<TSM_TEAM_ADD>(one) || Apply<TSM_TEAM_DEL>(one) || Apply<TSM_TEAM_READY>(one) ||
          Apply<TSM_TEAM_CAPTAIN_CHG>(one) || Apply<TSM_TEAM_CHANGE_MODE>(one) || Apply<TSM_TEAM_CHANGE_VEHICLE>(one) ||
          Apply<TSM_TEAM_CUSTOM_INFO>(one) || Apply<TSM_TEAM_CHANGE_CUSTOM>(one) || Apply<TSM_TEAM_CHANGE_GROUP>(one);
    }
  }
  void Clear() {
    team.Clear();
    rooms.team.Clear();
  }
  // Joins the settings and the members, which are stored apart, into the shape of the server's
  // RoomInfoOf, so that the two can be compared as text.
  TSM_TEAM_CUSTOM_INFO Room() const { return {.TeamInfo = rooms.CurRoomInfo.record, .Members = rooms.team->Members}; }

  LobbyClient client;
  // An ordinary team is kept here, a custom room in rooms.team. Hear clears both together.
  TeamRecord team;
  FreedomModeDataManager rooms;
  std::size_t received = 0;
};

// What the members know of a room. They count its players themselves.
std::string Known(TSM_TEAM_CUSTOM_INFO info) {
  // Works on a copy and blanks what the two sides may hold differently: the status, the counts,
  // the captain's id and the data of the fight. The greatest number of spectators is blanked only
  // where nobody may watch. The rest must agree to the letter.
  TCUSTOMTEAM& room = info.TeamInfo.Make();
  room.TeamStatus = room.TeamFightRoleCount = room.TeamWatchRoleCount = 0;
  if (!room.bWarchWar) room.TeamWatchRoleCountMax = 0;
  room.CaptainID = "";
  room.fightInfo.reset();
  return proto::Describe(info);
}

struct TeamsTest : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  // Time moves only through Advance, which makes waits and limits exact. The order of the members
  // matters: the clock exists before the world and outlives it, and teams refers into the world.
  Clock::Stepped clock;
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  Teams& teams = world.lobby.Part<Teams>();
};

TEST_F(TeamsTest, AllMembersHaveTheServersTeamAfterRandomRequests) {
  constexpr int kPlayers = 12, kRequests = 20000;
  // A deque leaves its elements where they are when it grows, so a Friend needn't be movable.
  std::deque<Friend> players;
  for (int i = 0; i < kPlayers; ++i) players.emplace_back(world, i);
  // The fixed seed repeats the same requests on each run, so the number in a failure's message
  // leads back to the same request.
  std::mt19937 random(7);
  const auto any = [&](int below) { return int(random() % unsigned(below)); };
  const auto anybody = [&] { return std::to_string(1 + any(kPlayers)); };
  constexpr std::uint32_t kVehicles[] = {0, 110024, 110025, 110030, 5};
  // One generator serves both creating and changing a room, as the two records share these fields.
  // Some values are odd on purpose: one name in nine is a bare tag, and one map in eight is 9.
  const auto settings = [&]<class T>(T request) {
    constexpr std::uint32_t kMaps[] = {208, 412, 9};
    request.RoomName = any(9) ? "Ann’s room" : "[b]";
    request.Password = any(3) ? "" : "7";
    request.RoleNum = std::uint32_t(any(5));
    request.MatchModeID = kMaps[any(8) ? any(2) : 2];
    request.BattleMode = std::uint32_t(1 + any(5));
    request.bWarchWar = any(2);
    return request;
  };
  Battles& battles = world.lobby.Part<Fights>().battles;
  int teamsSeen = 0, roomsSeen = 0, guestsSeen = 0, fights = 0;
  for (int i = 0; i < kRequests; ++i) {
    LobbyClient& who = players[std::size_t(any(kPlayers))].client;
    // The numbers 27 to 29 fall to the default, so together with half of case 14 the start of a
    // battle is among the most frequent requests. Joins, readiness and changes of seats have
    // several cases too, because teams have to grow before they can fight.
    switch (any(30)) {
      case 0: who.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE); break;
      case 1: who.Send(TCM_TEAM_CREATE_2{.StdModeID = any(4) ? 101u : 5u}); break;
      case 2:
      case 3: who.Send(TCM_TEAM_INVITATION{.TargetRoles = {anybody(), anybody(), anybody()}}); break;
      case 4:
      case 5:
      case 6:
        who.Send(TCM_TEAM_JOIN{.InvitationRoleID = anybody(), .Token = 300, .Password = any(3) ? "" : "7"});
        break;
      case 7: who.Send(TCM_TEAM_EXPEL{.MemberID = anybody()}); break;
      case 8: who.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT); break;
      case 9: who.Send(TCM_TEAM_CAPTAIN_CHG{.MemberID = anybody()}); break;
      case 10: who.Send(TCM_TEAM_CHANGE_MODE{.StdModeID = 101}); break;
      case 11: who.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = kVehicles[any(5)]}); break;
      case 12:
      case 13: who.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY); break;
      case 14: who.Send(CMD_TYPE_SOCIAL_TEAM, any(2) ? CM_TEAM_MATCH_ENTER : CM_TEAM_MATCH_CANCEL); break;
      case 15: who.Send(TCM_TEAM_INVITATION_TOKEN{.Token = 300}); break;
      case 16: who.Send(settings(TCM_TEAM_CREATE_CUSTOM())); break;
      case 17: who.Send(settings(TCM_TEAM_CHANGE_CUSTOM())); break;
      case 18:
      // TeamID 0 asks for a suitable room, while the case below guesses a number, which mostly
      // fails.
      case 19: who.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = 0, .Password = ""}); break;
      case 20: who.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = std::uint32_t(any(2000)), .Password = any(2) ? "" : "7"}); break;
      case 21:
      case 22:
      case 23:
        who.Send(TCM_TEAM_CHANGE_GROUP{
            .MemberID = anybody(), .joinGroupID = std::uint32_t(any(4)), .joinSlot = std::uint32_t(any(5))});
        break;
      case 24: who.Send(TCM_TEAM_CUSTOM_LIST{.TeamNumBegin = 0, .TeamNumEnd = 50}); break;
      case 25:
      case 26: who.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024}); break;
      default: who.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
    }
    // Compares after each 250 requests, so 80 times in all. In between, the messages may still be
    // under way, and the two sides may differ.
    if (i % 250 != 249) continue;
    clock.Advance(5);  // or most requests would be refused as too fast
    for (int pause = 0; pause < 2; ++pause) {
      // Takes several rounds over all clients, because one client's turn can cause messages for
      // another whose turn is already over. The second pause then collects what the server held
      // back until the clock moved.
      for (int quiet = 0; quiet < 3; ++quiet)
        for (Friend& player : players) player.client.Turn();
      clock.Advance(1);  // others hear of quick changes only then
    }
    for (Friend& player : players) player.Hear();
    for (int p = 0; p < kPlayers; ++p) {
      const Teams::Team* team = teams.Of(p + 1);
      // Checks both directions: a client must neither miss its team nor keep one that has ended.
      ASSERT_EQ(players[std::size_t(p)].team || players[std::size_t(p)].rooms.team, team != nullptr)
          << "player " << p << " after request " << i;
      if (!team) continue;
      if (team->room) {
        ASSERT_EQ(Known(players[std::size_t(p)].Room()), Known(teams.RoomInfoOf(*team)))
            << "player " << p << " after request " << i;
        // These totals count players and not rooms: a room with three members adds 3 in a single
        // comparison.
        roomsSeen += team->members.size() > 2;
        guestsSeen += teams.RoomInfoOf(*team).TeamInfo->TeamWatchRoleCount > 0;
        fights += battles.Of(std::to_string(p + 1)) != nullptr;
        // Takes the player out of the battle, so that their room can start another one in a later
        // batch.
        battles.Leave(std::to_string(p + 1));
        continue;
      }
      // An ordinary team is compared as a whole; unlike a room, it has no fields that may differ.
      TSM_TEAM_INFO known = *players[std::size_t(p)].team, real = teams.InfoOf(*team);
      ASSERT_EQ(proto::Describe(known), proto::Describe(real)) << "player " << p << " after request " << i;
      teamsSeen += team->members.size() > 2;
    }
  }
  // Guards the test itself: if nearly every request were refused, all comparisons above would pass
  // with nothing to compare.
  EXPECT_GT(teamsSeen, 20) << "too few teams to test anything";
  EXPECT_GT(roomsSeen, 20) << "too few rooms";
  EXPECT_GT(guestsSeen, 20) << "too few spectators";
  EXPECT_GT(fights, 5) << "too few battles";
}

TEST_F(TeamsTest, FriendsFightOnOneSideAndAreATeamAgainAfterwards) {
  Friend ann(world, 1), bob(world, 2);
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  ann.client.Await<TSM_TEAM_INFO>();
  ann.client.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2"}});
  const auto invitation = bob.client.Await<TSM_TEAM_INVITATION>();
  bob.client.Send(TCM_TEAM_JOIN{.InvitationRoleID = invitation.InvitationRoleID, .Token = 0, .Password = ""});
  bob.client.Await<TSM_TEAM_INFO>();
  ann.client.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024});
  bob.client.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110025});
  // The two connections are independent, so Bob's requests have to be handled before Ann tries to
  // start.
  bob.client.Settle();
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
  EXPECT_EQ(ann.client.Await<TSM_TEAM_ERROR>().Error, 309u) << "not all members are ready";

  Battles& battles = world.lobby.Part<Fights>().battles;
  // The second round shows that the team outlasts its battle. Readiness doesn't, so Bob has to
  // declare it again each time.
  for (int round = 0; round < 2; ++round) {
    bob.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY);
    bob.client.Settle();
    ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
    EXPECT_EQ(bob.client.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
    // 14 × 0.25 = 3.5 s pass in small steps, in which the queue finds the battle.
    for (int i = 0; i < 14; ++i) {
      clock.Advance(0.25);
      ann.client.Turn();
    }
    EXPECT_EQ(bob.client.Await<TSM_TEAM_FIGHT_START>().battle_id, ann.client.Await<TSM_TEAM_FIGHT_START>().battle_id);
    Battle* battle = battles.Of("1");
    ASSERT_TRUE(battle);
    EXPECT_EQ(battle->SeatOf("1")->camp, battle->SeatOf("2")->camp);
    EXPECT_EQ(battle->SeatOf("1")->team, battle->SeatOf("2")->team);
    battles.Leave("1");
    battles.Leave("2");
    bob.client.Settle();
    bob.Hear();
    // Both have left the battle but not the team. Hear reads the messages of the whole round
    // first, so this is the team as Bob's game would know it.
    EXPECT_EQ(bob.team->Members.size(), 2u);
    EXPECT_FALSE(bob.team.Member("2")->IsReady);
  }
}

// Games only follow the queue's call on screens that wait for it.
TEST_F(TeamsTest, TeamsAreCalledIntoTheirMissionsInTheirRoom) {
  Friend ann(world, 1);
  world.lobby.Do("the rank for missions", [&] { world.lobby.Of(1).SetLevel(30); });
  // The mission is open only at certain times, so the calendar opens it for an hour; 4 is the
  // match mode of 401.
  world.lobby.Part<Calendar>().OpenFor(4, 3600);
  ann.client.Send(TCM_TEAM_CREATE_2{.StdModeID = 401});
  ann.client.Await<TSM_TEAM_INFO>();
  ann.client.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024});
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
  EXPECT_EQ(ann.client.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
  // Gives the queue up to 80 × 0.25 = 20 s and ends as soon as the battle exists.
  for (int i = 0; i < 80 && !world.lobby.Part<Fights>().battles.Of("1"); ++i) {
    clock.Advance(0.25);
    ann.client.Turn();
  }
  // The call must be the record of PROTO_MATCH, not the TSM_TEAM_FIGHT_START that announces an
  // ordinary team's battle.
  const auto call = ann.client.Await<PROTO_MATCH::TSM_ROOM_FIGHT_START>();
  EXPECT_EQ(call.battle_id, world.lobby.Part<Fights>().battles.Of("1")->id);
}

TEST_F(TeamsTest, TheCaptainLearnsWhichMemberCantFight) {
  Friend ann(world, 1), bob(world, 2);
  const std::uint32_t credit = MoneyItem(PROTO_ITEMPACK::CurrencyType_Credit);
  constexpr std::uint32_t kRanked = 4;  // the rank that unlocks ranked battles
  // Only Ann gets rank 4. Bob keeps the 3 from his constructor, which is too low for mode 201.
  world.lobby.Do("the captain's rank", [&] { world.lobby.Of(1).SetLevel(kRanked); });
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  ann.client.Await<TSM_TEAM_INFO>();
  ann.client.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2"}});
  const auto invitation = bob.client.Await<TSM_TEAM_INVITATION>();
  bob.client.Send(TCM_TEAM_JOIN{.InvitationRoleID = invitation.InvitationRoleID, .Token = 0, .Password = ""});
  bob.client.Await<TSM_TEAM_INFO>();
  ann.client.Send(TCM_TEAM_CHANGE_MODE{.StdModeID = 201});
  ann.client.Settle();
  bob.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY);
  // The error is a base number plus the number of the locked function, so the client can tell
  // which one is missing.
  EXPECT_EQ(bob.client.Await<TSM_TEAM_ERROR>().Error,
            PROTO_ERROR::eRoom_FunctionClosed + std::uint32_t(FunctionType::HighLadderBattle))
      << "a member who can't fight there isn't ready";
  world.lobby.Do("a promotion, but too many battles left", [&] {
    const Player player = world.lobby.Of(2);
    player.SetLevel(kRanked);
    // Pays exactly what Bob has, which leaves him with no credit. His rank suffices now, so the
    // next refusal can only concern the money.
    player.Pay({credit, player.Count(credit)});
  });
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
  const auto error = ann.client.Await<TSM_TEAM_ERROR>();
  // Bob's readiness was refused above, so he still isn't ready. The answer is 310 and not 309, as
  // the reason why a member can't fight comes before the question whether they are ready.
  EXPECT_EQ(error.Error, 310u);
  EXPECT_EQ(error.MemberID, "2");
  ann.client.Send(TCM_TEAM_CHANGE_MODE{.StdModeID = 103});
  bob.client.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024});
  bob.client.Settle();
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
  const auto weak = ann.client.Await<TSM_TEAM_ERROR>();
  EXPECT_EQ(weak.Error, 308u) << "only strong vehicles fight there";
  EXPECT_EQ(weak.MemberID, "2");
}

// The owner forbids spectators: they get seats, or the room stays as it was.
TEST_F(TeamsTest, SpectatorsDontStayWhereNobodyMayWatch) {
  Friend ann(world, 1), bob(world, 2), cat(world, 3);
  TCM_TEAM_CREATE_CUSTOM room{.RoomName = "Ann’s room",
                              .Password = "",
                              .TeamModeID = 801,
                              .RoleNum = 2,
                              .MatchModeID = 208,
                              .MapID = 2,
                              .BattleMode = 1,
                              .bWarchWar = true};
  ann.client.Send(room);
  ann.client.Await<TSM_TEAM_CUSTOM_INFO>();
  // Each guest waits for the room's data before the next one searches, so both find Ann's room in
  // a known order.
  for (Friend* one : {&bob, &cat}) {
    one->client.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = 0, .Password = ""});
    one->client.Await<TSM_TEAM_CUSTOM_INFO>();
  }
  // Bob gives up his seat and becomes a spectator, the one whom the changes below have to place.
  bob.client.Send(
      TCM_TEAM_CHANGE_GROUP{.MemberID = "2", .curGroupID = 0, .curSlot = 0, .joinGroupID = CAMP_WATCH, .joinSlot = 4});
  bob.client.Await<TSM_TEAM_CHANGE_GROUP>();
  TCM_TEAM_CHANGE_CUSTOM change{.RoomName = "Ann’s room",
                                .Password = "",
                                .RoleNum = 1,
                                .MatchModeID = 208,
                                .MapID = 2,
                                .BattleMode = 1,
                                .bWarchWar = false};
  ann.client.Send(change);
  EXPECT_EQ(ann.client.Await<TSM_TEAM_ERROR>().Error, 317u) << "two seats for three players";
  // RoleNum counts the seats of one side, so 1 makes two seats for three players. The refusal must
  // leave the old settings whole, including the permission to watch.
  EXPECT_TRUE(teams.Of(1)->room->guests);
  // Two on each side make four seats, enough for Ann, Cat and Bob.
  change.RoleNum = 2;
  ann.client.Send(change);
  ann.client.Await<TSM_TEAM_CHANGE_CUSTOM>();
  ann.client.Settle();
  std::set<std::pair<std::uint32_t, std::uint32_t>> seats;
  // Collects the seats in a set: a spectator, a place beyond the second or two players on one seat
  // would each leave fewer than three.
  for (const Teams::Member& one : teams.Of(1)->members)
    if (one.side < CAMP_WATCH && one.place < 2) seats.emplace(one.side, one.place);
  EXPECT_EQ(seats.size(), 3u);
}

// The fullest room has no seat left, only places for spectators.
TEST_F(TeamsTest, ASearchFindsARoomInWhichThePlayerCanFight) {
  Friend ann(world, 1), bob(world, 2), cat(world, 3), dan(world, 4);
  const auto create = [](Friend& owner) {
    owner.client.Send(TCM_TEAM_CREATE_CUSTOM{.RoomName = "A room",
                                             .Password = "",
                                             .TeamModeID = 801,
                                             .RoleNum = 1,
                                             .MatchModeID = 208,
                                             .MapID = 2,
                                             .BattleMode = 1,
                                             .bWarchWar = true});
    owner.client.Await<TSM_TEAM_CUSTOM_INFO>();
  };
  const auto search = [](Friend& guest) {
    guest.client.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = 0, .Password = ""});
    guest.client.Await<TSM_TEAM_CUSTOM_INFO>();
  };
  // With RoleNum 1 Ann's room has two seats, and Bob takes the second. It is then fuller than
  // Cat's, but Dan could only watch there.
  create(ann);
  search(bob);
  create(cat);
  search(dan);
  // Of returns the team itself, so equal pointers mean the same room.
  EXPECT_EQ(teams.Of(2), teams.Of(1));
  EXPECT_EQ(teams.Of(4), teams.Of(3));
}

TEST_F(TeamsTest, ALinkToALockedRoomNeedsItsPassword) {
  Friend ann(world, 1), bob(world, 2);
  ann.client.Send(TCM_TEAM_CREATE_CUSTOM{.RoomName = "Ann’s room",
                                         .Password = "7",
                                         .TeamModeID = 801,
                                         .RoleNum = 3,
                                         .MatchModeID = 208,
                                         .MapID = 2,
                                         .BattleMode = 1,
                                         .bWarchWar = true});
  ann.client.Await<TSM_TEAM_CUSTOM_INFO>();
  // The token has to be known to the server before the link can be used: the 300 and the 1 in the
  // link are what Bob's request below names as Token and InvitationRoleID.
  ann.client.Send(TCM_TEAM_INVITATION_TOKEN{.Token = 300});
  ann.client.Send(PROTO_CHAT::TCM_CHAT_WORLD{
      .TextContent = ChatLink::Write("", "ID_AddTeam", {"FRYQ", "300", "1", "*"}), .Type = 1});
  const auto line = BBCodeHelper::Read(bob.client.Await<PROTO_CHAT::TSM_CHAT_WORLD>().TextContent);
  ASSERT_TRUE(line);
  // The link must come through the world chat with its fields unchanged, including the star.
  EXPECT_EQ(line->link, (ChatLink::Fields{"FRYQ", "300", "1", "*"}));
  // A valid token alone doesn't open the room: the wrong password is refused with 314, and the
  // same request with the right one succeeds.
  bob.client.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300, .Password = "8"});
  EXPECT_EQ(bob.client.Await<TSM_TEAM_ERROR>().Error, 314u);
  bob.client.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300, .Password = "7"});
  EXPECT_EQ(bob.client.Await<TSM_TEAM_CUSTOM_INFO>().Members.size(), 2u);
}

TEST_F(TeamsTest, ADisconnectedMemberKeepsTheirPlaceForAMinute) {
  Friend ann(world, 1), bob(world, 2);
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  ann.client.Await<TSM_TEAM_INFO>();
  ann.client.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2"}});
  bob.client.Await<TSM_TEAM_INVITATION>();
  bob.client.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 0, .Password = ""});
  bob.client.Await<TSM_TEAM_INFO>();

  // Ann, the captain, is away for 30 s, half of the time allowed, and finds the team with both
  // members when she returns.
  ann.client.Leave();
  bob.client.Settle();
  clock.Advance(30);
  bob.client.Turn();
  ann.client.Connect();
  ann.client.Enter();
  EXPECT_EQ(ann.client.Await<TSM_TEAM_INFO>().Members.size(), 2u);

  // A second disconnect starts a new minute.
  clock.Advance(40);
  ann.client.Leave();
  bob.client.Settle();
  clock.Advance(30);
  bob.client.Settle();
  // 100 s have passed since the first disconnect but only 30 s since the second. A deadline left
  // over from the first would have removed Ann by now.
  EXPECT_EQ(teams.Of(2)->members.size(), 2u);

  // Now it is 61 s since the second disconnect. Bob becomes the captain before Ann is removed, so
  // the team isn't without one in between.
  clock.Advance(31);
  EXPECT_EQ(bob.client.Await<TSM_TEAM_CAPTAIN_CHG>().MemberID, "2");
  EXPECT_EQ(bob.client.Await<TSM_TEAM_DEL>().MemberID, "1");
}

TEST_F(TeamsTest, OnlyAvailablePlayersAreInvitedAndOnlyOnce) {
  Friend ann(world, 1), bob(world, 2), led(world, 3), recruit(world, 4);
  // Roles 3 and 4 are made unavailable directly in the database: one by the step of the guide, the
  // other by a level below the 3 that a Friend starts with.
  world.db.Run("UPDATE role_facts SET guide = 209000 WHERE role = 3");
  world.db.Run("UPDATE role SET level = 1 WHERE id = 4");
  ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  bob.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  ann.client.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2", "3", "4", "99"}});
  auto refused = ann.client.Await<TSM_TEAM_INVITATION_ERR>();
  // The answer lists just the refused: 3, 4 and the unknown 99, each with a reason of its own.
  // Role 2 is missing from it because the invitation went out.
  EXPECT_EQ(proto::Describe(refused), "{Err=[{RoleID=\"3\" Err=4} {RoleID=\"4\" Err=5} {RoleID=\"99\" Err=1}]}");
  // Settles Bob's client first and then counts over everything it has received, so the results are
  // running totals.
  const auto asked = [&] {
    bob.client.Settle();
    return std::ranges::count_if(bob.client.received,
                                 [](const MessageObject& one) { return bool(one.Rec<TSM_TEAM_INVITATION>()); });
  };
  EXPECT_EQ(asked(), 1) << "a player alone in a team can be invited";
  // Ann's team is a new one each time, so the limit has to belong to the two players and not to
  // the team.
  for (int again = 0; again < 20; ++again) {  // from new teams, too
    ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
    ann.client.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
    ann.client.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2"}});
  }
  EXPECT_EQ(asked(), 1);
  // After 61 s the same player may be asked again.
  clock.Advance(61);
  TCM_TEAM_INVITATION everybody;  // friends and members of the guild
  for (int role = 100; role < 200; ++role) everybody.TargetRoles.push_back(std::to_string(role));
  // Bob stands last behind a hundred other ids, so a long list must be handled to its end.
  everybody.TargetRoles.push_back("2");
  ann.client.Send(everybody);
  EXPECT_EQ(asked(), 2);

  bob.client.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 0, .Password = ""});
  bob.client.Settle();
  bob.Hear();
  EXPECT_EQ(bob.team->Members.size(), 2u);
  // Bob's own team, in which he was alone, is replaced by Ann's. She stays in front as its first
  // member.
  EXPECT_EQ(bob.team->Members[0].MemberID, "1");
}

}  // namespace
