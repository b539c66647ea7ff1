/*
 * Runs the abilities of vehicles in a real battle and checks what the server makes of the records
 * that clients send. One fixture casts an ability that lays a trap, so its tests look at the
 * battle's traps and at a flag of the caster's vehicle. The other needs two messages: a cast, and
 * later a hit report that repeats the ID of the cast. Its tests send these too early, too late,
 * twice or with false contents, and measure the hit points lost.
 */
#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/StrikeArea.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

struct SkillBattle : TestBattle {
  SkillBattle() {
    UseTables();
    Seat(1).vehicle = localserver::VehicleOf(110034);  // has decoys
    Begin();
  }
  // Gives the caster's own place as `pos` and a point `far` metres along x as `targetPos`, so a
  // test can ask for a spot that the ability should not reach.
  void Cast(float far = 0) {
    TCM_SKILL_CAST cast{.instID = Seat(1).vehicle.skills.front().instID};
    cast.pos.Make() = {.x = Seat(1).place.x, .y = Seat(1).place.y, .z = Seat(1).place.z};
    cast.targetPos.Make() = {.x = Seat(1).place.x + far, .y = Seat(1).place.y, .z = Seat(1).place.z};
    Say(1, cast);
  }
  // A vehicle without the flag counts as unprotected, just like one whose flag has the value 0.
  bool SafeFromMissiles() {
    const auto& flags = Seat(1).vehicle.flags;
    const auto flag = std::ranges::find(flags, std::uint32_t(BATTLEPROP::eFlag_AntiDaoDan), &TFlag::flagID);
    return flag != flags.end() && flag->value;
  }
};

}  // namespace

TEST(SkillRules, AnAbilityCoolsDownAndIsCastNearby) {
  SkillBattle fight;
  // Although the target is 200 m away, the trap has to lie at the caster's own x.
  fight.Cast(200);
  ASSERT_EQ(fight.battle->Traps().size(), 1u);
  EXPECT_EQ(fight.battle->Traps().begin()->second.pos->x, fight.Seat(1).place.x);
  // Still cooling down: the other player sees no second cast and no second trap appears, but the
  // caster's game gets an update of the skill.
  fight.Cast();
  EXPECT_EQ(fight[2].Count(CMD_TYPE_ARENA_LOGIC, SM_SKILL_CAST), 1);
  EXPECT_EQ(fight[1].Last<TSM_SKILL_UPDATE>().remoteID, 1u);
  EXPECT_EQ(fight.battle->Traps().size(), 1u);
  EXPECT_TRUE(fight.SafeFromMissiles());
  // `Live` keeps the players connected for these 11 s. The trap's end must also clear the flag on
  // the vehicle.
  fight.Live(11);
  EXPECT_TRUE(fight.battle->Traps().empty());
  EXPECT_FALSE(fight.SafeFromMissiles());

  // A respawn ends the cooldown. The count below goes on from the first cast, so 2 means one more.
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  fight.battle->Relive(fight.Seat(1));
  fight.Cast();
  EXPECT_EQ(fight[2].Count(CMD_TYPE_ARENA_LOGIC, SM_SKILL_CAST), 2) << "after the respawn it is ready";
  EXPECT_TRUE(fight.SafeFromMissiles());
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  EXPECT_FALSE(fight.SafeFromMissiles()) << "a wreck throws no decoys";
}

namespace {

struct StrikeBattle : TestBattle {
  StrikeBattle() : TestBattle(4) {
    UseTables();
    Seat(1).vehicle = localserver::VehicleOf(110024);  // has cluster bombs
    Begin();
    // The caster stands at the origin, enemy 2 and team mate 3 both at x = 100, and enemy 4 at the
    // same x but 60 m to the side. A strike at x = 100 thus has one valid target.
    for (int id = 1; id <= 4; ++id) Seat(id).place = {.x = id == 1 ? 0.f : 100.f, .z = id == 4 ? 60.f : 0};
  }
  std::uint32_t Skill() { return Seat(1).vehicle.skills[1].instID; }
  // Here `pos` carries the distance and `targetPos` stays at the origin, unlike in the other
  // fixture. Reports must repeat the cast ID 5 to count.
  void Cast(float far = 100) {
    TCM_SKILL_CAST cast{.instID = Skill(), .castId = 5};
    cast.pos.Make() = {.x = far};
    cast.targetPos.Make() = {};
    Say(1, cast);
  }
  // Names vehicle 2 twice, then the team mate and the distant enemy, so each report also tests for
  // repeated targets, sides and distance.
  void Report(std::uint32_t castId = 5) {
    TCM_SKILL_HIT hit{.instID = Skill(), .castId = castId};
    for (const std::uint32_t id : {2u, 2u, 3u, 4u}) hit.HitInfo.push_back({.HitRemoteID = id});
    Say(1, hit);
  }
  int Lost(int id) { return Seat(id).maxHp - Seat(id).hp; }
};

}  // namespace

TEST(SkillRules, AStrikeHitsOnceAndOnlyEnemiesInItsArea) {
  StrikeBattle fight;
  // Moves the enemy sideways by the width taken from the ability's own table row, where it must
  // still be hit.
  fight.Seat(2).place.z = AreaOf(*GetMetaData<StdScience>(fight.Seat(1).vehicle.skills[1].stdID)).across;
  // Nothing has been cast yet. This report, the one during the fall and the one with cast ID 6
  // must all do nothing, which a single check after them proves.
  fight.Report();
  fight.Cast();
  EXPECT_EQ(fight[2].Last<TSM_SKILL_CAST>().pos->x, 100);
  fight.Report();  // the bombs are still falling
  fight.Run(3);
  fight.Report(6);
  EXPECT_EQ(fight.Lost(2), 0);
  fight.Report();
  const int lost = fight.Lost(2);
  EXPECT_GT(lost, 1000);
  EXPECT_LT(lost, 6000);
  // The same cast can't harm the same vehicle again.
  fight.Report();
  EXPECT_EQ(fight.Lost(2), lost);
  EXPECT_EQ(fight.Lost(3), 0) << "their own side";
  EXPECT_EQ(fight.Lost(4), 0) << "too far away";
}

// They work by themselves when something hits.
TEST(SkillRules, PassiveOnesCantBeCast) {
  SkillBattle fight;
  // The same cast lays a trap while the type is unchanged, so having no traps shows that the type
  // prevents it.
  fight.Seat(1).vehicle.skills.front().type = 2;
  fight.Cast();
  EXPECT_TRUE(fight.battle->Traps().empty());
}

TEST(SkillRules, AStrikeIsNotKeptForLater) {
  StrikeBattle fight;
  fight.Cast();
  // A report 3 s after the cast counts in the other tests; after 9 s the strike has expired.
  fight.Live(9);
  fight.Report();
  EXPECT_EQ(fight.Lost(2), 0);
}

// Whatever their client says: the turret would have no plates.
TEST(SkillRules, PlatesProtectFromStrikes) {
  StrikeBattle fight;
  // The fixture gives only the caster a vehicle from the tables, so the target needs one here to
  // have plates.
  fight.Seat(2).vehicle = localserver::VehicleOf(110024);
  fight.Cast();
  fight.Run(3);
  TCM_SKILL_HIT hit{.instID = fight.Skill(), .castId = 5};
  hit.HitInfo.push_back({.HitRemoteID = 2, .HitPoint = eHitPoint_back, .HitArmor = eHitArmor_turret});
  fight.Say(1, hit);
  // Looks for a change of hit points that names a part instead of the whole vehicle: a plate took
  // damage although the report said turret.
  EXPECT_TRUE(std::ranges::any_of(fight[2].received, [](const MessageObject& message) {
    const auto change = message.Rec<TSM_SYN_HP>();
    return change && change->hps.front().slotID != localserver::Battle::kWholeVehicle;
  }));
}

// Honest players aim too far in the moment in which they change from a gun to the ability.
TEST(SkillRules, AStrikeFallsAsFarAwayAsItCan) {
  StrikeBattle fight;
  // The point is pulled back to the range in the table, and the cast isn't refused.
  fight.Cast(1000);
  const auto& skill = fight.Seat(1).vehicle.skills[1];
  EXPECT_EQ(fight[2].Last<TSM_SKILL_CAST>().pos->x, float(GetMetaData<StdScience>(skill.stdID)->bombrange));
  EXPECT_TRUE(fight.battle->Refusals().empty());
}

TEST(SkillRules, AHigherLevelDoesMore) {
  constexpr std::uint32_t kCluster = 7010, kSmoke = 7001;
  // Each level gets its own battle, so neither damage nor cooldowns carry over from one to the
  // other.
  const auto strike = [](std::uint32_t level) {
    StrikeBattle fight;
    VehicleSetup setup = FactorySetup(110024);
    // The order matters: `Skill()` casts the second ability, which has to be the cluster bombs,
    // and the cooldown returned below is that of the first, the smoke.
    for (const std::uint32_t skill : {kSmoke, kCluster})
      setup.All<PROTO_VEHICLE::stRemouldSkill>().push_back(
          {.VehicleStdID = setup.vehicle, .SkillID = skill, .SkillLV = level});
    fight.Seat(1).vehicle = localserver::VehicleOf(setup);
    fight.Cast();
    fight.Run(3);
    fight.Report();
    return std::pair(fight.Lost(2), fight.Seat(1).vehicle.skills[0].coolDownTime);
  };
  const auto [lost, wait] = strike(1);
  const auto [more, sooner] = strike(3);
  std::printf("cluster bombs: %d at level 1, %d at level 3; smoke after %u and %u ms\n", lost, more, wait, sooner);
  // Both differences must exceed a tenth: after a loss of 2000 at level 1, level 3 has to do more
  // than 2200, and a wait of 30000 ms has to fall below 27000.
  EXPECT_GT(more, lost + lost / 10);
  EXPECT_LT(sooner, wait - wait / 10);
}

TEST(SkillRules, RocketsHitVehiclesInTheirPath) {
  constexpr std::uint32_t kHelicopter = 110038;
  StrikeBattle fight;
  fight.Seat(1).vehicle = localserver::VehicleOf(kHelicopter, 9);
  // The rockets fly along x from the origin to 100. Vehicle 2 is 3 m beside that line, which still
  // counts as in their path, and it covers vehicle 4 behind it.
  fight.Seat(2).place = {.x = 60, .z = 3};
  fight.Seat(4).place = {.x = 80};
  fight.Cast();
  // Compares the loss before and after one report, because unlike a strike, one cast can harm the
  // same vehicle several times.
  const auto hits = [&fight](int id) {
    const int before = fight.Lost(id);
    fight.Report();
    return fight.Lost(id) > before;
  };
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(hits(2));
  EXPECT_EQ(fight.Lost(4), 0) << "each hits one vehicle";
  fight.battle->Kill(fight.Seat(2), fight.Seat(1));
  EXPECT_TRUE(hits(4)) << "behind a wreck";
  fight.Seat(4).place.z = 20;
  EXPECT_FALSE(hits(4)) << "beside their path";
  // Four reports have hit vehicle 2, one has hit vehicle 4, and the miss has used up a rocket as
  // well. That makes six, so this one fails even in the path.
  fight.Seat(4).place.z = 0;
  EXPECT_FALSE(hits(4)) << "six tubes";
}

TEST(SkillRules, ASpecialShellIsTheNextShotOnly) {
  constexpr std::uint32_t kGodShot = 7018, kGun = 1;
  StrikeBattle fight;
  auto& skills = fight.Seat(1).vehicle.skills;
  // Only the table row changes; the cast still finds the ability by its instance ID.
  skills[1].stdID = kGodShot;
  TCM_SKILL_CAST cast{.instID = skills[1].instID};
  cast.pos.Make() = {};
  cast.targetPos.Make() = {};
  fight.Say(1, cast);
  int taken[3] = {};
  for (std::uint32_t shot = 0; shot < 3; ++shot) {
    // Waits out the reload before each shot, and after it gives the shell a second to fly the 100
    // m.
    fight.Live(4);
    fight.Shoot(1, kGun, shot, fight.Seat(2).place);
    fight.Live(1);
    // Restores the target before each hit, so that it survives all three and the losses can be
    // compared.
    const int before = fight.Seat(2).hp = fight.Seat(2).maxHp;
    TCM_BULLET_HIT hit{.bulletID = shot, .gameturnID = fight.battle->Frame(), .bulletOwnerID = 1};
    hit.hitPos.Make() = {.x = 100};
    hit.HitInfo.push_back({.HitRemoteID = 2});
    fight.Say(1, hit);
    taken[shot] = before - fight.Seat(2).hp;
  }
  EXPECT_GT(taken[0], taken[1] + taken[1] / 10);
  EXPECT_GT(taken[0], taken[2] + taken[2] / 10);
}
