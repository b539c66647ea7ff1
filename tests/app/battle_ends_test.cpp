// Whole battles of each mode, to each of their ends: the player sees the result, closes it and is back in a hall that
// works. Then the same once more. With PICTURES=FOLDER it takes a screenshot of each end.
#include "battle/arena/BattleReportDataManager.h"
#include "battle/hud/ArenaBattleUI.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/results/ModePage.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "io/input/CameraInput.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Bases.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/battle/modes/Tower.h"
#include "scene/camera/CameraFallow.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

#include <algorithm>
#include <cstdlib>

using namespace localserver;

class DepotMainUILogic;
std::span<const ScreenRow> ResultsScreens();  // of battle/results

namespace {

// ---- what brings the end; called several times a second while the player fights

void Wait(Battle&, Seat&) {}
// Repeated calls matter: a vehicle that comes back is destroyed again until the battle ends. In
// modes without sides each seat has its own camp, so this hits everyone but the player.
void DestroyEnemies(Battle& battle, Seat& own) {
  for (Seat& seat : battle.Seats())
    if (seat.camp != own.camp && !seat.dead) battle.Kill(seat, own);
}
// Includes the player's own vehicle but spares the target, so that the battle ends through the
// lost vehicles and not through a lost truck or base. The last seat serves as the one who destroys
// them.
void LoseVehicles(Battle& battle, Seat& own) {
  for (Seat& seat : battle.Seats())
    if (seat.camp == own.camp && seat.id != battle.plan.target && !seat.dead) battle.Kill(seat, battle.Seats().back());
}
// Finds the base of the enemy, or of the own side if enemys is false, by the vehicle id that the
// level names as its target. The result is used without a check, so the battle must have both
// bases.
Seat& BaseOf(Battle& battle, bool enemys, const Seat& own) {
  return *std::ranges::find_if(battle.Seats(), [&](const Seat& seat) {
    return (seat.camp != own.camp) == enemys && seat.vehicle.StdVehicleID == battle.plan.level.target;
  });
}
void DestroyBase(Battle& battle, Seat& own) { battle.Kill(BaseOf(battle, true, own), own); }
void LoseBase(Battle& battle, Seat& own) { battle.Kill(BaseOf(battle, false, own), BaseOf(battle, true, own)); }
// The target is the truck in a convoy and the base in a defence.
void LoseTarget(Battle& battle, Seat&) { battle.Kill(*battle.Find(battle.plan.target), *battle.Find(2)); }
// Spreads the own side over the flags in turn. With three flags, two vehicles go to the first and
// the second; with the single flag in the centre, both go there.
void TakeFlags(Battle& battle, Seat& own) {
  const BattleMap& map = battle.plan.map;
  const std::vector<localserver::Place> flags =
      battle.plan.mode == EBattleMode::EBattleModeMultiFlag ? map.flags : std::vector{*map.centre};
  std::size_t next = 0;
  for (Seat& seat : battle.Seats()) {
    if (seat.camp != own.camp) continue;
    const localserver::Place& flag = flags[next++ % flags.size()];
    // Vehicles that are already near stay where they are, so they aren't moved at each call. The
    // offset keeps them apart: seat 3 stands 6 to the side. An offset above 10 would move the
    // vehicle every time.
    if (Distance(seat.place, flag) > 10) battle.MoveTo(seat, {flag.x + float(seat.id) * 2, flag.y, flag.z});
  }
}
// Sets the truck on another point of the road each second, and the player beside it whenever the
// distance exceeds 20. The point follows from the battle's clock: in second 7 of a road with five
// points it is 7 % 5, the point with index 2.
void BringTruckHome(Battle& battle, Seat& own) {
  Seat& truck = *battle.Find(battle.plan.target);
  const auto& road = battle.plan.map.road;
  const std::size_t next = std::size_t(battle.Frame() / Battle::kFramesPerSecond) % road.size();  // in their order
  if (Distance(truck.place, road[next]) > 5) battle.MoveTo(truck, road[next]);
  if (Distance(truck.place, own.place) > 20) battle.MoveTo(own, {truck.place.x + 8, truck.place.y, truck.place.z});
}
// Goes through the player's own interface and leaves the server's battle alone, so neither
// argument is needed.
void Leave(Battle&, Seat&) { ArenaBattleUI::BackToDepot(); }

// One way for a battle to end: the mode to play, and the function that is called again and again
// until the battle is over. The name also serves for the test and its screenshot.
struct End {
  const char* name;
  EMatchMode mode;
  EBattleMode rules;
  void (*bring)(Battle& battle, Seat& own);
  int seconds = 0;  // time limit of the battle; 0: the mode's own
  int floor = 0;    // of the tower
};
using enum EMatchMode;
using enum EBattleMode;
// Wait does nothing, so each row with it needs a time limit; 8 seconds keep those battles short.
// The melee sets a limit as well, but fights until the time is up. Rows with the floor 1 and a
// limit of 0 keep the tower's own time.
constexpr End kEnds[] = {
    {"TeamFightByPoints", EMatchModeNormal, EBattleModeNormal, DestroyEnemies},
    {"TeamFightByTime", EMatchModeNormal, EBattleModeNormal, Wait, 8},
    {"TeamFightThatAllLeave", EMatchModeNormal, EBattleModeNormal, Leave},
    {"LadderByPoints", EMatchModeLadder, EBattleModeNormal, LoseVehicles},
    {"KillsByPoints", EMatchModeNormal, EBattleModeKillCount, DestroyEnemies},
    {"KillsByTime", EMatchModeNormal, EBattleModeKillCount, Wait, 8},
    {"OneFlagTaken", EMatchModeNormal, EBattleModeCenterFlag, TakeFlags},
    {"OneFlagByTime", EMatchModeNormal, EBattleModeCenterFlag, Wait, 8},
    {"SeveralFlagsByPoints", EMatchModeNormal, EBattleModeMultiFlag, TakeFlags},
    {"SeveralFlagsAllDestroyed", EMatchModeNormal, EBattleModeMultiFlag, DestroyEnemies},
    {"SeveralFlagsOwnSideDestroyed", EMatchModeNormal, EBattleModeMultiFlag, LoseVehicles},
    {"SeveralFlagsByTime", EMatchModeNormal, EBattleModeMultiFlag, Wait, 8},
    {"BasesEnemysDestroyed", EMatchModePVPDefend, EBattleModePVPDefendAthena, DestroyBase},
    {"BasesOwnDestroyed", EMatchModePVPDefend, EBattleModePVPDefendAthena, LoseBase},
    {"BasesByTime", EMatchModePVPDefend, EBattleModePVPDefendAthena, Wait, 8},
    {"GuildWarByPoints", EMatchModeLegionWar, EBattleModeArmyBattle, DestroyEnemies},
    {"GuildWarByTime", EMatchModeLegionWar, EBattleModeArmyBattle, Wait, 8},
    {"CustomRoomByPoints", EMatchModeCustom, EBattleModeNormal, DestroyEnemies},
    {"MeleeByTime", EMatchModeNormalScuffle, EBattleModeNormalScuffle, DestroyEnemies, 12},
    {"RaceByTime", EMatchModeRace, EBattleModeRacingRazi, Wait, 8},
    {"RaceThatAllLeave", EMatchModeRace, EBattleModeRacingRazi, Leave},
    {"ConvoyArrives", EMatchModePVEEscort, EBattleModePVEEscort, BringTruckHome},
    {"ConvoyLosesItsTruck", EMatchModePVEEscort, EBattleModePVEEscort, LoseTarget},
    {"ConvoyByTime", EMatchModePVEEscort, EBattleModePVEEscort, Wait, 8},
    {"ConvoyAllDestroyed", EMatchModePVEEscort, EBattleModePVEEscort, LoseVehicles},
    {"ConvoyThatAllLeave", EMatchModePVEEscort, EBattleModePVEEscort, Leave},
    {"DefenceOfAllWaves", EMatchModePVEDefend, EBattleModePVEDefendAthena, DestroyEnemies},
    {"DefenceLosesItsBase", EMatchModePVEDefend, EBattleModePVEDefendAthena, LoseTarget},
    {"DefenceByTime", EMatchModePVEDefend, EBattleModePVEDefendAthena, Wait, 8},
    {"EndlessAllDestroyed", EMatchModeInfinite, EBattleModeInfinite, LoseVehicles},
    {"EndlessByTime", EMatchModeInfinite, EBattleModeInfinite, Wait, 8},
    {"TowerWon", EMatchModeClimbingTower, EBattleModeClimbingTower, DestroyEnemies, 0, 1},
    {"TowerLost", EMatchModeClimbingTower, EBattleModeClimbingTower, LoseVehicles, 0, 1},
    {"TowerByTime", EMatchModeClimbingTower, EBattleModeClimbingTower, Wait, 8, 1},
    {"TestDriveThatAllLeave", EMatchModeTestDrive, EBattleModeTestDrive, Leave},
};
// GoogleTest finds this function by its name and prints the row's name instead of its bytes.
void PrintTo(const End& end, std::ostream* out) { *out << end.name; }

// Builds the battle in a fixed order: the player's seat, then the other seats for the kind of
// mode, and last the settings that must hold for all seats or override what the mode has set.
BattlePlan PlanOf(const End& end, const Player& player) {
  Lobby& lobby = player.lobby;
  BattlePlan plan{.map = BattleMaps::Any(end.rules),
                  .mode = end.rules,
                  .matchMode = end.mode,
                  .countdown = 2,
                  .endless = end.rules == EBattleModeTestDrive};
  plan.seats.push_back(SeatOf(player, Garage::Chosen(player, 0), 0));
  if (IsMission(end.mode)) {
    MakeMission(lobby, plan, int(player.Level()));
  } else if (end.floor) {
    MakeFloor(lobby, plan, *GetMetaData<StdClimbingTower>(end.floor));
  } else {
    // Adds one vehicle to camp 0 and two to camp 1, which gives four seats with the player's.
    for (const std::uint32_t camp : {0u, 1u, 1u}) plan.seats.push_back({.camp = camp, .vehicle = VehicleOf(110024)});
    if (end.rules == EBattleModePVPDefendAthena) MakeBases(lobby, plan, int(player.Level()));
    // Without sides each seat gets a camp of its own, counted up from kAlone: the first has
    // kAlone, the second kAlone + 1. This has to wait until all seats are in the plan.
    if (!plan.HasSides())
      for (std::size_t i = 0; i < plan.seats.size(); ++i) plan.seats[i].camp = kAlone + std::uint32_t(i);
  }
  // Seats with a role keep the AI that they were given.
  for (SeatPlan& seat : plan.seats)
    if (seat.role.empty()) seat.vehicle.AIkismit = "stand";
  // Comes after the mission or the floor has been made, so that the short limit wins over theirs.
  if (end.seconds) plan.seconds = end.seconds;
  return plan;
}

struct BattleEnds : testing::TestWithParam<End> {
  BattleEnds() { rig.Login("Ann", 12); }

  // Closes the screens that belong between a battle and the hall: its results, and the page of its mode. Any other one
  // blocks the way.
  bool InHall() {
    // Meant to be polled: each call closes one screen at most and returns false, so the next call
    // judges what has appeared below. It returns true only when the lobby is on top and its play
    // button can be seen.
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    // The check of top matters: with no screen open and none of this type, two empty references
    // would count as equal.
    const auto isTop = [&top](const ScreenType& type) { return top && top == UISubsystem::GetUI(type); };
    const UIBase* const screen = top.get();
    const std::string name = screen ? ClassName(typeid(*screen)) : "";
    // Results are recognised by their class name alone. A new result screen whose name has neither
    // word would be taken for something that blocks the way.
    const bool isResult = name.find("Result") != name.npos || name.find("Report") != name.npos;
    if (!isResult && !isTop(ModePageOf(std::uint32_t(GetParam().mode))))
      return rig.InLobby() && UISubsystem::IsTop<DepotMainUILogic>() && rig.Shown("PlayButton");
    // The first of these buttons that is shown gets the click, so their order decides when a
    // screen has several.
    for (const char* button : {"BackDepot", "QuitBtn", "CloseButton", "MainCloseButton", "BackButton"})
      if (rig.Shown(button)) {
        rig.Click(button);
        rig.Step(1);  // it closes
        return false;
      }
    // None of the buttons is shown yet, so the caller tries again until its time runs out.
    return false;
  }
  // Tells a failed test which screen is in the way.
  static std::string OnTop() {
    const UIBase* const top = UISubsystem::GetTopUI().get();
    return top ? ClassName(typeid(*top)) + " is open" : "no screen is open";
  }

  LobbyRig rig;
};

TEST_P(BattleEnds, LeadBackToTheHall) {
  Fights& fights = rig.World().lobby.Part<Fights>();
  // The second round runs in the same lobby, so it also meets whatever the first battle has left
  // behind.
  for (const char* time : {"first", "second"}) {
    SCOPED_TRACE(time);
    std::string battle;
    rig.World().lobby.Do("a battle", [&] { battle = fights.Start(PlanOf(GetParam(), rig.Player())); });
    ASSERT_TRUE(rig.Until(InBattle));
    bool fought = false, followed = false;
    ASSERT_TRUE(rig.Until([&] {
      // Looked up again at each poll, since the battle or the player's seat may be gone by then.
      // Either of these counts as the end, just as a battle that is over or that the player has
      // left.
      Battle* running = fights.battles.Find(battle);
      Seat* own = running ? running->SeatOf(rig.Player().Uid()) : nullptr;
      if (!own || running->Over() || !InBattle()) return true;
      if (running->Fighting()) {
        const Ref<CameraFallow> camera = CameraFallow::GetCameraFallow();
        fought = true;
        // Stays true once the camera has been on the player's own vehicle, so a later look at
        // another one doesn't matter.
        followed |= camera && camera->GetTargetVehicle() == VehicleLocalPlayer::GetVehicle();
      }
      // Leaving is tried during the countdown too, while the other ways wait for the fight. With
      // the step below they are called about five times a second.
      if (running->Fighting() || GetParam().bring == Leave) GetParam().bring(*running, *own);
      rig.Step(0.2);
      return false;
    })) << "the battle doesn't end";
    // Compares the two instead of asking for true: a player who leaves before the fight has
    // neither fought nor been followed, and that is fine.
    EXPECT_EQ(followed, fought) << "the camera never followed the player's own vehicle";
    if (std::getenv("PICTURES")) {
      rig.Step(2);
      rig.Picture(GetParam().name);
    }
    ASSERT_TRUE(rig.Until([&] { return InHall(); })) << "the way back is blocked: " << OnTop();
    // A screen that pops up late would be missed by the first look, so the hall has to be reached
    // once more after two seconds.
    rig.Step(2);
    ASSERT_TRUE(rig.Until([&] { return InHall(); })) << "something else appears: " << OnTop();
    EXPECT_FALSE(BattleReportDataManager::Ins().IsHaveReportData()) << "the result would open again";
    const auto vehicle = DepotVehicleDatas::Ins().GetCurDepotVehicle();
    EXPECT_TRUE(vehicle && vehicle->GetVehicleVisual()->GetGameObject()) << "the hall has no vehicle";
    EXPECT_FALSE(fights.IsFighting(rig.Player()));
    // A fresh MoveSettings has the default gravity to compare with. The shared objects checked
    // here outlive the battle, so a value that a mode changed and didn't restore would carry over
    // into the hall and the next battle.
    EXPECT_EQ(MoveSettings::Ins().GRAVITY, MoveSettings().GRAVITY) << "that of the race remains";
    EXPECT_EQ(Clearing::Ins().radius, 0) << "trees stay hidden";
    EXPECT_FALSE(CameraInput::Ins().BlockCameraAxis);
  }
}

// Each row becomes a test under its own name, so the names must be unique and consist of letters
// and digits.
INSTANTIATE_TEST_SUITE_P(, BattleEnds, testing::ValuesIn(kEnds), [](const auto& test) { return test.param.name; });

}  // namespace
