/*
 * Fires weapons with magazines through the same skill calls as a held trigger, and checks how many
 * rounds leave, how many remain and when they come back. Tank() builds a vehicle from a table row
 * and selects its weapon, Fire() holds the trigger for a time and counts new shells, and the tests
 * then let time pass with Run() and read the counts. Ammunition carries over from one call to the
 * next within a test, so the order and length of the pauses matter.
 */
#include "battle/hud/parts/SkillProgress.h"
#include "battle/sound/SoundManager.h"
#include "battle/weapons/skills/CannonCassetteSkill.h"
#include "engine/audio/source.h"
#include "tests/battle/weapons/Shooting.h"

#include <set>

namespace {

struct Magazines : Shooting {
  // A tank with the weapons of the tables.
  Ref<VehicleBase> Tank(int row, EVehicleEquipmentType weapon) {
    const auto tank = Vehicle(1, {0, kGround, -40}, 0, row);
    Begin();
    tank->ActiveWeapon(weapon);
    return tank;
  }
  // Guns that fire as a group share one skill, which then takes the trigger; otherwise the main
  // weapon's own skill does.
  static BattleSkillBase& Trigger(const Ref<VehicleBase>& tank) {
    const auto& group = *tank->ActivedWeapon;
    return group.GroupSkill ? *group.GroupSkill : *group.MainWeaponSkill();
  }
  // Holds the trigger, and returns how many shells were fired.
  int Fire(const Ref<VehicleBase>& tank, double seconds) {
    Trigger(tank).OnClientStartSkill();
    std::set<int> shells, before;
    // Shells still flying from an earlier call are left out, so the results of two calls can be
    // added up.
    for (const BulletRef& shell : BulletManager::AliveBullets()) before.insert(shell->GetBulletGUID());
    for (double time = 0; time < seconds; time += 0.01) {
      Trigger(tank).OnClientTriggerSkill();
      Step(0.01);
      for (const BulletRef& shell : BulletManager::AliveBullets())
        if (!before.contains(shell->GetBulletGUID())) shells.insert(shell->GetBulletGUID());
    }
    // Released before returning, because machine guns don't reload while the trigger is held.
    Trigger(tank).OnClientStopSkill();
    return int(shells.size());
  }
};

}  // namespace

TEST_F(Magazines, TwoMachineGunsFireInTurnAndFillUpWhileTheyRest) {
  const auto tank = Tank(110024, EVehicleEquipmentType::Equipment_CassetteGun);
  const auto& guns = tank->ActivedWeapon->GetWeapons();
  ASSERT_EQ(guns.size(), 2u);
  const auto left = [&](int gun) { return guns[std::size_t(gun)]->MainWeaponSkill->Count(); };
  const int some = Fire(tank, 1);
  EXPECT_NEAR(some, 17, 4);
  EXPECT_NEAR(left(0), left(1), 1);
  // Each gun starts with 30 rounds, so 17 shells fired leave 43 in both together.
  EXPECT_EQ(left(0) + left(1), 60 - some);
  // At about 17 rounds per second the 60 rounds are gone after some 3.5 s, well within the 6 s
  // fired by now.
  Fire(tank, 5);  // one belt lasts 3.6 s
  EXPECT_LE(left(0), 0);
  EXPECT_LE(left(1), 0);
  EXPECT_LE(Fire(tank, 0.5), 3);  // only rounds that were reloaded meanwhile
  Run(2.1);
  EXPECT_NEAR(left(0), 9, 2);
  Run(6);
  // Reloading stops at the full 30 rounds, however long the guns rest.
  EXPECT_EQ(left(0), 30);
  EXPECT_EQ(left(1), 30);
}

TEST_F(Magazines, MachineGunsDontFillUpWhileTheTriggerIsHeld) {
  const auto tank = Tank(110024, EVehicleEquipmentType::Equipment_CassetteGun);
  const int first = Fire(tank, 0.2);  // its last shells are still to be reported when the trigger is pulled again
  // Both pulls together give one full load of 60. More would mean that rounds came back during the
  // 8 s.
  EXPECT_NEAR(first + Fire(tank, 8), 60, 2);
}

TEST_F(Magazines, TheRoundsOnTheButtonOfTwoGunsOnlyGoDownWhileTheyFire) {
  constexpr double kFrame = 1 / 60.0;
  const auto tank = Tank(110024, EVehicleEquipmentType::Equipment_CassetteGun);
  BattleSkillBase& guns = Trigger(tank);
  int shown = guns.Count(), rises = 0;
  guns.OnClientStartSkill();
  for (double time = 0; time < 2; time += kFrame) {
    guns.OnClientTriggerSkill();
    // Stores the new number and yields that of the frame before, so a rise between two frames is
    // noticed even if the number falls again later.
    const int before = std::exchange(shown, guns.Count());
    rises += shown > before;
    Step(kFrame);
  }
  EXPECT_LT(shown, 20);
  EXPECT_EQ(rises, 0);
}

TEST_F(Magazines, PlayersHearWhenTheirMinesAreBack) {
  const auto tank = Tank(110024, EVehicleEquipmentType::Equipment_Mine);
  BattleSkillBase& rack = Gun(tank);
  const auto isHeard = [this] {
    std::vector<Ref<engine::AudioSource>> sounds;
    for (int i = 0; i < 3; ++i) {  // until it is loaded
      Run(0.1);
      SoundManager::LateUpdateSoundPlayer();
    }
    // Searches below the node that holds the sounds, inactive ones included.
    engine::Find("_RT_AudioSounds_")->Collect(sounds, engine::Include::All);
    return std::ranges::any_of(sounds, [](const auto& one) { return one->clip && one->clip->name == "mine_ready"; });
  };
  // With one mine missing, a single reload fills the rack, and the sound belongs to that moment.
  rack.UpdateCount(rack.MaxCount() - 1);
  EXPECT_FALSE(isHeard());
  Run(rack.PerReloadCDT());
  EXPECT_EQ(rack.Count(), rack.MaxCount());
  EXPECT_TRUE(isHeard());
}

TEST_F(Magazines, AnEmptyMagazineIsChangedAndAHalfFullOneOnRequest) {
  const auto tank = Tank(110025, EVehicleEquipmentType::Equipment_CassetteCannon);
  BattleSkillBase& gun = Gun(tank);
  // Five seconds are more than the 8 shells need, so the magazine runs empty and its change begins
  // without a request.
  EXPECT_EQ(Fire(tank, 5), 8);
  EXPECT_TRUE(gun.IsManualReloading());
  EXPECT_EQ(gun.SkillColor(), SkillColors::CDOrange);
  EXPECT_EQ(Fire(tank, 2), 0);
  Run(5);
  EXPECT_EQ(gun.Count(), 8);
  EXPECT_EQ(Fire(tank, 0.9), 3);
  Run(0.5);
  // With 5 of 8 shells left, nothing is changed until the player asks for it.
  EXPECT_FALSE(gun.IsManualReloading());
  tank->ActivedWeapon->ManualReloadSkill();
  Run(1);  // it begins when all shells were reported to the server
  EXPECT_TRUE(gun.IsManualReloading());
  Run(7);
  EXPECT_EQ(gun.Count(), 8);
}

TEST_F(Magazines, PlayersSeeALongPauseBetweenTwoShots) {
  const auto tank = Tank(110045, EVehicleEquipmentType::Equipment_MainCannon);
  const BattleSkillBase& gun = Trigger(tank);
  Run(2);
  EXPECT_EQ(ShotPause(gun), 0);
  EXPECT_EQ(Fire(tank, 0.1), 1);
  EXPECT_NEAR(ShotPause(gun), 0.95f, 0.06f);
  // The value is a share of the pause: it falls from 0.95 to 0.45 in 0.9 s, so the whole pause
  // takes about 1.8 s and the next second ends it.
  Run(0.9);
  EXPECT_NEAR(ShotPause(gun), 0.45f, 0.08f);
  Run(1);
  EXPECT_EQ(ShotPause(gun), 0);
}
