/*
 * Tests what lies on the ground: mines, fire, gas, veils and crates. Mines are laid by a client's
 * message, which uses up the rack, while the other traps are put down directly with `LayTrap`.
 * Clients then report who touched a trap, and the battle decides from places, sides and time
 * whether that is true. Most tests move vehicles by hand onto a trap, let time pass, and compare
 * hit points, buffs and the traps that are left.
 */
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Traps.h"
#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/BattleProps.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

constexpr std::uint32_t kMineSlot = 4, kBurning = 10008, kDropCrate = 10023;  // a slot; rows of StdTrap

struct TrapBattle : TestBattle {
  explicit TrapBattle(int players = 4) : TestBattle(players) {
    UseTables();
    for (localserver::Seat& seat : battle->Seats()) seat.vehicle = localserver::VehicleOf(110024);
    Begin();
  }
  static TPosition At(const localserver::Place& place) { return {.x = place.x, .y = place.y, .z = place.z}; }
  // Returns how many traps there are in the whole battle, not whether this one was laid: a mine
  // that can't be laid leaves the number as it was.
  std::size_t Lay() {
    TCM_PLACE_MINE mine{.weaponSlotIndex = kMineSlot};
    mine.pos.Make().x = 1e6f;  // it lies where the vehicle is
    Say(1, mine);
    return battle->Traps().size();
  }
  // The vehicle must have this property, as a missing one isn't checked for.
  int Speed(int id) {
    return std::ranges::find(Seat(id).vehicle.props, VehicleProp::Speed, &TProp::prop_id)->prop_value;
  }
};

}  // namespace

TEST(TrapRules, AMineExplodesOnceAndSlowsItsTarget) {
  TrapBattle fight;
  EXPECT_EQ(fight.Lay(), 1u);
  const std::uint32_t mine = fight.battle->Traps().begin()->first;
  // The camps start 100 m apart, so this report is false and the mine has to stay.
  fight.Say(2, TCM_TRIGGLE_TRAP{.trapID = mine});
  EXPECT_EQ(fight.battle->Traps().size(), 1u) << "no vehicle is near";

  fight.Seat(2).place = fight.Seat(1).place;
  const int hp = fight.Seat(2).hp, speed = fight.Speed(2);
  fight.Say(2, TCM_TRIGGLE_TRAP{.trapID = mine});
  EXPECT_EQ(fight.Seat(2).hp, hp) << "its owner has a second to leave";
  // Standing on the mine doesn't set it off, even when it is armed after this second; that takes a
  // report.
  fight.Live(1);
  EXPECT_TRUE(fight.Seat(2).buffs.empty());
  fight.Say(2, TCM_TRIGGLE_TRAP{.trapID = mine});
  const int taken = hp - fight.Seat(2).hp;
  // A second report for the same mine, now from its owner's game, must add no damage and no second
  // message about its removal.
  fight.Say(1, TCM_TRIGGLE_TRAP{.trapID = mine});
  fight.Run(0.2);
  EXPECT_GT(taken, 1200);
  EXPECT_EQ(hp - fight.Seat(2).hp, taken);
  EXPECT_EQ(fight[3].Count(CMD_TYPE_ARENA_LOGIC, SM_DEL_TRAP), 1);
  EXPECT_EQ(fight[3].Last<TSM_ADD_BUFFER>().RemoteID, 2u);
  // At most half the speed, rounded down: from 41, the limit is 20 + 1, so 20 passes and 21
  // doesn't.
  EXPECT_LT(fight.Speed(2), speed / 2 + 1);
  fight.Live(6);
  EXPECT_EQ(fight.Speed(2), speed);
}

// Ranks and forging enlarge the blast: property 1008 of the rack.
TEST(TrapRules, AMineReachesAsFarAsItsRackSays) {
  TrapBattle fight;
  // Has to happen before the mine is laid, which takes its reach from the rack.
  for (TWEAPON_INFO& weapon : fight.Seat(1).vehicle.weapons)
    for (TProp& prop : weapon.props)
      if (prop.prop_id == WeaponProp::BlastRadius[5]) prop.prop_value = 13'000;
  fight.Lay();
  EXPECT_EQ(fight.battle->Traps().begin()->second.damageDistance, 13'000u);
  fight.Seat(2).place = fight.Seat(1).place;
  // Both stand 12 m from the mine, within the 13 m of its blast (13'000 is in millimetres). Only 4
  // is an enemy of its owner.
  for (const int id : {3, 4}) (fight.Seat(id).place = fight.Seat(1).place).x += 12;
  const int hp = fight.Seat(4).hp;
  fight.Live(1);
  fight.Say(2, TCM_TRIGGLE_TRAP{.trapID = fight.battle->Traps().begin()->first});
  EXPECT_LT(fight.Seat(4).hp, hp);
  EXPECT_EQ(fight.Seat(3).hp, hp) << "on the same side as the mine";
}

// Fast vehicles have left it when the first game reports that.
TEST(TrapRules, AMineHitsWhoTouchedIt) {
  struct Case {
    float from, to;  // metres from the mine
    bool touches;
  };
  // The first vehicle stood on the mine and is 20 m away when the report comes: it is hit. The
  // second came from 30 m to 14 m and never touched it, so it isn't.
  for (const Case& one : {Case{0, 20, true}, {30, 14, false}}) {
    TrapBattle fight;
    fight.Lay();
    const localserver::Place mine = fight.Seat(1).place;
    fight.Seat(2).place = localserver::Ahead(mine, one.from);
    fight.Seat(4).place = localserver::Ahead(mine, -16);
    // Arms the mine, and lets the battle see the vehicle at its first place before it is moved
    // away.
    fight.Live(4);
    fight.Seat(2).place = localserver::Ahead(mine, one.to);
    fight.Say(1, TCM_TRIGGLE_TRAP{.trapID = fight.battle->Traps().begin()->first});
    EXPECT_EQ(fight.Seat(2).hp < fight.Seat(2).maxHp, one.touches);
    EXPECT_EQ(fight.Seat(4).hp, fight.Seat(4).maxHp) << "too far away";
  }
}

TEST(TrapRules, MinesComeBackSlowly) {
  TrapBattle fight;
  fight.Lay();
  fight.Lay();
  // The rack holds two, so the third attempt changes nothing and the client is told that it has
  // none left.
  EXPECT_EQ(fight.Lay(), 2u);
  EXPECT_EQ(fight[1].Last<TSM_WEAPON_STATUS>().bulletCount, 0u);
  // 13 s bring back one mine, not two: the next attempt succeeds and the one after it fails.
  fight.Live(13);
  EXPECT_EQ(fight.Lay(), 3u);
  EXPECT_EQ(fight.Lay(), 3u);
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  fight.battle->Relive(fight.Seat(1));
  EXPECT_EQ(fight.Lay(), 4u) << "after the respawn the vehicle has all its mines";
  // The mines already laid outlast their owner, so the number stays at 4 instead of falling.
  fight.battle->Kill(fight.Seat(1), fight.Seat(1));
  EXPECT_EQ(fight.Lay(), 4u) << "wrecks lay none";
}

TEST(TrapRules, AbilitiesReturnMinesAndNothingElseDoes) {
  constexpr auto kMine = std::uint32_t(EVehicleEquipmentType::Equipment_Mine),
                 kGun = std::uint32_t(EVehicleEquipmentType::Equipment_CassetteGun);
  TrapBattle fight;
  fight.Lay();
  fight.Lay();
  // The rack is empty after two mines, so only the returned one makes a third possible.
  fight.battle->Bring({.seat = fight.Seat(1), .equipType = kMine, .rounds = 1});
  EXPECT_EQ(fight[1].Count(CMD_TYPE_ARENA_LOGIC, SW_WEAPON_INC_BULLET), 1);
  EXPECT_EQ(fight.Lay(), 3u);
  // Rounds for another type of weapon must not fill the rack.
  fight.battle->Bring({.seat = fight.Seat(1), .equipType = kGun, .rounds = 1});
  EXPECT_EQ(fight.Lay(), 3u);
  // Laying from an empty rack is no reason for a refusal, but naming a slot that holds a gun is.
  EXPECT_TRUE(fight.battle->Refusals().empty());
  fight.Say(1, TCM_PLACE_MINE{.weaponSlotIndex = 1});
  EXPECT_EQ(fight.battle->Refusals().size(), 1u) << "a gun";
}

TEST(TrapRules, AReturnedPlayersGameLearnsHowManyMinesAreLeft) {
  TrapBattle fight;
  // Reconnects with a full rack, about which the game needs no message.
  fight.Load(1);
  EXPECT_EQ(fight[1].Count(CMD_TYPE_ARENA_LOGIC, SM_WEAPON_STATUS), 0);
  fight.Lay();
  // One of two mines is laid and 2 s of its reload pass, so the status must report 1 mine and
  // about 2000 ms.
  fight.Run(2);
  fight.Load(1);
  const auto rack = fight[1].Last<TSM_WEAPON_STATUS>();
  EXPECT_EQ(rack.bulletCount, 1u);
  EXPECT_NEAR(rack.elapsingCDTime, 2000, 100);
}

TEST(TrapRules, HelicoptersFlyOverFireAndMines) {
  constexpr std::uint32_t kHelicopter = 110038;
  TrapBattle fight;
  fight.Seat(2).vehicle = localserver::VehicleOf(kHelicopter);
  fight.Seat(2).place = fight.Seat(1).place;
  fight.Lay();
  fight.Say(2, TCM_TRIGGLE_TRAP{.trapID = fight.battle->Traps().begin()->first});
  localserver::LayTrap(fight.Seat(1), kBurning, TrapBattle::At(fight.Seat(1).place));
  const std::uint32_t crate = localserver::LayTrap(fight.Seat(1), kDropCrate, TrapBattle::At(fight.Seat(1).place));
  TCM_TRIGGLE_TRAP touched{.trapID = crate};
  touched.HitInfo.push_back({.HitRemoteID = 2});
  fight.Say(2, touched);
  fight.Live(3);
  // The mine, the fire and the crate are all still there, although the helicopter was at their
  // place and its game reported two of them.
  EXPECT_EQ(fight.battle->Traps().size(), 3u);
  EXPECT_EQ(fight.Seat(2).hp, fight.Seat(2).maxHp);
}

TEST(TrapRules, AVeilGoesWithItsHelicopterAndEndsWithIt) {
  constexpr std::uint32_t kVeil = 10001, kInSmoke = 1004;  // StdTrap, StdScienceBuff
  TrapBattle fight;
  localserver::Seat& pilot = fight.Seat(2);
  const std::uint32_t veil = localserver::LayTrap(pilot, kVeil, TrapBattle::At(pilot.place));
  // The veil was laid at the old place, so a buff 100 m further on shows that it has followed.
  pilot.place.x += 100;
  fight.Live(4);
  EXPECT_TRUE(std::ranges::any_of(pilot.buffs, [](const auto& one) { return one.second.stdBuffer == kInSmoke; }));
  fight.battle->Kill(pilot, fight.Seat(1));
  EXPECT_FALSE(fight.battle->FindTrap(veil));
}

TEST(TrapRules, FireBurnsEnemiesAndCratesAreForTheFirst) {
  TrapBattle fight;
  fight.Seat(2).place = fight.Seat(3).place = fight.Seat(1).place;
  const std::uint32_t fire = localserver::LayTrap(fight.Seat(1), kBurning, TrapBattle::At(fight.Seat(1).place));
  TCM_TRIGGLE_TRAP takes{.trapID = fire};
  takes.HitInfo.push_back({.HitRemoteID = 2});
  fight.Say(2, takes);
  // Unlike a crate, a fire isn't used up by a report.
  EXPECT_TRUE(fight.battle->FindTrap(fire));
  fight.Live(3);
  EXPECT_LT(fight.Seat(2).hp, fight.Seat(2).maxHp);
  EXPECT_EQ(fight.Seat(3).hp, fight.Seat(3).maxHp) << "their own side";

  const std::uint32_t crate = localserver::LayTrap(fight.Seat(1), kDropCrate, TrapBattle::At(fight.Seat(1).place));
  const auto take = [&](std::uint32_t id) {
    TCM_TRIGGLE_TRAP touched{.trapID = crate};
    touched.HitInfo.push_back({.HitRemoteID = id});
    fight.Say(int(id), touched);
  };
  // Halves the hit points of both, since a repair couldn't be seen on whole vehicles.
  fight.Seat(3).hp /= 2;
  fight.Seat(1).hp /= 2;
  const int hurt = fight.Seat(3).hp, other = fight.Seat(1).hp;
  take(3);
  // The crate went to vehicle 3, so the second finder must gain nothing, even though it laid the
  // crate itself.
  take(1);
  fight.Live(2);
  EXPECT_GT(fight.Seat(3).hp, hurt);
  EXPECT_EQ(fight.Seat(1).hp, other);
}

TEST(TrapRules, GasHarmsNobodyBeforeItsBombIsDown) {
  constexpr std::uint32_t kGas = 10014;  // StdTrap
  TrapBattle fight;
  fight.Seat(2).place = fight.Seat(1).place;
  localserver::LayTrap(fight.Seat(1), kGas, TrapBattle::At(fight.Seat(1).place));
  // After 1.3 s the gas does nothing yet, not even to an enemy in the middle of it; the harm comes
  // within the next 3 s.
  fight.Run(1.3);
  EXPECT_TRUE(fight.Seat(2).buffs.empty());
  fight.Live(3);
  EXPECT_LT(fight.Seat(2).hp, fight.Seat(2).maxHp);
}

TEST(TrapRules, SuppliesAreForLivingTeamMates) {
  constexpr std::uint32_t kSupply = 10021;  // StdTrap
  TrapBattle fight(6);
  for (const int id : {2, 3, 5}) fight.Seat(id).place = fight.Seat(1).place;
  // Leaves vehicle 5 as a wreck beside vehicle 1, which the loop over the finders below relies on.
  for (int i = 0; i < 9; ++i) {
    fight.battle->Relive(fight.Seat(5), fight.Seat(1).place);
    fight.battle->Kill(fight.Seat(5), fight.Seat(5));
    EXPECT_TRUE(fight.battle->Traps().empty()) << "who destroys itself leaves nothing";
  }
  const std::uint32_t crate = localserver::LayTrap(fight.Seat(1), kSupply, TrapBattle::At(fight.Seat(1).place));
  // In this order: who laid it, an enemy, a wreck of the own side and a living team mate. The last
  // one must stay last, because it is the only one that uses up the crate.
  for (const std::uint32_t finder : {1u, 2u, 5u, 3u}) {
    TCM_TRIGGLE_TRAP touched{.trapID = crate};
    touched.HitInfo.push_back({.HitRemoteID = finder});
    fight.Say(1, touched);
    EXPECT_EQ(fight.battle->FindTrap(crate) != nullptr, finder != 3) << finder;
  }
}
