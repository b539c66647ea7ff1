#include "tables/rows_science.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/TestTables.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kLiner = 13001, kSalvage = 13002, kGrit = 13003, kMirror = 13004, kRhythm = 15001;
constexpr int kHp = 9000;

struct Passives : testing::Test {
  const TestTables tables{{{&StdScience::kClass,
                            "id skill_type max_level basevalue growthvalue actionid1 actionid2 actionid2_par1 CountWeaponType "
                            "CountValue TriggerCD\n"
                            "13001 2 3 15 5 7 1 3 0 0 0\n"      // takes 15, 20, 25 % off every third blow
                            "13002 2 3 10 0 5 2 0 0 0 0\n"      // a tenth back for who destroys somebody
                            "13003 2 1 20 0 5 3 30 0 0 0\n"     // a fifth back when he has less than 30 %, once a life
                            "13004 2 1 10 0 6 1 2 0 0 5000\n"   // a tenth of every second blow returns, not within 5 s
                            "15001 2 1 5 0 5 0 0 2 3 0\n"}}};   // mends after three hits with the second kind of weapon
  TestBattle battle;

  void SetUp() override { battle.Begin(); }
  void Grant(int seat, std::uint32_t science, std::uint32_t level = 1) {
    battle.Seat(seat).vehicle.skills.push_back({.instID = 201, .stdID = science, .level = level, .type = 3});
  }
  int Hit(int points, int whom = 2, std::uint32_t weapon = 1) {
    return battle.battle->Hurt(battle.Seat(whom), battle.Seat(3 - whom), points, eDamage_Normal, {.equipType = weapon});
  }
};

TEST_F(Passives, TakeAShareOffSomeBlows) {
  Grant(2, kLiner, 2);
  std::vector<int> taken;
  for (int i = 0; i < 6; ++i) taken.push_back(Hit(1000));
  EXPECT_EQ(taken, (std::vector{1000, 1000, 800, 1000, 1000, 800}));
  EXPECT_EQ(battle[1].Last<TSM_SKILL>().SkillId, kLiner);
}

TEST_F(Passives, MendWhoDestroysWhoIsWeakAndWhoHits) {
  Grant(1, kSalvage);
  Grant(2, kGrit);
  battle.Seat(1).hp = 1000;
  Hit(6000);
  EXPECT_EQ(battle.Seat(2).hp, 3000);
  Hit(500);
  EXPECT_EQ(battle.Seat(2).hp, 2500 + kHp / 5);
  Hit(3000);
  EXPECT_EQ(battle.Seat(2).hp, 1300) << "only once a life";
  Hit(2000);
  EXPECT_EQ(battle.Seat(1).hp, 1000 + kHp / 10);
  battle.battle->Relive(battle.Seat(2));
  Grant(1, kRhythm);
  for (const std::uint32_t weapon : {2, 1, 2, 1}) Hit(10, 2, weapon);
  EXPECT_EQ(battle.Seat(1).hp, 1900);
  Hit(10, 2, 2);
  EXPECT_EQ(battle.Seat(1).hp, 1900 + kHp / 20);
}

TEST_F(Passives, SendBlowsBackAndRest) {
  Grant(2, kMirror);
  for (int i = 0; i < 4; ++i) Hit(1000);
  battle.Run(1);
  EXPECT_EQ(battle.Seat(1).hp, kHp - 100);
  battle.Run(5);
  for (int i = 0; i < 2; ++i) Hit(1000);
  battle.Run(1);
  EXPECT_EQ(battle.Seat(1).hp, kHp - 200);
}

}  // namespace
