/*
 * Checks that a guest can link their account more than once without harm, and that DeletePlayer
 * removes the one named player. Both tests compare the client's view with what Accounts knows.
 */
#include "localserver/lobby/Accounts.h"

#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;

// A guest links their account, and the answer gets lost. Their game repeats the request or, after a restart, logs in as
// before.
TEST(AccountsOfGuests, StayWhenTheAnswerIsLost) {
  World world{std::make_shared<IoLoop>(), {}};
  const std::string guest = "guest-ann", secret = "secret of " + guest;
  LobbyClient ann(world, guest);
  Accounts& accounts = world.lobby.Part<Accounts>();
  const RoleId id = accounts.Login(guest, secret);
  const Json link{{"uid", guest}, {"token", secret}, {"new", {{"uid", "Ann"}, {"token", "four words"}}}};
  // The second round is the repeated request: it must give the same id and no error. The guest's
  // login works after both, and ends only when the new one is used below.
  for (int time = 0; time < 2; ++time) {
    const Json answer = ann.Ask("/platform/bind", link);
    EXPECT_EQ(answer["UserID"], std::to_string(id));
    EXPECT_FALSE(answer.contains("error"));
    EXPECT_EQ(accounts.Login(guest, secret), id);
  }
  EXPECT_EQ(accounts.Login("Ann", "four words"), id);
  EXPECT_FALSE(accounts.Find(guest, secret)) << "from now on, the new login replaces it";
}

TEST(Accounts, OperatorsDeletePlayersWhoAreAway) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  ann.Leave();
  ann.Settle();
  // Part of a name isn't enough: "An" must not delete Ann.
  EXPECT_FALSE(DeletePlayer(world.lobby, "An"));
  EXPECT_TRUE(DeletePlayer(world.lobby, "Ann"));
  EXPECT_FALSE(DeletePlayer(world.lobby, "Ann"));
  EXPECT_FALSE(world.lobby.Part<Accounts>().Exists(ann.name));
  EXPECT_TRUE(world.lobby.Part<Accounts>().Exists(bob.name));
}

}  // namespace
