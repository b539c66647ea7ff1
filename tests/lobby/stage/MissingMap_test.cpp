#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "tests/rig/LobbyRig.h"

using namespace localserver;

// The server has a newer map. Without a word, players would press BATTLE again and again.
TEST(MissingMap, PlayersReadThatTheirGameMayBeTooOld) {
  LobbyRig rig;
  rig.Login("Ann", 3);
  rig.World().lobby.Do("a battle", [&] {
    BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeNormal), .seconds = 600, .countdown = 1};
    plan.map.scene = "NewerMap";
    plan.seats.push_back(SeatOf(rig.Player(), Garage::Chosen(rig.Player(), 0), 0));
    rig.World().lobby.Part<Fights>().Start(std::move(plan));
  });
  EXPECT_TRUE(rig.Until([&] {
    return rig.InLobby() && rig.Shown("Toast1") &&
           rig.Text("Toast1/Description").starts_with("This map can’t be loaded.");
  }));
}
