// Passive skills: those that a vehicle's weapons, crew, science, … have granted. Each is a row of StdScience:
//
//   actionid2: trigger  0  CountValue hits with a weapon of type CountWeaponType; on one enemy, if IsSameVehicle
//                       1  every actionid2_par1th hit that the vehicle takes
//                       2  it destroys an enemy
//                       3  it has less than actionid2_par1 % of its hit points left, whatever did the damage; once a
//                       life
//   actionid1: effect   1  gives the buff actionid1_par1         5  repairs the vehicle
//                       6  returns a share of the damage         7  reduces the damage by a share
//                       8  shortens a reload by a share          9  returns rounds
//                          (8 and 9: for weapons of type CountWeaponType)
//
// The strength in per cent is the skill's value at its level, as in its description; a buff without one uses its own
// row. After that the skill has a cooldown of TriggerCD ms. Plates repair themselves, whatever their row says.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/PassiveSkills.h"
#include "localserver/battle/Plates.h"
#include "rules/battle/PlateHp.h"
#include "rules/garage/EquipRules.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <tuple>

using namespace localserver;
using namespace localserver::passive;
using namespace PROTO_ARENA_LOGIC;

namespace {

void Show(const Seat& on, std::uint32_t science) { on.battle.ToAll(TSM_SKILL{.SkillId = science, .remoteID = on.id}); }

bool IsPassive(const StdScience& row, Trigger when) {
  return row.actionid1 && row.actionid2 == when &&
         (when != kHits || row.CountValue);  // the others are used by the player
}

class Passives {
public:
  explicit Passives(Battle& battle) : battle_(battle) {}

  void BeforeDamage(Damage& damage) {
    if (damage.points <= 0 || !IsFromEnemy(damage) || damage.target.dead) return;
    ForEach(damage.target, kIsHit, [&](const StdScience& row, const TSkill& skill) {
      if (row.actionid1 != kReducesDamage || !Counted(damage.target, row, row.actionid2_par1)) return;
      damage.points -= PartOf(damage.points, damage.target, row, skill);
      Show(damage.target, skill.stdID);
    });
  }

  void AfterDamage(const Damage& damage) {
    if (IsFromEnemy(damage)) AfterHit(damage);
    if (damage.target.hp == 0) return;
    ForEach(damage.target, kIsWeak, [&](const StdScience& row, const TSkill& skill) {
      const bool weak = std::int64_t{damage.target.hp} * 100 < std::int64_t{damage.target.maxHp} * row.actionid2_par1;
      if (weak && progress_.try_emplace(KeyOf(damage.target, skill.stdID)).second)
        Act(damage.target, row, skill, damage);
    });
  }

  void AfterDeath(Seat& dead, Seat& killer) {
    std::erase_if(progress_, [&](const auto& one) {
      const auto [seat, vehicle, science] = one.first;
      const auto* row = GetMetaData<StdScience>(science);
      return seat == dead.id && row && (row->IsDeathReset || row->actionid2 == kIsWeak);
    });
    if (killer.camp == dead.camp || killer.dead) return;
    const Damage last{.target = dead, .attacker = killer, .points = 0, .type = eDamage_Normal, .with = {}};
    ForEach(killer, kDestroys, [&](const StdScience& row, const TSkill& skill) {
      if (Counted(killer, row, 1)) Act(killer, row, skill, last);
    });
  }

private:
  void AfterHit(const Damage& damage) {
    // Hits count even if an armour plate took all the damage: the shooter's game counts them, too.
    ForEach(damage.attacker, kHits, [&](const StdScience& row, const TSkill& skill) {
      if (row.CountWeaponType == int(damage.with.equipType) && !damage.attacker.dead &&
          Counted(damage.attacker, row, row.CountValue, damage.target.id))
        Act(damage.attacker, row, skill, damage);
    });
    if (damage.target.hp == 0) return;
    ForEach(damage.target, kIsHit, [&](const StdScience& row, const TSkill& skill) {
      // BeforeDamage has reduced it; a plate may have left nothing to return.
      if (row.actionid1 == kReducesDamage || (row.actionid1 == kReflects && damage.points <= 0)) return;
      if (Counted(damage.target, row, row.actionid2_par1)) Act(damage.target, row, skill, damage);
    });
  }

  // Progress of a skill towards its next trigger. Until the frame `rests`, nothing counts.
  struct Progress {
    std::int64_t count = 0;
    int rests = 0;
    std::uint32_t target = 0;
    float rest = 0;  // of a point, for the next time
  };

  // The player's next vehicle begins without progress, as their game shows it.
  using Key = std::tuple<std::uint32_t, std::uint32_t, std::uint32_t>;  // seat, StdVehicle and StdScience
  static Key KeyOf(const Seat& owner, std::uint32_t science) { return {owner.id, owner.vehicle.StdVehicleID, science}; }

  static bool IsFromEnemy(const Damage& damage) {
    return damage.with.equipType && damage.target.camp != damage.attacker.camp;
  }

  template <class F> static void ForEach(const Seat& owner, Trigger when, F act) {
    for (const TSkill& skill : owner.vehicle.skills)
      if (const auto* row = GetMetaData<StdScience>(skill.stdID); row && IsPassive(*row, when)) act(*row, skill);
  }

  // Whether this hit triggers the skill. The shooter's game counts the hits as well, to show the progress.
  bool Counted(const Seat& owner, const StdScience& row, std::int64_t needed, std::uint32_t target = 0) {
    const auto* vehicle = GetMetaData<StdVehicle>(owner.vehicle.StdVehicleID);
    if (row.CountVehicleType && (!vehicle || vehicle->type != row.CountVehicleType)) return false;
    Progress& progress = progress_[KeyOf(owner, std::uint32_t(row.id))];
    if (battle_.Frame() < progress.rests) return false;
    if (row.IsSameVehicle && std::exchange(progress.target, target) != target) progress.count = 0;
    if (++progress.count < needed) return false;
    if (row.actionid1 == kRepairs && owner.hp >= owner.maxHp) return false;  // it waits for the first damage
    progress = {.rests = battle_.Frame() + int(row.TriggerCD) / Battle::kFrameMs, .rest = progress.rest};
    return true;
  }

  // In whole points. What is left of them counts the next time: a small share of a machine gun's hit is less than one.
  int PartOf(int whole, const Seat& owner, const StdScience& row, const TSkill& skill) {
    float& rest = progress_[KeyOf(owner, skill.stdID)].rest;
    const float part = rest + float(whole) * ScienceValues::GetTriggerValue(row, int(skill.level)) / 100;
    rest = part - std::floor(part);
    return int(part);
  }

  void Act(Seat& owner, const StdScience& row, const TSkill& skill, const Damage& damage) {
    if (row.actionid1 == kRepairs && battle_.Heal(owner, owner, PartOf(owner.maxHp, owner, row, skill)) == 0) return;
    Show(owner, skill.stdID);
    const float value = ScienceValues::GetTriggerValue(row, int(skill.level));
    if (row.actionid1 == kGivesBuff) GiveBuff(owner, owner, std::uint32_t(row.actionid1_par1), 0, value);
    if (row.actionid1 == kReloads)
      battle_.Bring({.seat = owner, .equipType = std::uint32_t(row.CountWeaponType), .reload = value / 100});
    if (row.actionid1 == kReturnsRounds)
      battle_.Bring({.seat = owner, .equipType = std::uint32_t(row.CountWeaponType), .rounds = int(value)});
    if (row.actionid1 == kReflects)
      battle_.After(1, [this, &shooter = damage.attacker, &hit = damage.target,
                        points = PartOf(damage.points, owner, row, skill)] {
        battle_.Hurt(shooter, hit, std::min(points, shooter.hp - 1), eDamage_Science);
      });
  }

  Battle& battle_;
  std::map<Key, Progress> progress_;
};

// Plates that were shot off return after a while, with half their strength.
void RepairPlates(Seat& seat, std::map<std::pair<std::uint32_t, std::uint32_t>, int>& lost) {
  constexpr int kRepairTime = 20 * Battle::kFramesPerSecond;
  for (TWEAPON_INFO& part : seat.vehicle.weapons) {
    const auto* equip = GetMetaData<StdEquip>(part.stdid);
    if (!equip || !IsPlate(int(equip->Type)) || !equip->passive_skill1 || int(part.rank) < equip->unlock_rank1)
      continue;
    const auto key = std::pair(seat.id, part.index);
    if (part.HP > 0 || seat.dead) {
      lost.erase(key);
      continue;
    }
    const int since = lost.try_emplace(key, seat.battle.Frame()).first->second;
    if (seat.battle.Frame() - since < kRepairTime) continue;
    RepairPlate(seat, part, PlateHp(part, seat.maxHp) / 2);
    Show(seat, std::uint32_t(equip->passive_skill1));
  }
}

}  // namespace

void PassiveRules(Battle& battle) {
  const auto passives = std::make_shared<Passives>(battle);
  battle.OnHurt([passives](Damage& damage) { passives->BeforeDamage(damage); });
  battle.OnHarmed([passives](const Damage& damage) { passives->AfterDamage(damage); });
  battle.OnDeath([passives](Seat& dead, Seat& killer) { passives->AfterDeath(dead, killer); });
  const auto lost = std::make_shared<std::map<std::pair<std::uint32_t, std::uint32_t>, int>>();
  battle.EachFrame([&battle, lost] {
    if (battle.Frame() % Battle::kFramesPerSecond == 0)
      for (Seat& seat : battle.Seats()) RepairPlates(seat, *lost);
  });
}
