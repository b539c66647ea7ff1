#include "localserver/battle/Traps.h"
#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WeaponValues.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

struct Duel : TestBattle {
  explicit Duel(int players = 2) : TestBattle(players) {
    UseTables();
    for (const int id : {1, 2}) Seat(id).vehicle = localserver::VehicleOf(110024);
    Begin();
    Live(0.6);  // otherwise their connections would seem to have paused
    Forget();
  }
  void Fire(std::uint32_t shell, std::uint32_t slot = 1) { Shoot(1, slot, shell, Seat(2).place); }
  // As guns with a magazine do it.
  void Burst(std::uint32_t slot, std::uint32_t shell, std::uint32_t returned = 0) {
    Show(1, slot, Seat(2).place);
    TCM_SUSTAINED_FIRE report{.weaponSlotIndex = slot, .clientTick = Tick()};
    if (returned) report.reload.Make() = {.bulletIncrease = returned};
    report.fires.push_back({.clientTick = Tick(), .bulletID = shell});
    report.fires.back().fireVehiclePos.Make();
    Say(1, report);
  }
  // Reports a hit, and returns the damage to the second vehicle. `after`: flight time in seconds that the shooter
  // reports.
  int Hit(std::uint32_t shell, std::uint32_t target = 2, float off = 0, EHitArmor armour = eHitArmor_turret,
          double after = 1) {
    const int before = Seat(2).hp;
    TCM_BULLET_HIT hit{.bulletID = shell, .gameturnID = battle->Frame() + int(after * 20), .bulletOwnerID = 1};
    const localserver::Place at = Seat(2).place;
    hit.hitPos.Make() = {.x = at.x + off, .y = at.y, .z = at.z};
    hit.HitInfo.push_back({.HitRemoteID = target, .HitPoint = eHitPoint_front, .HitArmor = armour});
    Say(1, hit);
    return before - Seat(2).hp;
  }
};

}  // namespace

// Games find a part's data by this row, and leave out parts without one.
TEST(WeaponRules, AllPartsOfAllVehiclesNameTheRowOfTheirSlot) {
  UseTables();
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    for (const TWEAPON_INFO& part : localserver::VehicleOf(std::uint32_t(row.id)).weapons) {
      const auto* slot = GetMetaData<StdEquipSlot>(part.slot);
      EXPECT_TRUE(slot && slot->vehicle_id == row.id) << row.id << " " << part.slot;
    }
}

TEST(WeaponRules, AShotHitsOnceAndOnlyWithinReach) {
  Duel duel;
  EXPECT_EQ(duel.Hit(7), 0);  // never fired
  duel.Fire(7);
  const int taken = duel.Hit(7);
  EXPECT_GT(taken, 850);
  EXPECT_LT(taken, 3000);
  EXPECT_EQ(duel.Hit(7), 0);
  duel.Live(5);
  duel.Fire(8);
  EXPECT_EQ(duel.Hit(8, 2, 40), 0);  // the target is elsewhere
  duel.Live(5);
  duel.battle->Kill(duel.Seat(2), duel.Seat(1));
  duel.Fire(9);
  duel.Hit(9);
  EXPECT_EQ(duel.Seat(1).Stat(BATTLEPROP::EBattleStatAtkHit), 1u) << "wrecks don't count";
}

// Or the server's log would name honest players: games also report where shells meet the ground.
TEST(WeaponRules, ShellsThatHitNobodyCanFallAnywhere) {
  constexpr auto kNobody = std::uint32_t(-1);
  Duel duel;
  duel.Fire(1);
  duel.Hit(1, kNobody, 1000);
  duel.Live(5);
  duel.Fire(2);
  duel.Say(1, TCM_BULLET_HIT{.bulletID = 2, .bulletOwnerID = 1});
  EXPECT_FALSE(duel.battle->Limits().contains("range"));
}

TEST(WeaponRules, AShellHitsOneEnemyAndAnExplosionEachOfThemOnce) {
  constexpr std::uint32_t kTank = 110024, kArtillery = 110034;
  for (const auto& [vehicle, enemies] : {std::pair(kTank, std::vector{2u}), {kArtillery, {2, 4}}}) {
    Duel duel(4);
    duel.Seat(1).vehicle = localserver::VehicleOf(vehicle);
    for (const int id : {3, 4}) duel.Seat(id).place = duel.Seat(2).place;
    std::vector<std::uint32_t> harmed;
    duel.battle->OnHarmed([&harmed](const localserver::Damage& damage) { harmed.push_back(damage.target.id); });
    duel.Fire(1);
    duel.Live(2);
    TCM_BULLET_HIT hit{.bulletID = 1, .gameturnID = duel.battle->Frame(), .bulletOwnerID = 1};
    hit.hitPos.Make() = localserver::PositionOf(duel.Seat(2).place);
    for (const std::uint32_t id : {2, 2, 3, 4}) hit.HitInfo.push_back({.HitRemoteID = id});
    duel.Say(1, hit);
    EXPECT_EQ(harmed, enemies) << vehicle;
  }
}

// Others could let a player's shells vanish, or fire their guns.
TEST(WeaponRules, OnlyItsOwnGameReportsForAPlayersVehicle) {
  Duel duel;
  const auto say = [&duel](const auto&... reports) { (duel.Say(1, reports), ...); };
  for (const int own : {1, 2}) {  // its own player fires with other messages, too
    const auto id = std::uint32_t(own);
    say(TCM_AI_SKILLCAST_ACTION{.remoteID = own, .skillid = 1}, TCM_AI_SKILL_CAST{.remoteID = id},
        TCM_AI_SKILL_HIT{.remoteID = id}, TCM_AI_PLACE_MINE{.remoteID = id});
  }
  say(TCM_AI_BULLET_FIRE{.remoteID = 2}, TCM_AI_BULLET_HIT{.remoteID = 2}, TCM_AI_SUSTAINED_FIRE{.remoteID = 2},
      TCM_BULLET_HIT{.bulletOwnerID = 2}, TCM_FALL{.remoteID = 2}, TSM_CRASH_DMG{.selfID = 2, .otherID = 1});
  EXPECT_EQ(duel.battle->Refusals(),
            (std::map<std::string, int>{{"a driver in a player's vehicle", 4}, {"another player's vehicle", 10}}));
}

// While the target's connection stalls, the shooter sees the target drive on at its last speed.
TEST(WeaponRules, StalledTargetsAreHitWhereTheyWouldBe) {
  struct Case {
    double silent;  // seconds since the target's last report
    float speed, off;
    bool hits;
  };
  for (const Case& one :
       {Case{1, 20, 22, true}, {1, 20, 60, false}, {0, 20, 22, false}, {1, 0, 22, false}, {3, 20, 22, false}}) {
    Duel duel;
    duel.Fire(1);
    for (int i = 0; i < 20; ++i) {
      duel.Seat(2).place.x += one.speed * 0.05f;
      duel.Run(0.05);
    }
    duel.Run(one.silent);
    EXPECT_EQ(duel.Hit(1, 2, one.off, eHitArmor_turret, 0) > 0, one.hits)
        << one.silent << " s after " << one.speed << " m/s, " << one.off << " m on";
  }
}

// Its reports come late, or it claims that: the others see it drive on since then.
TEST(WeaponRules, VehiclesAreHitWhereTheOthersSeeThem) {
  for (const bool drives : {true, false}) {
    Duel duel;
    duel.Live(2);
    duel.Fire(1);
    const float heading = duel.Seat(2).place.heading;
    for (int i = 0; i < 20; ++i) {
      localserver::Place at = Ahead(duel.Seat(2).place, drives ? 3 : 0);  // metres in a fifth of a second
      PROTO_FRAME_SyncAction::CSSyncMoveStateAction report;
      report.baseinfo.Make().player_guid = 2;
      report.particulData.Make() = {
          .predictGameTurn = duel.battle->Frame() - 38, .curRot = int(heading * 1000), .curMoveSpeed = 15000};
      report.particulData.Make().curPos.Make() = {.x = at.x, .y = at.y, .z = at.z};
      duel.Say(2, report);
      duel.Run(0.2);
    }
    EXPECT_EQ(duel.Hit(1, 2, 25) > 0, drives);
  }
}

// It appears where the last one was destroyed. On a slow line, games see it there in an earlier frame than the server.
TEST(WeaponRules, WhatHasHitAWreckDoesNotHurtTheNextVehicle) {
  struct Case {
    bool pauses;
    double after;  // s since the return
    bool hits;
  };
  for (const Case& one : {Case{true, -0.5, false}, {true, 0, true}, {false, -0.5, true}}) {
    Duel duel;
    duel.battle->Kill(duel.Seat(2), duel.Seat(1));
    duel.Fire(1);
    if (one.pauses)
      duel.Run(1);
    else
      duel.Live(1);
    duel.battle->Relive(duel.Seat(2), duel.Seat(2).place);
    EXPECT_EQ(duel.Hit(1, 2, 0, eHitArmor_turret, one.after) > 0, one.hits) << one.pauses << " " << one.after;
  }
}

// Decoys distract those that follow their vehicle, but players can also aim at it without locking on.
TEST(WeaponRules, MissilesHitWhatTheyFollowOrAreAimedAt) {
  constexpr std::uint32_t kMissile = 3;
  struct Case {
    int follows;
    bool aimed, decoys, hits;
  };
  for (const Case& one :
       {Case{2, false, false, true}, {2, true, true, false}, {-1, true, true, true}, {1, false, false, false}}) {
    Duel duel;
    duel.Seat(1).vehicle = localserver::VehicleOf(110025);
    const localserver::Place enemy = duel.Seat(2).place;  // on the right
    if (one.decoys) localserver::LayTrap(duel.Seat(2), localserver::kDecoys, localserver::PositionOf(enemy));
    duel.Live(3);
    duel.Shoot(1, kMissile, 1, one.aimed ? enemy : localserver::Ahead(duel.Seat(1).place, 100), one.follows);
    EXPECT_EQ(duel.Hit(1) > 0, one.hits) << one.follows << " " << one.aimed << " " << one.decoys;
  }
}

TEST(WeaponRules, BrokenWallsAreSentToAllAndAfterReconnecting) {
  Duel duel;
  for (std::uint32_t shell = 1; shell <= 4; ++shell) {
    duel.Fire(shell);
    TCM_BULLET_HIT hit{.bulletID = shell,
                       .gameturnID = duel.battle->Frame(),
                       .bulletOwnerID = 1,
                       .targetType = EHitTargetTypeBreakable};
    hit.hitPos.Make();
    hit.HitInfo.push_back({.HitRemoteID = 2});  // the ID of a wall, not of the enemy
    duel.Say(1, hit);
    duel.Live(5);
  }
  EXPECT_EQ(duel.Seat(2).hp, duel.Seat(2).maxHp);
  EXPECT_EQ(duel[2].Count(CMD_TYPE_ARENA_LOGIC, SM_BREAKABLE_BROKEN), 1);
  EXPECT_EQ(duel[2].Last<TSM_BREAKABLE_BROKEN>().BreakableID, std::vector<std::uint32_t>{2});
  duel.Forget();
  duel.Load(2);
  EXPECT_TRUE(duel[2].Last<TSM_BREAKABLE_BROKEN>().IsRelogin);
}

TEST(WeaponRules, AHeavyShellIntoTheBareSideCanTearTheTrackThere) {
  constexpr std::uint32_t kTorn = 1001;
  const auto torn = [](EHitArmor armour) {
    Duel duel;
    std::set<std::uint32_t> sides;
    for (auto& part : duel.Seat(2).vehicle.weapons) part.HP = 0;      // no armour plates
    if (armour == eHitArmor_right) duel.Seat(2).place.heading = 180;  // turns the right side to the shooter
    for (std::uint32_t shell = 1; shell <= 25; ++shell) {
      duel.Seat(2).hp = duel.Seat(2).maxHp;
      duel.Fire(shell);
      duel.Hit(shell, 2, 0, armour);
      for (const auto& [id, buff] : duel.Seat(2).buffs)
        if (buff.stdBuffer == kTorn) sides.insert(buff.parameter);
      duel.Live(5);
    }
    EXPECT_EQ(duel.Seat(1).Stat(BATTLEPROP::EBattleStatBreakTrack) > 0, !sides.empty());
    return sides;
  };
  EXPECT_EQ(torn(eHitArmor_left), std::set<std::uint32_t>{2});
  EXPECT_EQ(torn(eHitArmor_right), std::set<std::uint32_t>{3});
  EXPECT_TRUE(torn(eHitArmor_front).empty());
}

TEST(WeaponRules, RepairedTracksHoldForAWhile) {
  Duel duel;
  for (TProp& prop : duel.Seat(1).vehicle.weapons.front().props)
    if (prop.prop_id == WeaponProp::Damage[0]) prop.prop_value = 10'000;  // always tears them
  for (auto& part : duel.Seat(2).vehicle.weapons) part.HP = 0;            // no armour plates
  for (std::uint32_t shell = 1; shell <= 3; ++shell) {                    // one each 7 s
    duel.Seat(2).hp = duel.Seat(2).maxHp = 1'000'000;
    duel.Fire(shell);
    duel.Hit(shell, 2, 0, eHitArmor_left);
    EXPECT_EQ(duel.Seat(2).buffs.empty(), shell == 2) << shell;
    duel.Live(7);
  }
}

TEST(WeaponRules, OnlyShellsThatTheOthersSeeHit) {
  Duel duel;
  const auto launch = [&](std::uint32_t shell) {
    duel.Say(1, TCM_BULLET_FIRE{.weaponSlotIndex = 1, .clientTick = duel.Tick(), .bulletID = shell});
  };
  launch(1);
  EXPECT_EQ(duel.Hit(1), 0) << "nobody has seen it";
  duel.Show(1, 1, localserver::Ahead(duel.Seat(1).place, 100));  // the enemy is on the right
  launch(2);
  EXPECT_EQ(duel.Hit(2), 0) << "it flew elsewhere";
  duel.Live(5);
  duel.Fire(3);
  for (int i = 0; i < 60; ++i) {
    duel.Run(0.1);
    duel.Say(1, PROTO_FRAME_SyncAction::CSNoAction{});
  }
  EXPECT_EQ(duel.Hit(3), 0) << "it has landed long ago";
}

// A game that falls silent and then sends everything at once may be on a bad line. Others can't claim that.
TEST(WeaponRules, OnlyPausesOfTheConnectionBringSeveralShotsAtOnce) {
  for (const bool silent : {true, false}) {
    Duel duel;
    duel.Live(2);
    for (int i = 0; i < 45; ++i) {
      duel.Run(0.1);
      if (!silent) duel.Say(1, PROTO_FRAME_SyncAction::CSNoAction{});
    }
    int hits = 0;
    for (std::uint32_t shell = 1; shell <= 3; ++shell) {
      duel.Fire(shell);
      duel.Run(0.01);
      hits += duel.Hit(shell) > 0;
    }
    EXPECT_EQ(hits, silent ? 2 : 1);
  }
}

TEST(WeaponRules, FireRateIsLimitedByTheReloadTime) {
  Duel duel;
  int hits = 0;
  for (std::uint32_t shell = 1; shell <= 30; ++shell) {
    duel.Seat(2).hp = duel.Seat(2).maxHp;
    duel.Fire(shell);
    hits += duel.Hit(shell) > 0;
    duel.Run(0.1);
  }
  EXPECT_LE(hits, 2);  // in 3 s, with a reload time of 4 s; the connection may have delayed the first shot
}

TEST(WeaponRules, OthersSeeNoMoreShotsThanThereCanBe) {
  Duel duel;
  for (int i = 0; i < 500; ++i) {
    duel.Show(1, 1, duel.Seat(2).place);
    duel.Show(1, 77, duel.Seat(2).place);  // not one of its weapons
    duel.Show(1, 7, duel.Seat(2).place);   // an armour plate
    duel.Run(0.02);
    if (i % 50 == 0) duel.Say(2, PROTO_FRAME_SyncAction::CSNoAction{});
  }
  EXPECT_EQ(duel[2].Count(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::SM_SKILLCAST_ACTION), 3)
      << "in 10 s, with a reload time of 4 s";
}

TEST(WeaponRules, NobodyFiresFasterForLong) {
  Duel duel;
  std::uint32_t shell = 0;
  int hits = 0;
  for (int i = 0; i < 600; ++i) {
    duel.Seat(2).hp = duel.Seat(2).maxHp;
    duel.Fire(++shell);
    hits += duel.Hit(shell) > 0;
    duel.Run(0.1);
  }
  EXPECT_LE(hits, 17) << "in 60 s, with a reload time of 4 s";
}

TEST(WeaponRules, ShotsAreLimitedByTheMagazine) {
  Duel duel;
  std::uint32_t shell = 0;
  // Fires bursts of the left machine gun, and returns how many rounds have hit.
  const auto burst = [&](int rounds) {
    int hits = 0;
    for (int i = 0; i < rounds; ++i) {
      duel.Burst(2, ++shell);
      hits += duel.Hit(shell) > 0;
      duel.Run(0.12);
    }
    return hits;
  };
  EXPECT_EQ(burst(30), 30);
  EXPECT_EQ(duel[1].Count(CMD_TYPE_ARENA_LOGIC, SM_WEAPON_STATUS), 0);
  EXPECT_LE(burst(30), 8);  // some rounds may have reloaded that the client hasn't reported yet
  EXPECT_EQ(duel[1].Last<TSM_WEAPON_STATUS>().bulletCount, 0u);
  duel.Run(3);
  TCM_SUSTAINED_FIRE rest{.weaponSlotIndex = 2};
  rest.reload.Make() = {.bulletIncrease = 1000};
  duel.Say(1, rest);
  const int some = burst(40);
  EXPECT_GE(some, 15);
  EXPECT_LT(some, 40);
  // Opponents don't report reloaded rounds.
  duel.Live(8);
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(burst(15), 15);
    duel.Live(4);
  }
}

TEST(WeaponRules, AReturnedPlayersGameLearnsWhatIsNotLoaded) {
  Duel duel;
  duel.Fire(1);
  duel.Burst(2, 2);
  duel.Run(2);
  duel.Load(1);
  EXPECT_EQ(duel[1].Count(CMD_TYPE_ARENA_LOGIC, SM_WEAPON_STATUS), 1);  // the machine gun has filled up
  const auto cannon = duel[1].Last<TSM_WEAPON_STATUS>();
  EXPECT_TRUE(cannon.reloading);
  EXPECT_NEAR(cannon.elapsingCDTime, 2000, 100);
  duel.Forget();
  duel.Live(4);
  duel.Load(1);
  EXPECT_EQ(duel[1].Count(CMD_TYPE_ARENA_LOGIC, SM_WEAPON_STATUS), 0);
}

TEST(WeaponRules, AReturnedPlayersGameLearnsThatAnAbilityShortenedTheReload) {
  Duel duel;
  duel.Fire(1);
  constexpr auto kCannon = std::uint32_t(EVehicleEquipmentType::Equipment_MainCannon);
  duel.battle->Bring({.seat = duel.Seat(1), .equipType = kCannon, .reload = 0.25});  // of 4 s
  duel.Run(1);
  duel.Load(1);
  EXPECT_NEAR(duel[1].Last<TSM_WEAPON_STATUS>().elapsingCDTime, 2000, 100);
}

// The connection may deliver the last shots late, and games report the shells of a magazine together.
TEST(WeaponRules, OnlyShotsFromBeforeTheDestructionCountAfterwards) {
  struct Case {
    double pause;  // s before the destruction, in which the connection begins to pause; 0: it doesn't
    double fires;  // s after the destruction
    bool hits;
  };
  for (const Case& one : {Case{0, -0.1, true}, {0, 0.1, false}, {1, 0.5, true}, {-0.2, 0.5, false}}) {
    Duel duel;
    duel.Live(3);
    const double dies = duel.now + 1;
    const auto wait = [&](double end) {
      for (; duel.now < end; duel.Run(0.1))
        if (one.pause == 0 || duel.now < dies - one.pause) duel.Say(1, PROTO_FRAME_SyncAction::CSNoAction{});
    };
    const auto fire = [&] { duel.Show(1, 2, duel.Seat(2).place); };
    wait(dies + std::min(0., one.fires));
    const std::uint32_t tick = duel.Tick();
    if (one.fires < 0) fire();
    wait(dies);
    duel.battle->Kill(duel.Seat(1), duel.Seat(2));
    wait(dies + std::max(0.2, one.fires));
    if (one.fires > 0) fire();
    TCM_SUSTAINED_FIRE report{.weaponSlotIndex = 2};
    report.fires.push_back({.clientTick = one.fires < 0 ? tick : duel.Tick(), .bulletID = 1});
    report.fires.back().fireVehiclePos.Make();
    duel.Say(1, report);
    EXPECT_EQ(duel.Hit(1) > 0, one.hits) << one.pause << " " << one.fires;
  }
}

// A modified client sends every message that could give it rounds, again and again, for a minute.
TEST(WeaponRules, MagazinesCantBeReloadedTooFast) {
  constexpr std::pair<std::uint32_t, std::uint32_t> kGuns[] = {
      {110030, 1}, {110031, 1}, {110024, 2}};  // autocannons; a gun that reloads automatically
  for (const auto& [vehicle, slot] : kGuns) {
    Duel duel;
    duel.Seat(1).vehicle = localserver::VehicleOf(vehicle);
    const WeaponValues gun =
        ValuesOf(vehicle, *std::ranges::find(duel.Seat(1).vehicle.weapons, slot, &TWEAPON_INFO::index));
    ASSERT_GT(gun.BulletCount, 1);
    int hits = 0;
    std::uint32_t shell = 0;
    const double begun = duel.now;
    for (int i = 0; duel.now < begun + 60; ++i) {
      duel.Burst(slot, ++shell, 1000);
      hits += duel.Hit(shell) > 0;
      duel.Say(1, TCM_WEAPON_RELOAD_END{.weaponSlotIndex = slot, .clientTick = duel.Tick()});
      duel.Seat(2).hp = duel.Seat(2).maxHp;
      duel.Run(0.05);
      if (i % 20 == 0) duel.Say(2, PROTO_FRAME_SyncAction::CSNoAction{});
      if (i % 20 == 0) duel.Forget();
    }
    // Guns that reload automatically do so between two shots as well.
    const float magazine =
        gun.CachedTotolReloadCD + (gun.AutoReloadBullet ? 0 : gun.CachedPreFireCD * float(gun.BulletCount - 1));
    EXPECT_LT(float(hits), (1.3f * 60 / magazine + 1) * float(gun.BulletCount)) << vehicle;
  }
}

TEST(WeaponRules, APauseOfTheConnectionIsNoChangeOfTheMagazine) {
  Duel duel;
  duel.Seat(1).vehicle = localserver::VehicleOf(110030);
  const auto fire = [&duel](int rounds, double pause) {
    for (int i = 0; i < rounds; ++i, duel.Live(pause)) duel.Show(1, 1, duel.Seat(2).place);
  };
  fire(3, 0.6);
  duel.Live(1);
  duel.Run(3.5);
  fire(5, 0);
  EXPECT_EQ(duel[2].Count(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::SM_SKILLCAST_ACTION), 8);
}

TEST(WeaponRules, APlateTakesWhatHitsItsSideUntilItIsGone) {
  Duel duel;
  const auto plate = [&duel]() -> std::uint32_t& { return duel.Seat(2).vehicle.weapons.back().HP; };  // the rear plate
  const int whole = int(plate());
  ASSERT_EQ(whole, duel.Seat(2).maxHp / 5);
  int hull = 0, shots = 0;
  for (std::uint32_t shell = 1; plate() > 0 && shell < 9; ++shell, ++shots) {
    EXPECT_EQ(hull, 0);
    duel.Live(5);
    duel.Fire(shell);
    hull += duel.Hit(shell, 2, 0, eHitArmor_back);
  }
  EXPECT_GE(shots, 1);
  // What hits armour counts for its weapon, like all other damage.
  auto &dealt = duel.Seat(1).stats, &taken = duel.Seat(2).stats;
  EXPECT_EQ(dealt[BATTLEPROP::EBattleStatHPAtkOut], std::uint32_t(whole + hull));
  EXPECT_EQ(dealt[BATTLEPROP::EBattleStatAtkOut], std::uint32_t(whole + hull));
  EXPECT_EQ(taken[BATTLEPROP::EBattleStatHPHurt], taken[BATTLEPROP::EBattleStatTotalDamage]);
  EXPECT_EQ(dealt[BATTLEPROP::EBattleStatPeiJianSunHuai], 1u) << "a broken plate is a broken part";
  duel.Live(5);
  duel.Fire(20);
  EXPECT_GT(duel.Hit(20, 2, 0, eHitArmor_back), 850);
  duel.Seat(2).battle.Kill(duel.Seat(2), duel.Seat(1));
  duel.Seat(2).battle.Relive(duel.Seat(2));
  EXPECT_EQ(int(plate()), whole);
}

TEST(WeaponRules, AShotHasAsManyShellsAsTheGunHasBarrels) {
  for (const auto& [vehicle, barrels] : {std::pair(110024u, 1), std::pair(110026u, 2)}) {
    Duel duel;
    duel.Seat(1).vehicle = localserver::VehicleOf(vehicle);
    for (std::uint32_t shell = 1; shell <= 16; ++shell) duel.Fire(shell);
    int hits = 0;
    for (std::uint32_t shell = 1; shell <= 16; ++shell) hits += duel.Hit(shell) > 0;
    EXPECT_EQ(hits, barrels) << vehicle;
  }
}

TEST(WeaponRules, ShellsNeedTheirTimeAndDoNotFlyForever) {
  struct Case {
    float away;
    double after;  // s
    bool hits;
  };
  for (const Case& one : {Case{250, 1, true}, {250, 0, false}, {20, 0, true}, {340, 1.9, true}, {400, 1.9, false}}) {
    Duel duel;
    duel.Seat(2).place = {.x = duel.Seat(1).place.x + one.away, .z = duel.Seat(1).place.z};
    duel.Fire(1);
    duel.Run(2);  // the connection delays the report
    EXPECT_EQ(duel.Hit(1, 2, 0, eHitArmor_turret, one.after - 2) > 0, one.hits)
        << one.away << " m in " << one.after << " s";
  }
  Duel duel;
  duel.Seat(2).place = localserver::Ahead(duel.Seat(1).place, 250);
  duel.Fire(1);
  EXPECT_EQ(duel.Hit(1, 2, 0, eHitArmor_turret, 10), 0) << "in the future";
}

TEST(WeaponRules, UpgradedGunValuesCount) {
  Duel duel;
  auto& props = duel.Seat(1).vehicle.weapons.front().props;
  for (auto& prop : props) {
    if (prop.prop_id == 506) prop.prop_value /= 4;  // reload
    if (prop.prop_id == 517) prop.prop_value *= 2;  // range
  }
  duel.Seat(2).place = {.x = duel.Seat(1).place.x + 500, .z = duel.Seat(1).place.z};
  int hits = 0;
  for (std::uint32_t shell = 1; shell <= 8; ++shell) {
    duel.Seat(2).hp = duel.Seat(2).maxHp;
    duel.Fire(shell);
    duel.Live(2);
    hits += duel.Hit(shell) > 0;
  }
  EXPECT_EQ(hits, 8);
}

// Vehicles that touch may stand otherwise in the shooter's game.
TEST(WeaponRules, TheFarSideCantBeHit) {
  for (const float away : {100.f, 5.f}) {
    Duel duel;
    duel.Seat(2).place = {.x = duel.Seat(1).place.x + away, .heading = 270};  // facing the shooter
    const auto plate = [&](std::uint32_t part) {
      return std::ranges::find(duel.Seat(2).vehicle.weapons, part, &TWEAPON_INFO::stdid)->HP;
    };
    const std::uint32_t whole = plate(21010);
    duel.Fire(1);
    duel.Hit(1, 2, 0, eHitArmor_back);
    EXPECT_EQ(plate(21010) == whole, away > 10);
    EXPECT_EQ(plate(21007) < whole, away > 10);
  }
}
