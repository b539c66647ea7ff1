// A battle server that accepts the connection, and then doesn't answer.
#include "lobby/stage/ArenaEntry.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/LobbyRig.h"
#include "ui/language/StringMessageLoc.h"

namespace silent_battle_test {

using namespace localserver;

struct SilentBattle : testing::TestWithParam<bool> {
  // With `true` it still says that it takes logins.
  static MessageFilter Silence() {
    // The filter is static and captures nothing, so it asks GetParam anew for each message. An
    // empty list lets nothing through, whichever side the message comes from.
    return [](MessageObject message, bool sent) -> std::vector<MessageObject> {
      const bool ready = sent && message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY);
      if (!ready || !GetParam()) return {};
      return {std::move(message)};
    };
  }
  SilentBattle() {
    rig.Login("Ann");
    rig.Step(1);
    // The login needs its answers, so the silence begins only after it.
    rig.filter = &Silence;  // for the next connections: those to battles
  }
  bool IsToldSo() {
    return rig.Until([&] {
      return rig.Shown("Toast1/Description") && rig.Text("Toast1/Description") == L("ID_ArenaLogin_ConnectFailded");
    });
  }
  LobbyRig rig;
};

TEST_P(SilentBattle, PlayersReturnToTheLobby) {
  rig.Click("PlayButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MatchWaitFrame"); }));
  EXPECT_TRUE(IsToldSo());
  // The waiting screen may still be there when the toast comes up, so it gets a second to go.
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("MatchWaitFrame"));
}

TEST_P(SilentBattle, SpectatorsAreToldSo) {
  PROTO_FRIEND::TFightInfo fight{.fightBattleID = "1"};
  // This is the port where the rig's battles really listen, so connecting succeeds and only the
  // answers are missing.
  fight.gateway.push_back({.szAddress = "127.0.0.1", .unPort = std::uint32_t(rig.World().BattlePort())});
  ArenaEntry::Watch("5", fight);
  EXPECT_TRUE(IsToldSo());
}

// Each test runs twice: with false nothing passes, with true only SM_ARENA_READY does.
INSTANTIATE_TEST_SUITE_P(All, SilentBattle, testing::Bool());

}  // namespace silent_battle_test
