/*
 * Checks teams and custom rooms through the messages that their members exchange with the lobby.
 * The fixture seats Bob in Ann's team. From there the tests give orders as one of them and look at
 * what the same or another player receives, while levels, loans and battles are set up directly in
 * the lobby. Settle and Forget before an order matter wherever an older message of the same kind
 * could be taken for the answer.
 */
#include "localserver/match/Teams.h"

#include "localserver/battle/BattleMaps.h"
#include "localserver/garage/Loans.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/GuideDatas.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

namespace teams_test {

using namespace localserver;
using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

constexpr std::uint32_t kLent = 110069;

// Ann's team, of which Bob is a member.
struct TeamsTest : testing::Test {
  // The members declared below are built before this body runs, so both players are online and get
  // their level before the team is made. Ann logs in first and has role 1, Bob has role 2, which
  // the messages give as text.
  TeamsTest() {
    UseTables();
    for (Player player : world.lobby.Online()) world.lobby.Do("a rank", [&] { player.SetLevel(10); });
    ann.Send(TCM_TEAM_CREATE_2{.StdModeID = 101});
    ann.Send(TCM_TEAM_INVITATION_TOKEN{.Token = 300});
    ann.Send(TCM_TEAM_INVITATION_TOKEN{.Token = 301});  // the link that she posted first still works
    ann.Settle();
    bob.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300});
    EXPECT_EQ(bob.Await<TSM_TEAM_INFO>().Members.size(), 2u);
  }
  // Reads the lobby's own state, not what a game was told. Ann created the team and comes first,
  // so Bob is at index 1.
  const Teams::Member& Bob() { return world.lobby.Part<Teams>().Of(2)->members.at(1); }

  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  // The clients use the world, so they are declared after it and destroyed before it.
  LobbyClient ann{world, "Ann"}, bob{world, "Bob"};
};

TEST_F(TeamsTest, AMemberWhoseVehicleIsGoneMustChooseAnotherOne) {
  // The first way only lets time pass, the second takes the vehicle away at once. Both must have
  // the same effect on the team.
  const std::pair<const char*, std::function<void(const Player&)>> ends[] = {
      {"the loan is over", [&](const Player&) { clock.Advance(60); }},
      {"the last battle removes it", [](const Player& player) { Garage::Remove(player, kLent); }}};
  for (const auto& [name, end] : ends) {
    // The first round ends without the vehicle, so it is lent again for the second.
    world.lobby.Do("a loan", [&] { Garage::Lend(world.lobby.Of(2), kLent, 50, 0); });
    bob.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = kLent});
    bob.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY);
    bob.Settle();
    EXPECT_TRUE(Bob().ready) << name;
    ann.Settle();
    // Getting ready and changing the vehicle have already sent Ann the same kinds of messages.
    // Only those that follow the loss may be read below.
    ann.Forget();
    world.lobby.Do(name, [&] { end(world.lobby.Of(2)); });
    clock.Advance(2);  // Ann doesn't get each quick change
    ann.Settle();
    EXPECT_FALSE(Bob().ready) << name;
    EXPECT_EQ(Bob().vehicle, 0u) << name;
    // Later messages overwrite earlier ones, so these end up as the last state that Ann's game was
    // told. If no message came they stay empty, which equals neither false nor 0 and fails the
    // test.
    std::optional<bool> ready;  // as Ann's game knows them
    std::optional<std::uint32_t> vehicle;
    for (const MessageObject& one : ann.received) {
      if (const auto change = one.Rec<TSM_TEAM_READY>()) ready = change->IsReady;
      if (const auto change = one.Rec<TSM_TEAM_CHANGE_VEHICLE>()) vehicle = change->VehicleID;
    }
    EXPECT_EQ(ready, false) << name;
    EXPECT_EQ(vehicle, 0u) << name;
  }
}

TEST_F(TeamsTest, OnlyTheCaptainLeads) {
  // The orders are served directly as role 2, which gives the refusal without waiting for a
  // message. Some would be wrong for other reasons too, such as room settings for a team that
  // isn't a room, but the answer must still be that Bob isn't the captain.
  const MessageObject orders[] = {NetProtocolManager::MessageOf(TCM_TEAM_INVITATION_TOKEN{.Token = 300}),
                                  NetProtocolManager::MessageOf(TCM_TEAM_EXPEL{.MemberID = "1"}),
                                  NetProtocolManager::MessageOf(TCM_TEAM_CAPTAIN_CHG{.MemberID = "2"}),
                                  NetProtocolManager::MessageOf(TCM_TEAM_CHANGE_MODE{.StdModeID = 101}),
                                  NetProtocolManager::MessageOf(TCM_TEAM_CHANGE_CUSTOM{}),
                                  MessageObject::New(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER)};
  for (const MessageObject& order : orders)
    EXPECT_EQ(world.lobby.Serve(2, order).refusal, std::uint32_t(eTeam_NotCaptain)) << order.Cmd;
}

TEST_F(TeamsTest, TheMembersHearThatTheirCaptainHasStoppedTheCountdown) {
  ann.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY);
  const auto stopped = bob.Await<TSM_TEAM_READY>();
  EXPECT_EQ(stopped.MemberID, "1");
  EXPECT_TRUE(stopped.IsReady) << "older games only take the captain as ready";
  EXPECT_EQ(ann.Await<TSM_TEAM_READY>().MemberID, "1") << "her game doesn't repeat it before the answer";
}

TEST_F(TeamsTest, TheCaptainReadsWhoIsStillInAnotherBattle) {
  for (LobbyClient* member : {&ann, &bob}) {
    world.lobby.Do("a loan", [&] { Garage::Lend(world.lobby.Of(member == &ann ? 1 : 2), kLent, 50, 0); });
    member->Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = kLent});
    member->Settle();
  }
  // Bob gets ready before he drives off, so the refusal can't be about a member who isn't ready.
  // The test drive is a battle of his own, outside the team.
  bob.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_READY);
  bob.Settle();
  bob.Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = Bob().vehicle,
                                             .Mode = std::uint32_t(EMatchMode::EMatchModeTestDrive)});
  bob.Settle();
  ann.Settle();
  ann.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
  const auto refusal = ann.Await<TSM_TEAM_ERROR>();
  EXPECT_EQ(refusal.Error, std::uint32_t(eTeam_MemberBusy));
  // The refusal names the member who is busy, not the captain who asked.
  EXPECT_EQ(refusal.MemberID, "2");
}

TEST_F(TeamsTest, WhoIsRemovedWhileTheirConnectionIsDownForgetsTheTeam) {
  // Losing the connection doesn't take Bob out of the team, so Ann still has to remove him. He
  // can't hear of it then, and must be told when he enters again.
  bob.Leave();
  ann.Settle();
  ann.Send(TCM_TEAM_EXPEL{.MemberID = "2"});
  ann.Settle();
  bob.Connect();
  bob.Enter();
  bob.Settle();
  EXPECT_TRUE(bob.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT));
}

TEST_F(TeamsTest, WhomTheCaptainRemovesOnlyReturnsWithAnInvitation) {
  world.lobby.Do("no guide", [&] { world.lobby.db.Run("UPDATE role_facts SET guide = ?", GuideDatas::kEnd); });
  ann.Send(TCM_TEAM_EXPEL{.MemberID = "2"});
  ann.Settle();
  // The token is the one that let him in at the start. It is still valid, so only his removal can
  // be the reason for the refusal.
  bob.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Token = 300});
  EXPECT_EQ(bob.Await<TSM_TEAM_ERROR>().Error, std::uint32_t(eTeam_Removed)) << "by the link that all players have";
  ann.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2"}});
  bob.Await<TSM_TEAM_INVITATION>();
  // No token is needed here, since the personal invitation alone lets him back in.
  bob.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1"});
  EXPECT_EQ(bob.Await<TSM_TEAM_INFO>().Members.size(), 2u);
}

// Cat is invited by both members. Once she has joined, neither invitation is open any more.
TEST_F(TeamsTest, WhoLeftTheTeamOrTheLobbyCanBeInvitedAgain) {
  LobbyClient cat{world, "Cat"};
  world.lobby.Do("a rank, and no guide", [&] {
    world.lobby.Of(3).SetLevel(10);
    world.lobby.db.Run("UPDATE role_facts SET guide = ?", GuideDatas::kEnd);
  });
  const TCM_TEAM_INVITATION invitation{.TargetRoles = {"3"}};
  // Each invitation is awaited before the next one is sent, so both are open when Cat decides.
  for (LobbyClient* member : {&ann, &bob}) {
    member->Send(invitation);
    cat.Await<TSM_TEAM_INVITATION>();
  }
  cat.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1"});
  EXPECT_EQ(cat.Await<TSM_TEAM_INFO>().Members.size(), 3u);
  cat.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
  cat.Settle();
  cat.Forget();
  // Bob's first invitation was never answered, because Cat joined through Ann's. This one only
  // reaches her if the first was closed when she joined.
  bob.Send(invitation);
  EXPECT_EQ(cat.Await<TSM_TEAM_INVITATION>().InvitationRoleID, "2");

  // Cat disconnects while Bob's second invitation is open. He must be told, and must be able to
  // invite her again once she is back.
  cat.Leave();
  const auto gone = bob.Await<TSM_TEAM_INVITATION_ERR>().Err;
  ASSERT_EQ(gone.size(), 1u);
  EXPECT_EQ(gone[0].RoleID, "3") << "who invited her needn't wait";
  cat.Connect();
  cat.Enter();
  bob.Send(invitation);
  EXPECT_EQ(cat.Await<TSM_TEAM_INVITATION>().InvitationRoleID, "2");

  // The third invitation is open when Cat gets into a battle. A plan with one map and her single
  // seat is enough to start one. Bob then hears that she is taken.
  world.lobby.Do("a battle", [&] {
    BattlePlan plan{.map = BattleMaps::All().front()};
    plan.seats = {SeatOf(world.lobby.Of(3), Garage::Chosen(world.lobby.Of(3), 0), 0)};
    world.lobby.Part<Fights>().Start(std::move(plan));
  });
  EXPECT_EQ(bob.Await<TSM_TEAM_INVITATION_ERR>().Err.at(0).Err, std::uint32_t(EIErr_RoleInTeam));
}

// Ann has accepted Bob's invitation a moment before.
TEST_F(TeamsTest, WhoAcceptsATeammatesInvitationSeesTheirTeam) {
  // The fixture has already brought Bob a TSM_TEAM_INFO, which must not pass for the answer.
  // Joining the team that he is in has to show it to him again instead of giving an error.
  bob.Forget();
  bob.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1"});
  EXPECT_EQ(bob.Await<TSM_TEAM_INFO>().Members.size(), 2u);
}

TEST_F(TeamsTest, WhenACaptainLeavesAFighterLeadsTheRoomBeforeASpectator) {
  LobbyClient cem{world, "Cem"};
  world.lobby.Do("ready for rooms", [&] {
    world.lobby.Of(3).SetLevel(10);
    world.lobby.db.Run("UPDATE role_facts SET guide = ?", GuideDatas::kEnd);
  });
  // Both leave the team of the fixture before Ann opens a room.
  for (LobbyClient* player : {&bob, &ann}) player->Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
  ann.Send(
      TCM_TEAM_CREATE_CUSTOM{.RoomName = "Ann", .RoleNum = 5, .MatchModeID = 208, .BattleMode = 1, .bWarchWar = true});
  const std::uint32_t number = ann.Await<TSM_TEAM_CUSTOM_INFO>().TeamInfo->TeamID;
  // Bob joins before Cem, so he would be next if only the order of joining counted. As a spectator
  // he must be passed over for Cem, who has role 3.
  for (LobbyClient* player : {&bob, &cem}) {
    player->Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = number});
    player->Await<TSM_TEAM_CUSTOM_INFO>();
  }
  bob.Send(TCM_TEAM_CHANGE_GROUP{.joinGroupID = CAMP_WATCH, .joinSlot = 4});
  bob.Settle();
  bob.Forget();  // he may have led the first team for a moment
  ann.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
  EXPECT_EQ(bob.Await<TSM_TEAM_CAPTAIN_CHG>().MemberID, "3");
}

TEST_F(TeamsTest, PasswordsOfRoomsCantBeGuessed) {
  world.lobby.Do("no guide", [&] { world.lobby.db.Run("UPDATE role_facts SET guide = ?", GuideDatas::kEnd); });
  for (LobbyClient* player : {&bob, &ann}) player->Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
  ann.Send(
      TCM_TEAM_CREATE_CUSTOM{.RoomName = "Ann", .Password = "7391", .RoleNum = 5, .MatchModeID = 208, .BattleMode = 1});
  const std::uint32_t number = ann.Await<TSM_TEAM_CUSTOM_INFO>().TeamInfo->TeamID;
  // Earlier errors are forgotten before each try, so the code returned belongs to this password.
  const auto guess = [&](const char* password) {
    bob.Settle();
    bob.Forget();
    bob.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = number, .Password = password});
    return bob.Await<TSM_TEAM_ERROR>().Error;
  };
  // Counts the wrong passwords that are answered as such. The loop ends with the first different
  // answer, which is expected on try 21, after 20 counted ones. The limit of 100 keeps it from
  // running on if that answer never comes.
  int tries = 0;
  while (tries < 100 && guess("0000") == std::uint32_t(eRoom_Password)) ++tries;
  EXPECT_EQ(tries, 20);
  EXPECT_EQ(guess("7391"), std::uint32_t(eRoom_TooFast)) << "the answer must not tell that it is right";
  // The block is short: one second later the right password is accepted.
  clock.Advance(1);
  bob.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = number, .Password = "7391"});
  EXPECT_EQ(bob.Await<TSM_TEAM_CUSTOM_INFO>().Members.size(), 2u);
}

// Invited players don't know the password, and links and lists may be older than it.
TEST_F(TeamsTest, AChangedPasswordKeepsNoInvitedPlayerOut) {
  world.lobby.Do("no guide", [&] { world.lobby.db.Run("UPDATE role_facts SET guide = ?", GuideDatas::kEnd); });
  for (LobbyClient* player : {&bob, &ann}) player->Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
  // A change carries all the settings of the room, so one object is kept and only its password is
  // altered between the orders.
  TCM_TEAM_CHANGE_CUSTOM room{.RoomName = "Ann", .Password = "", .RoleNum = 5, .MatchModeID = 208, .BattleMode = 1};
  ann.Send(TCM_TEAM_CREATE_CUSTOM{.RoomName = "Ann", .RoleNum = 5, .MatchModeID = 208, .BattleMode = 1});
  const std::uint32_t number = ann.Await<TSM_TEAM_CUSTOM_INFO>().TeamInfo->TeamID;
  ann.Send(TCM_TEAM_INVITATION{.TargetRoles = {"2"}});
  // Copied before the change below, so Bob later joins with what his invitation said and not with
  // the new password.
  const std::string known(bob.Await<TSM_TEAM_INVITATION>().Password);
  room.Password = "new";
  ann.Send(room);
  ann.Settle();
  bob.Send(TCM_TEAM_JOIN{.InvitationRoleID = "1", .Password = known});
  EXPECT_EQ(bob.Await<TSM_TEAM_CUSTOM_INFO>().Members.size(), 2u);

  bob.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_EXIT);
  // This time he comes by the room's number and not through Ann, so the password counts.
  bob.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = number, .Password = "old"});
  EXPECT_EQ(bob.Await<TSM_TEAM_ERROR>().Error, std::uint32_t(eRoom_Password));
  room.Password = "";
  ann.Send(room);
  ann.Settle();
  bob.Send(TCM_TEAM_CUSTOM_JOIN{.TeamID = number, .Password = "old"});
  EXPECT_EQ(bob.Await<TSM_TEAM_CUSTOM_INFO>().Members.size(), 2u);

  // Both have received settings before. These are dropped so that only the reaction to the
  // repeated order is seen.
  for (LobbyClient* player : {&bob, &ann}) {
    player->Settle();
    player->Forget();
  }
  // Ann gets an answer to her order although nothing has changed, but Bob must not hear of it.
  ann.Send(room);  // the same settings
  EXPECT_EQ(ann.Await<TSM_TEAM_CHANGE_CUSTOM>().MatchModeID, 208u);
  bob.Settle();
  EXPECT_FALSE(bob.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CHANGE_CUSTOM)) << "nobody has to get ready again";
}

}  // namespace teams_test
