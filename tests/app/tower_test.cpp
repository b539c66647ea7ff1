// The challenge tower: from its card into a battle, and back with the rewards.
#include "localserver/battle/modes/Tower.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/input_script.h"
#include "engine/ui/touch.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_TEAM.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

// Plays the challenge tower in a lobby rig that holds both the client's screens and the server's
// world. The first test clicks from the mode card into a battle, ends that battle on the server,
// and checks the reward, the next floor and the day's count. The second skips the screens: it
// sends the request for a floor with two vehicles and has the first destroyed. Both wait until the
// player has a seat in a running battle before they take a reference to it.
class BattleModeSelectUILogic;

using namespace localserver;

TEST(Tower, FiveClicksLeadFromItsCardToTheNextFloor) {
  LobbyRig rig;
  rig.Login("Ann", 12);
  UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ModeNameLabel"); }));
  std::string card = "ModeProfile#1";
  // The card is found by its label, so the order of the modes doesn't matter.
  for (int i = 2; rig.Text(card + "/ModeNameLabel") != "Challenge tower"; ++i)
    card = "ModeProfile#" + std::to_string(i);
  // The button may lie too far to the right to be clicked. Each drag pulls the list 300 pixels to
  // the left, and the position is read anew after a second.
  while (engine::ToScreen(*rig.Find(card + "/StartButton"), {}).x > 1200) {
    rig.Drag("ModeView", {-300, 0});
    rig.Step(1);
  }
  rig.Click(card + "/StartButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("TowerOfChallengeFrame"); }));
  EXPECT_EQ(rig.Text("LevelNameLabel"), "Floor 1: The village");
  rig.Click("ShopButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("CommonItem#3"); }));
  rig.Click("CloseButton");
  ASSERT_TRUE(rig.Until([&] { return !rig.Shown("CommonItem"); }));
  rig.Click("StartBattleButton");
  rig.Step(0.5);
  rig.Click("UserVehicleList/VehicleItem#1");
  EXPECT_TRUE(rig.Shown("FightVehicleItem1/VehicleNameLabel"));
  rig.Click("CancleButton");
  rig.Step(0.5);
  rig.Click("StartBattleButton");  // the previous selection is gone
  rig.Step(0.5);
  EXPECT_FALSE(rig.Shown("FightVehicleItem1/VehicleNameLabel"));
  rig.Click("UserVehicleList/VehicleItem#1");
  rig.Click("FightButton");
  Fights& fights = rig.World().lobby.Part<Fights>();
  ASSERT_TRUE(rig.Until([&] { return fights.SeatOf(rig.Player()) && fights.SeatOf(rig.Player())->battle.Fighting(); }));
  Seat& own = *fights.SeatOf(rig.Player());
  own.orders = 5;
  // Counted before the battle ends, so the 20 below are the gain from this victory alone.
  const std::int64_t coins = rig.Player().Count(2015);
  own.battle.End(0, BATTLEPROP::EBattleWinReasonKillCount);
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ClimbTowerBattleResultFrame/QuitBtn"); }));
  EXPECT_EQ(rig.Player().Count(2015), coins + 20);
  rig.Click("ClimbTowerBattleResultFrame/QuitBtn");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("TowerOfChallengeFrame"); }));
  EXPECT_EQ(rig.Text("LevelNameLabel"), "Floor 2: Cut off");
  EXPECT_EQ(rig.Text("CurBattleTimesLabel"), "Victories left today: 4/5");
}

TEST(Tower, TheNextVehicleGoesOnWhereTheLastOneWasDestroyed) {
  LobbyRig rig;
  rig.Login("Ann", 12);
  Fights& fights = rig.World().lobby.Part<Fights>();
  rig.World().lobby.Do("a floor", [&] {
    // With two floors won, floor 3 in the request is the next one.
    FloorsWon(rig.Player()) = 2;
    PROTO_TEAM::TCM_TEAM_CREATE_PVE_ALONE request{.StdModeID = 701, .LevelId = 3};
    request.SelectedVehicle.Make().VehicleID = 110024;
    request.NotSelectedVehicles.push_back({.VehicleID = 110025});
    rig.World().lobby.Serve(rig.Player().role, NetProtocolManager::MessageOf(request));
  });
  ASSERT_TRUE(rig.Until([&] { return fights.SeatOf(rig.Player()) && fights.SeatOf(rig.Player())->battle.Fighting(); }));
  Seat& own = *fights.SeatOf(rig.Player());
  own.battle.Kill(own, *own.battle.Find(2));
  ASSERT_TRUE(rig.Until([&] { return !own.dead; }));
  // The id of the vehicle that the client drives, or 0 while there is none, it still loads or it
  // is destroyed. So the wait below lasts through the whole change from 110024 to 110025.
  const auto driven = [] {
    const GameArenaManager* arena = GameArenaManager::Manager();
    const auto vehicle = arena ? arena->GetLocalVehicle() : nullptr;
    return vehicle && vehicle->VehicleResLoadFinished && !vehicle->IsDie() ? vehicle->Data().StdVehicle()->id : 0;
  };
  ASSERT_TRUE(rig.Until([&] { return driven() == 110025; }));
  // This is the place in the server's seat, so the distance below also shows that the movement
  // reached the server.
  const Place before = own.place;
  // Two taps, then six seconds without input: the vehicle has to keep moving by itself.
  for (int i = 0; i < 2; ++i) {
    engine::PlayInput("key w tap");
    rig.Step(0.3);
  }
  rig.Step(6);
  EXPECT_GT(Distance(own.place, before), 5) << "the player drives on";
}
