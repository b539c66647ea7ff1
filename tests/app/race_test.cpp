// Two whole games drive a race; a pilot presses their keys.
#include "battle/arena/BattleReportDataManager.h"
#include "battle/race/RacePilot.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "engine/input_script.h"
#include "engine/ui/touch.h"
#include "tests/rig/BattleRig.h"

namespace {

// Runs two clients in one battle and checks that both agree on the race, and that touch input
// handles an item properly. Code passed to In runs inside one client, where the singletons are
// that client's own, while race.Run and race.Until move the time on. Players count from 0 but
// vehicles from 1, so player 0 has vehicle 1 and the name "P0".
struct RaceGames : testing::Test {
  BattleRig race{{.players = 2, .map = "Ringmere", .mode = EBattleMode::EBattleModeRacingRazi, .seconds = 360}};
  void Drive(std::size_t player) {
    race[player].In([] { RacePilot::Ins().Start(); });
  }
  // Asks one player's game about the vehicle with this id.
  template <class T> T Racer(std::size_t player, int id, T (*ask)(const VehicleBase&)) {
    // The vehicle is looked up inside In, because each client has its own copy of it; only the
    // plain answer comes out. The id must exist, as the result isn't checked.
    return race[player].In([&] { return ask(*GameArenaManager::Manager()->GetVehicle(id)); });
  }
  static int Lap(const VehicleBase& vehicle) { return vehicle.Race()->RaceCircle(); }
  static int Rank(const VehicleBase& vehicle) { return vehicle.Race()->RaceRealRank(); }
  static int Weapon(const VehicleBase& vehicle) { return Num(vehicle.ActivedWeapon->WeaponType); }
  // The name over the vehicle that this player sees in a place on the podium.
  std::string OnPodium(std::size_t player, int place) {
    // Empty unless the stage is active, holds a vehicle body and has a visible name tag. With two
    // racers, place 3 therefore gives "".
    return race[player].In([&] {
      const auto stage = RaceRoadCheckPointManage::Ins().GetAwardStageTransformByRank(place);
      const auto tag = engine::Find(Format("Rank{0}", place));
      const bool stands = stage && stage->Active() && engine::FindBelow(*stage, "vehicle_body");
      return stands && tag && tag->Active() ? tag->GetBelow<engine::Label>()->Text() : "";
    });
  }
};

}  // namespace

TEST_F(RaceGames, EndWithTheRightPlaces) {
  EXPECT_EQ(race[0].In([] { return RaceRoadCheckPointManage::RaceTotalCircle(); }), 2);
  // Player 1 gets a head start of 8 s, which decides the order: vehicle 2 wins, and the finish
  // times differ by about 8000, give or take 4000.
  Drive(1);
  race.Run(8);
  Drive(0);
  race[0].In([] { engine::PlayInput("key 2 tap"); });
  race.Run(1);
  EXPECT_EQ(Racer(0, 1, Weapon), Num(EVehicleEquipmentType::Equipment_MainCannon)) << "only the first has a button";
  ASSERT_TRUE(race.Until([&] { return Racer(1, 2, Lap) == 1; })) << "the first lap";
  // Lap 1 was seen only in player 0's game; this second lets the other one catch up before both
  // are compared.
  race.Run(1);
  for (const std::size_t player : {0, 1}) {  // both see the same order
    EXPECT_EQ(Racer(player, 1, Rank), 2);
    EXPECT_EQ(Racer(player, 2, Rank), 1);
    EXPECT_EQ(Racer(player, 2, Lap), 1);
  }
  const auto report = [&](std::size_t player) {
    return race[player].In([] { return BattleReportDataManager::Ins().PVERaceReportData; });
  };
  ASSERT_TRUE(race.Until([&] { return report(0) && report(1); }));  // two more minutes
  for (const std::size_t player : {0, 1}) {
    const auto places = report(player)->reports;  // the winner first
    ASSERT_EQ(places.size(), 2u);
    EXPECT_EQ(places[0].remoteId, 2u);
    EXPECT_EQ(places[1].remoteId, 1u);
    EXPECT_TRUE(places[0].missioncomplete && places[1].missioncomplete);
    EXPECT_NEAR(places[1].usedtime - places[0].usedtime, 8000, 4000);
  }
  // The message is built only when the check fails, so begin() is never read from an empty map.
  EXPECT_TRUE(race.Battle().Refusals().empty()) << race.Battle().Refusals().begin()->first;
  race.Run(6);
  for (const std::size_t player : {0, 1}) {
    EXPECT_EQ(OnPodium(player, 1), "P1");
    EXPECT_EQ(OnPodium(player, 2), "P0");
    EXPECT_EQ(OnPodium(player, 3), "");
  }
}

TEST_F(RaceGames, AFingerThatPutsAnItemAwayDoesntFire) {
  constexpr int kMissile = 1;  // StdScienceRace
  const auto touch = [&](const char* how, const char* button) {
    // The pixel is worked out inside the game, where the button is; the finished command is then
    // played from outside.
    race[0].Play(race[0].In([&] {
      const engine::Vec2 at = engine::ToScreen(*engine::Find(button));
      return Format("touch 1 {0} {1} {2}", how, at.x, at.y);
    }));
    race.Run(0.3);
  };
  const auto own = [] { return GameArenaManager::Manager()->GetLocalVehicle(); };
  const auto aims = [&] { return race[0].In([&] { return own()->Race()->Items.GetSkillBySlotId(0)->Actived; }); };
  race[0].In([&] {
    // Puts the item straight into slot 0, so nothing has to be picked up on the road.
    const PROTO_ARENA_LOGIC::TPackItem pack[] = {{.slotId = 0, .itemid = kMissile}};
    own()->Race()->Items.Replace(pack);
  });
  race.Run(0.3);
  for (const char* how : {"down", "up"}) touch(how, "SkillButton3");
  EXPECT_TRUE(aims());
  // The finger stays down: this one press must put the item away and, as checked last, not start
  // the main weapon's skill.
  touch("down", "FireButton");
  EXPECT_FALSE(aims());
  EXPECT_FALSE(race[0].In([&] { return own()->ActivedWeapon->MainWeaponSkill()->IsClientStartSkillState(); }));
}
