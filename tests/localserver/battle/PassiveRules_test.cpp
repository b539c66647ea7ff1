/*
 * Checks the passive skills, which react to damage and kills in a battle between seats 1 and 2.
 * The Passives tests bring a small science table of their own, give skills to a seat with Grant,
 * strike with Hit and then read hit points or messages. The tests after them load the usual
 * tables, go through the rows and compare the effect with the value that ScienceValues computes.
 * Reflected damage and buffs need time to show, so those tests call Run before they look.
 */
#include "base/Format.h"
#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TestTables.h"

using namespace PROTO_ARENA_LOGIC;
using localserver::Seat;

namespace {

constexpr std::uint32_t kLiner = 13001, kSalvage = 13002, kGrit = 13003, kMirror = 13004, kRhythm = 15001;
// What a vehicle of TestBattle begins with; the expectations below are shares of it.
constexpr int kHp = 9000;

struct Passives : testing::Test {
  // Declared before the battle, so that its rows are there when the battle is built and until it
  // is gone.
  const TestTables tables{
      {{&StdScience::kClass,
        "id skill_type max_level basevalue growthvalue actionid1 actionid2 actionid2_par1 CountWeaponType "
        "CountValue TriggerCD\n"
        "13001 2 3 15 5 7 1 3 0 0 0\n"     // every third hit does 15, 20, 25 % less damage
        "13002 2 3 10 0 5 2 0 0 0 0\n"     // destroying an enemy restores 10 %
        "13003 2 1 20 0 5 3 30 0 0 0\n"    // restores 20 % when hit points fall below 30 %, once per life
        "13004 2 1 10 0 6 1 2 0 0 5000\n"  // every second hit reflects 10 % to the attacker, with a cooldown of 5 s
        "15001 2 1 5 0 5 0 0 2 3 0\n"}}};  // restores 5 % after three hits with weapons of type 2
  TestBattle battle;

  void SetUp() override { battle.Begin(); }
  // Adds the skill to a battle that already runs, and it works from the next hit on.
  void Grant(int seat, std::uint32_t science, std::uint32_t level = 1) {
    battle.Seat(seat).vehicle.skills.push_back({.instID = 201, .stdID = science, .level = level, .type = 3});
  }
  // The attacker is the other seat, 3 - target: seat 1 shoots at 2, and 2 at 1. Returns the points
  // that were really taken. The weapon type matters to skills that count hits of one type.
  int Hit(int points, int target = 2, std::uint32_t weapon = 1) {
    return battle.battle->Hurt(battle.Seat(target), battle.Seat(3 - target), points, eDamage_Normal,
                               {.equipType = weapon});
  }
};

TEST_F(Passives, ReduceTheDamageOfSomeHits) {
  Grant(2, kLiner, 2);
  std::vector<int> taken;
  for (int i = 0; i < 6; ++i) taken.push_back(Hit(1000));
  // Level 2 gives 15 + 5 = 20 %, so the third and the sixth hit do 800.
  EXPECT_EQ(taken, (std::vector{1000, 1000, 800, 1000, 1000, 800}));
  // The attacker is told of the skill too.
  EXPECT_EQ(battle[1].Last<TSM_SKILL>().SkillId, kLiner);
}

TEST_F(Passives, RestoreHitPointsAfterKillsAtLowHitPointsAndAfterHits) {
  Grant(1, kSalvage);
  Grant(2, kGrit);
  // Damaged, as a repair would otherwise have nothing to restore.
  battle.Seat(1).hp = 1000;
  // Leaves 3000 of 9000, which is 33 % and still above the limit of 30 %.
  Hit(6000);
  EXPECT_EQ(battle.Seat(2).hp, 3000);
  // Now 2500 are left, 28 %, so 1800 come back at once, which makes 4300.
  Hit(500);
  EXPECT_EQ(battle.Seat(2).hp, 2500 + kHp / 5);
  Hit(3000);
  EXPECT_EQ(battle.Seat(2).hp, 1300) << "only once a life";
  // Destroys seat 2, and the killer gets 900.
  Hit(2000);
  EXPECT_EQ(battle.Seat(1).hp, 1000 + kHp / 10);
  battle.battle->Relive(battle.Seat(2));
  Grant(1, kRhythm);
  // Two of the four hits are of type 2, one short of the three that the skill needs.
  for (const std::uint32_t weapon : {2, 1, 2, 1}) Hit(10, 2, weapon);
  EXPECT_EQ(battle.Seat(1).hp, 1900);
  Hit(10, 2, 2);
  EXPECT_EQ(battle.Seat(1).hp, 1900 + kHp / 20);
}

// The shooter's game shows it as ready until it comes.
TEST_F(Passives, ARepairWaitsForDamage) {
  Grant(1, kRhythm);
  // The third hit would already trigger the skill, but the shooter has full hit points.
  for (int i = 0; i < 5; ++i) Hit(10, 2, 2);
  EXPECT_EQ(battle[1].Count(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, SM_SKILL), 0);
  battle.Seat(1).hp = 1000;
  Hit(10, 2, 2);
  EXPECT_EQ(battle.Seat(1).hp, 1000 + kHp / 20);
  // The five earlier hits gave one repair and no more; after it the count begins anew.
  Hit(10, 2, 2);
  EXPECT_EQ(battle.Seat(1).hp, 1000 + kHp / 20);
}

TEST_F(Passives, ThePlayersNextVehicleBeginsWithoutProgress) {
  Grant(1, kRhythm);
  battle.Seat(1).hp = 1000;
  for (int i = 0; i < 2; ++i) Hit(10, 2, 2);
  // The two hits from before mustn't count: with them, the third of these four would already bring
  // the repair.
  battle.Seat(1).vehicle.StdVehicleID = 110025;
  for (int i = 0; i < 2; ++i) Hit(10, 2, 2);
  EXPECT_EQ(battle.Seat(1).hp, 1000);
  Hit(10, 2, 2);
  EXPECT_EQ(battle.Seat(1).hp, 1000 + kHp / 20);
}

TEST_F(Passives, HitsOnArmourPlatesCount) {
  Grant(1, kRhythm);
  battle.Seat(1).hp = 1000;
  // The plates take the whole damage, so the hits do nothing to the vehicle itself.
  battle.battle->plates = [](const localserver::Damage& damage) { return damage.points; };
  for (int i = 0; i < 3; ++i) EXPECT_EQ(Hit(10, 2, 2), 0);
  EXPECT_EQ(battle.Seat(1).hp, 1000 + kHp / 20);
}

TEST_F(Passives, ReflectDamageWithACooldown) {
  Grant(2, kMirror);
  // The second hit reflects 100 points. The fourth would as well, but it falls within the cooldown
  // of 5 s.
  for (int i = 0; i < 4; ++i) Hit(1000);
  battle.Run(1);
  EXPECT_EQ(battle.Seat(1).hp, kHp - 100);
  battle.Run(5);
  for (int i = 0; i < 2; ++i) Hit(1000);
  battle.Run(1);
  EXPECT_EQ(battle.Seat(1).hp, kHp - 200);
}

// Each passive skill that players can learn takes effect in a battle of two, is reported to both, and is as strong as
// its description says.
TEST(LearnedPassives, DoWhatTheirTextsSay) {
  UseTables();
  int seen = 0;
  for (const StdScience& row : GetMetaDataMap<StdScience>()) {
    if (row.apply_warshiptype == 0 || (row.skill_tier != 3 && row.skill_tier != 5)) continue;
    // The level changes from row to row, so a skill with three levels is tried at 1, 2 or 3
    // without running each row several times.
    const int level = 1 + seen++ % int(row.max_level);
    const float says = ScienceValues::GetTriggerValueRound(row, level);  // the value in its description
    SCOPED_TRACE(Format("{0} at level {1}: {2}", row.id, level, says));
    ASSERT_GT(says, 0);
    TestBattle battle;
    for (const int id : {1, 2}) battle.Seat(id).vehicle = localserver::VehicleOf(110024);
    battle.Begin();
    Seat &owner = battle.Seat(2), &enemy = battle.Seat(1);
    // With 100000 hit points, one per cent is 1000, so small percentages stand out from rounding.
    owner.maxHp = enemy.maxHp = owner.hp = enemy.hp = 100000;
    owner.vehicle.skills = {{.instID = 201, .stdID = std::uint32_t(row.id), .level = std::uint32_t(level), .type = 3}};
    const auto hit = [&](Seat& target, Seat& attacker, int points) {
      return battle.battle->Hurt(target, attacker, points, eDamage_Normal,
                                 {.equipType = std::uint32_t(std::max<std::int64_t>(row.CountWeaponType, 1))});
    };
    const auto prop = [&](std::uint32_t id) {
      return std::ranges::find(owner.vehicle.props, id, &TProp::prop_id)->prop_value;
    };
    const auto message = [&] {
      for (const int id : {1, 2}) EXPECT_EQ(battle[id].Last<TSM_SKILL>().SkillId, std::uint32_t(row.id));
    };
    const float kAll = 100000;
    if (row.actionid1 == 7) {  // reduces the damage
      // The hits before the one that triggers the skill must do their full damage.
      for (int i = 1; i < row.actionid2_par1; ++i) EXPECT_EQ(hit(owner, enemy, 1000), 1000);
      EXPECT_NEAR(hit(owner, enemy, 1000), 1000 * (1 - says / 100), 1);
    } else if (row.actionid1 == 6) {  // reflects damage
      for (int i = 0; i < row.actionid2_par1; ++i) hit(owner, enemy, 1000);
      battle.Run(1);
      EXPECT_NEAR(kAll - float(enemy.hp), 1000 * says / 100, 1);
    } else if (row.actionid2 == 3) {  // at few hit points
      // One hit takes the owner from 40 % to 29 %, and the repair is added to what is left.
      owner.hp = 40000;
      hit(owner, enemy, 11000);
      EXPECT_NEAR(float(owner.hp), 29000 + kAll * says / 100, 1);
    } else {
      // Half of the hit points, to leave room for a repair.
      owner.hp = 50000;
      const std::int32_t speed = prop(6), turret = prop(182);
      if (row.actionid2 == 2) hit(enemy, owner, 200000);  // an enemy is destroyed
      // One hit fewer than the skill asks for. Where CountValue is 0, no hit follows and the kill
      // alone has to do it.
      for (int i = 1; i < row.CountValue; ++i) hit(enemy, owner, 10);
      // By now only a kill may have restored something.
      EXPECT_EQ(owner.hp > 50000, row.actionid2 == 2);
      if (row.CountValue) hit(enemy, owner, 10);
      if (row.actionid1 == 5) {
        EXPECT_NEAR(float(owner.hp), 50000 + kAll * says / 100, 1);
      } else {
        const auto* buff = GetMetaData<StdScienceBuff>(row.actionid1_par1);
        // Just over a second: long enough for the buff's first effect, before its value is read.
        battle.Run(1.01);
        if (buff->propid1 == 1)
          EXPECT_NEAR(float(owner.hp), 50000 + kAll * says / 100, 2);
        else if (buff->propid1 == int(PropWord::Speed))
          EXPECT_NEAR(float(prop(6)), float(speed) * (1 + says / 100), 2);
        else
          EXPECT_NEAR(float(prop(182)), float(turret) * (1 + says / 100), 2);
        // Once the buff has run out, the changed value must be back to exactly what it was.
        battle.Live(buff->Duration_par1);
        EXPECT_EQ(prop(6), speed);
        EXPECT_EQ(prop(182), turret);
      }
    }
    message();
  }
  // Also fails if the filter above matches too few rows, as the loop would then pass without
  // testing them.
  EXPECT_EQ(seen, 32);
}

// Machine guns do 19 points a hit, of which most skills take less than one.
TEST(AllPassives, TakeTheirShareOfSmallHits) {
  UseTables();
  constexpr int kHit = 19, kTimes = 100, kManyHp = 10'000'000;
  for (const StdScience& row : GetMetaDataMap<StdScience>()) {
    const bool reduces = row.actionid1 == 7;
    if (row.actionid2 != 1 || (!reduces && row.actionid1 != 6)) continue;
    TestBattle battle;
    battle.Begin();
    Seat &owner = battle.Seat(2), &enemy = battle.Seat(1);
    owner.hp = owner.maxHp = enemy.hp = enemy.maxHp = kManyHp;
    owner.vehicle.skills = {{.instID = 201, .stdID = std::uint32_t(row.id), .level = 1, .type = 3}};
    // Enough hits to trigger the skill exactly a hundred times.
    const int hits = kTimes * int(row.actionid2_par1);
    for (int i = 0; i < hits; ++i) battle.battle->Hurt(owner, enemy, kHit, eDamage_Normal, {.equipType = 3});
    battle.Run(1);
    // What should have been lost minus what was lost.
    const int saved = hits * kHit - (kManyHp - owner.hp), returned = kManyHp - enemy.hp;
    // At 5 %, one hit is worth 0.95 points, and a hundred are worth 95. Rounding each by itself
    // would give 0 or 100, both outside the tolerance.
    EXPECT_NEAR(reduces ? saved : returned, kTimes * kHit * ScienceValues::GetTriggerValue(row, 1) / 100, 2) << row.id;
  }
}

// "Below 25 % of its hit points" also holds for a vehicle that burns, falls or is rammed.
TEST(AllPassives, HelpWeakVehiclesWhateverDidTheDamage) {
  UseTables();
  for (const StdScience& row : GetMetaDataMap<StdScience>()) {
    if (!row.actionid1 || row.actionid2 != 3) continue;
    for (const EDamageType type : {eDamage_Science, eDamage_Fall, eDamage_Crash}) {
      TestBattle battle;
      battle.Begin();
      Seat& owner = battle.Seat(2);
      owner.vehicle.skills = {{.instID = 201, .stdID = std::uint32_t(row.id), .level = 1, .type = 3}};
      // Takes 8100 of 9000, so 10 % are left. In a fall, the vehicle is its own attacker.
      battle.battle->Hurt(owner, type == eDamage_Fall ? owner : battle.Seat(1), kHp * 9 / 10, type);
      EXPECT_EQ(battle[2].Count(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, SM_SKILL), 1) << row.id << " after " << type;
    }
  }
}

// Destroying an enemy shortens the reload time of the next missile, and returns a mine.
TEST(WeaponsOwnPassives, LoadTheirWeapons) {
  UseTables();
  const struct {
    std::uint32_t vehicle, skill;
    EVehicleEquipmentType type;
  } cases[] = {{110025, 66001, EVehicleEquipmentType::Equipment_Missile},
               {110024, 66002, EVehicleEquipmentType::Equipment_Mine}};
  for (const auto& [vehicle, skill, type] : cases) {
    SCOPED_TRACE(skill);
    TestBattle battle;
    battle.Seat(1).vehicle = localserver::VehicleOf(vehicle);
    battle.Begin();
    Seat& owner = battle.Seat(1);
    // The skill comes with the vehicle, so nothing has to be granted.
    EXPECT_TRUE(std::ranges::count(owner.vehicle.skills, skill, &TSkill::stdID));
    battle.battle->Kill(battle.Seat(2), owner);
    if (type == EVehicleEquipmentType::Equipment_Missile) {
      const auto message = battle[1].Last<TSM_WEAPON_DEC_RELOADCD>();
      EXPECT_NEAR(float(message.decTick), 9000, 500) << "half of it";
      EXPECT_EQ(message.slotID, 11002503u);
    } else {
      EXPECT_EQ(battle[1].Last<TSW_WEAPON_INC_BULLET>().incCount, 1u);
    }
  }
}

}  // namespace
