// Friends invite each other in the lobby, fight on one side, and are a team again afterwards. One of them plays the
// whole game.
#include "localserver/match/Teams.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/TempFolder.h"

#include <unistd.h>

#include <filesystem>

namespace {

using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

// Plays Ann through the client's own interface while Bob is a bare protocol client on the same
// local server. The constructor prepares both roles at level 5, Ann's before her login and Bob's
// once his client exists. The tests pass an invitation from one to the other, answer it by click
// or message, and follow the team into chat, queue and battle. Results cross the server, so they
// are awaited with Until or Await before a later step relies on them. The last test uses no
// fixture and ends a lone wait in two ways.
struct Friends : testing::Test {
  Friends() {
    rig.World().lobby.Do("a player who may make teams", [&] {
      localserver::Lobby& lobby = rig.World().lobby;
      localserver::Player ann = lobby.Of(lobby.Part<localserver::Accounts>().Login("Ann", "secret of Ann"));
      lobby.CreateRole(ann, "Ann");
      ann.SetLevel(5);
    });
    rig.Login("Ann");
    bob.emplace(rig.World(), "Bob");
    // The role is looked up by name after Bob's client has been built, since value() needs a row
    // to have been found.
    const localserver::Player friendly = rig.World().lobby.Of(
        rig.World().db.First<localserver::RoleId>("SELECT id FROM role WHERE name = 'Bob'").value());
    rig.World().lobby.Do("they may make teams, too", [&] { friendly.SetLevel(5); });
    uid = friendly.Uid();
  }
  // The result is null while the role sits in no battle, which the tests use as their condition
  // for waiting.
  localserver::Battle* BattleOf(const std::string& role) {
    return rig.World().lobby.Part<localserver::Fights>().battles.Of(role);
  }
  void Shot(const std::string& name) {  // screenshots, see UiRig::Pictures
    rig.Picture(name);
  }
  LobbyRig rig;
  // Optional, so that Bob can be built after Ann's login. Declared after the rig, he is destroyed
  // before the world that he was given.
  std::optional<LobbyClient> bob;
  std::string uid;  // Bob's
};

TEST_F(Friends, OneClickAcceptsAnInvitationAndTheTeamFightsTwice) {
  bob->Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  bob->Await<TSM_TEAM_INFO>();
  bob->Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024});
  bob->Send(TCM_TEAM_INVITATION{.TargetRoles = {rig.Player().Uid()}});
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("SureButton"); }));
  // The name is awaited apart from the button, as it may appear later. A failure prints what stood
  // there instead.
  EXPECT_TRUE(rig.Until([&] { return rig.Text("UserName") == "Bob"; })) << rig.Text("UserName");
  Shot("invitation");
  rig.Click("SureButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MatchTeamFrame"); }));

  bob->Send(TCM_CHAT_TEAM{.TextContent = "left ford?", .unShowGroup = 0});
  EXPECT_TRUE(rig.Until(
      [&] { return rig.Shown("ContentLabel") && rig.Text("ContentLabel").find("left ford?") != std::string::npos; }));
  rig.Type("NormalInput", "yes");
  rig.Click("SendButton");
  bob->Await<TSM_CHAT_TEAM>();  // their own line comes first
  EXPECT_EQ(bob->Await<TSM_CHAT_TEAM>().TextContent, "yes");
  Shot("chat");
  bob->Leave();
  rig.Type("NormalInput", "come back");
  rig.Click("SendButton");
  // Gives Ann's line time to reach the server before Bob returns, so that it is one he has missed.
  rig.Step(1);
  bob->Login();
  bob->Enter();
  // After he enters again, Bob is sent the whole talk in its order, ending with the line that he
  // missed.
  for (const char* line : {"left ford?", "yes", "come back"}) EXPECT_EQ(bob->Await<TSM_CHAT_TEAM>().TextContent, line);

  // The second round proves that the team can queue again after a battle. It stops once both sit
  // in the same battle and camp.
  for (int round = 0; round < 2; ++round) {
    ASSERT_TRUE(rig.Until([&] { return rig.Text("StarFightButton") == "Ready"; })) << "round " << round;
    rig.Click("StarFightButton");
    // The label names what the next click would do, so "Not ready" shows that Ann's click has
    // taken effect before Bob starts.
    ASSERT_TRUE(rig.Until([&] { return rig.Text("StarFightButton") == "Not ready"; }));
    bob->Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("MatchWaitFrame"); }));
    ASSERT_TRUE(rig.Until([&] { return BattleOf(uid); }));
    localserver::Battle* battle = BattleOf(uid);
    EXPECT_EQ(battle, BattleOf(rig.Player().Uid()));
    EXPECT_EQ(battle->SeatOf(uid)->camp, battle->SeatOf(rig.Player().Uid())->camp);
    if (round == 1) break;
    // The battle then starts without waiting for this client to load.
    rig.World().lobby.Part<localserver::Fights>().battles.Leave(uid);
    ASSERT_TRUE(rig.Until(InBattle));

    NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_QUIT);
    // The frame alone isn't enough: the loading screen must be gone as well before the next round
    // clicks.
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("MatchTeamFrame") && !UIHelper::IsLoading(); })) << "round " << round;
  }
}

TEST_F(Friends, TheListOffersPlayersWhoAreOnline) {
  rig.Click("PlayButton");
  rig.Click("MoreGameButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MatchTeamFrame"); }));
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("InvitePlayer"); }));
  rig.Click("InvitePlayer");
  ASSERT_TRUE(rig.Until([&] { return rig.Text("UserItem/Name") == "Bob"; }));
  rig.Click("sureButton");
  const auto invitation = bob->Await<TSM_TEAM_INVITATION>();
  EXPECT_EQ(invitation.InvitationRoleID, rig.Player().Uid());
  bob->Send(TCM_TEAM_JOIN{.InvitationRoleID = invitation.InvitationRoleID, .Token = 0, .Password = ""});
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("Place#2/Playername") && rig.Text("Place#2/Playername") == "Bob"; }));
  Shot("room");
}

// A server that restarts has forgotten the queue: the players return to the lobby, and the next click works.
TEST(Waiting, EndsWithTheServer) {
  // Declared outside the block, so that the rig which uses the folder is gone before the folder
  // is.
  const TempFolder folder("match");
  {
    LobbyRig rig({.state = folder});
    rig.Login("Ann");
    // Round 0 ends the wait by a restart and round 1 by the button. That round 1 can wait at all
    // shows that the restart left nothing behind.
    for (int round = 0; round < 2; ++round) {
      rig.Click("PlayButton");
      ASSERT_TRUE(rig.Until([&] { return rig.Shown("CancleButton"); })) << "round " << round;
      if (round == 0)
        rig.RestartServer();
      else
        rig.Click("CancleButton");
      ASSERT_TRUE(rig.Until([&] { return rig.InLobby() && !rig.Shown("MatchWaitFrame"); })) << "round " << round;
    }
  }
}

}  // namespace
