// A player joins a battle that has begun and takes over a vehicle that the game has driven until then.
#include "battle/arena/ArenaRoster.h"
#include "battle/hud/HudPanel.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "tests/rig/BattleRig.h"
#include "ui/UISubsystem.h"

// Adds players to battles that are already running. For each one the server is first given a seat
// plan through Join, then a client with the same role is added to the rig and started, and the
// test waits until that client is ready. After that the server's seats and the clients' views are
// compared. The tests cover the takeover itself, key presses during loading, and a battle whose
// players are replaced one after the other.
class ArenaBattleUI;

TEST(LateComer, TakesOverAVehicleAndAllAgree) {
  BattleRig battle({.players = 1, .targets = 3, .map = "Twinford"});
  battle[0].Drive("w");
  battle.Run(5);

  localserver::SeatPlan late{.role = "1", .camp = 1, .vehicle = localserver::VehicleOf(110025)};
  late.vehicle.PlayerName = "Late";
  ASSERT_TRUE(battle.battles->Join(battle.battle, late));
  BattleRig::Game& game = battle.games.emplace_back(battle, "1");
  game.Start();
  // The client's view and the server's must both be complete, since the seat's id is read next and
  // used to find the vehicle.
  ASSERT_TRUE(battle.Until([&] { return game.Ready() && battle.Battle().SeatOf("1")->Present(); }));
  const int own = int(battle.Battle().SeatOf("1")->id);
  EXPECT_EQ(battle.Battle().SeatOf("1")->camp, 1u);

  // Runs inside the first client, so the roster and the vehicles are those that this player sees.
  battle[0].In([&] {
    EXPECT_EQ(ArenaRoster::Ins().Player(std::uint32_t(own))->Player.rolename, "Late");
    // One player and three targets make four. The number stays at four because the newcomer
    // replaces a target instead of adding a vehicle.
    EXPECT_EQ(GameArenaManager::Manager()->GetAllVehicles().size(), 4u);
  });
  const engine::Vec3 before = game.Place(own);
  for (BattleRig::Game& one : battle.games) one.Drive("w");
  battle.Run(4);
  EXPECT_GT(Distance(game.Place(own), before), 3) << "the vehicle doesn't move";
  for (const char* step : {"s", "s", "s", "w"}) {  // reverse, whatever the gear was, then neutral
    for (BattleRig::Game& one : battle.games) one.Drive(step);
    battle.Run(0.2);
  }
  // The vehicles roll to a stop. Only at rest can the places be compared for a distance of exactly
  // 0.
  battle.Run(6);
  for (int id = 1; id <= 4; ++id) EXPECT_EQ(Distance(battle[0].Place(id), game.Place(id)), 0) << "vehicle " << id;
  // Each reason for which the server has refused input becomes a failure of its own, with its
  // count.
  for (const auto& [why, count] : battle.Battle().Refusals()) ADD_FAILURE() << why << ": " << count;
}

// The display exists already while the loading screen covers it.
TEST(LateComer, KeysOpenNothingBehindTheLoadingScreen) {
  BattleRig battle({.players = 1, .targets = 1, .map = "Twinford"});
  localserver::SeatPlan late{.role = "1", .camp = 1, .vehicle = localserver::VehicleOf(110025)};
  ASSERT_TRUE(battle.battles->Join(battle.battle, late));
  BattleRig::Game& game = battle.games.emplace_back(battle, "1");
  game.Start();
  // Describes the moment in question: the map's display exists, yet the loading screen is still
  // up.
  const auto isCovered = [] { return UIHelper::IsLoading() && Hud<MipmapUI>(); };
  ASSERT_TRUE(battle.Until([&] { return game.Running() && game.In(isCovered); }));
  for (const char* key : {"m", "return", "tab", "escape"}) {
    game.Play("key " + std::string(key) + " tap");
    battle.Step();
  }
  // Had loading ended during the key presses, the checks below would prove nothing.
  EXPECT_TRUE(game.In(isCovered));
  ASSERT_TRUE(battle.Until([&] { return game.Ready(); }));
  game.In([] {
    EXPECT_TRUE(UISubsystem::IsTop<ArenaBattleUI>());
    EXPECT_FALSE(MapView::Ins().Enlarged());
    const auto chat = Hud<ArenaChatUI>();
    // A chat that hasn't been created counts as closed.
    EXPECT_FALSE(chat && chat->IsChatInputing());
  });
}

TEST(LateComer, TheBattleGoesOnWhenTheyReplacePlayersWhoHaveLeft) {
  BattleRig battle({.players = 3, .map = "Twinford"});
  battle.Run(3);
  for (const char* role : {"1", "2"}) battle.battles->Leave(role);
  for (const char* role : {"3", "4"}) {
    ASSERT_TRUE(
        battle.battles->Join(battle.battle, {.role = role, .camp = 1, .vehicle = localserver::VehicleOf(110025)}));
    BattleRig::Game& game = battle.games.emplace_back(battle, role);
    game.Start();
    ASSERT_TRUE(battle.Until([&] { return game.Ready(); })) << role;
    battle.Run(2);
    const int before = battle[0].Frame();
    battle.Run(2);
    // The first client must advance by more than 30 frames in two seconds, so the battle isn't
    // held up by those who left or by the newcomer.
    EXPECT_GT(battle[0].Frame(), before + 30) << role;
  }
}
