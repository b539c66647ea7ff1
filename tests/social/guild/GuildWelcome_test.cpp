/*
 * Takes one player from login to membership of a guild that admits applicants at once, and checks
 * what the client shows on the way. Changes to the server go through lobby.Do, while clicks and
 * checks concern the client, so Until polls wherever the screen has to catch up with the server.
 */
#include "localserver/match/Calendar.h"
#include "localserver/social/guild/GuildWar.h"
#include "localserver/social/guild/Guilds.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

class DepotMainUILogic;

namespace {

// An officer accepts a player who is on the main screen.
TEST(GuildWelcome, PlayersSeeTheGuildThatHasAcceptedThemOnce) {
  LobbyRig rig;
  localserver::Lobby& lobby = rig.World().lobby;
  lobby.Do("a war",
           [&] { lobby.Part<localserver::Calendar>().OpenFor(std::uint32_t(localserver::GuildWar::kMode), 3600); });
  rig.Login("Ann", 6);
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("GuildWarButton"); }));
  EXPECT_FALSE(rig.Shown("WarTag")) << "only members can fight";
  lobby.Do("a guild", [&] {
    localserver::Guilds& guilds = lobby.Part<localserver::Guilds>();
    localserver::Player marta = lobby.Of(lobby.Part<localserver::Accounts>().Login("Marta", "secret of Marta"));
    lobby.CreateRole(marta, "Marta");
    marta.SetLevel(6);
    marta.Give({2002, 100'000});
    guilds.Found(marta,
                 {.Name = "Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = PROTO_ARMY_FRAME::eJoinSet_Immediate});
    localserver::Player ann = rig.Player();
    // JoinSet is immediate, so Apply alone makes Ann a member, with no answer from Marta.
    guilds.Apply(ann, guilds.Of(marta.role)->id);
  });
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LegionFrame"); }));
  rig.Step(1);
  rig.Click("LegionFrame/CloseButton");
  // A second welcome during this wait would cover the depot and fail the next check.
  rig.Step(25);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
  EXPECT_TRUE(rig.Shown("WarTag"));
}

}  // namespace
