// What works by itself: a vehicle's skills that its weapons, crew, … have granted. StdScience tells the players.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Plates.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kReflects = 64001, kSalvages = 64002;  // StdScience

bool Has(const Seat& seat, std::uint32_t science) {
  return std::ranges::find(seat.vehicle.skills, science, &TSkill::stdID) != seat.vehicle.skills.end();
}
void Show(const Seat& on, std::uint32_t science) { on.battle.ToAll(TSM_SKILL{.SkillId = science, .remoteID = on.id}); }

// Plates that are gone come back with half their strength.
void MendPlates(Seat& seat, std::map<std::pair<std::uint32_t, std::uint32_t>, int>& lost) {
  constexpr int kMends = 20 * Battle::kFramesPerSecond;
  for (TWEAPON_INFO& part : seat.vehicle.weapons) {
    const auto* equip = GetMetaData<StdEquip>(part.stdid);
    if (!equip || !IsPlate(int(equip->Type)) || !equip->passive_skill1) continue;
    const auto key = std::pair(seat.id, part.index);
    if (part.HP > 0 || seat.dead) {
      lost.erase(key);
      continue;
    }
    const int since = lost.try_emplace(key, seat.battle.Frame()).first->second;
    if (seat.battle.Frame() - since < kMends) continue;
    MendPlate(seat, part, PlateHp(part, seat.maxHp) / 2);
    Show(seat, std::uint32_t(equip->passive_skill1));
  }
}

// Hits that bring a skill. The shooter's game counts as well, and shows how far he is.
struct Hits {
  int count = 0, rests = 0;  // rests: the frame until which none counts
};
using Counters = std::map<std::pair<std::uint32_t, std::uint32_t>, Hits>;  // by vehicle and StdScience

void CountHit(Battle& battle, Counters& counters, Seat& shooter, const HitBy& with) {
  constexpr int kGivesBuff = 1;  // StdScience.actionid1
  if (shooter.dead) return;
  for (const TSkill& skill : shooter.vehicle.skills) {
    const auto* science = GetMetaData<StdScience>(skill.stdID);
    if (!science || science->CountValue == 0 || science->CountWeaponType != int(with.equipType)) continue;
    Hits& hits = counters[{shooter.id, skill.stdID}];
    if (battle.Frame() < hits.rests || ++hits.count < science->CountValue) continue;
    hits = {.rests = battle.Frame() + int(science->TriggerCD) / Battle::kFrameMs};
    Show(shooter, skill.stdID);
    if (science->actionid1 == kGivesBuff) GiveBuff(shooter, shooter, std::uint32_t(science->actionid1_par1));
  }
}

}  // namespace

void PassiveRules(Battle& battle) {
  const auto lost = std::make_shared<std::map<std::pair<std::uint32_t, std::uint32_t>, int>>();
  battle.EachFrame([&battle, lost] {
    if (battle.Frame() % Battle::kFramesPerSecond == 0)
      for (Seat& seat : battle.Seats()) MendPlates(seat, *lost);
  });
  battle.OnHarmed([&battle](const Blow& blow) {
    constexpr std::uint32_t kOneIn = 8;
    if (blow.points <= 0 || !blow.with.equipType || blow.whom.camp == blow.by.camp || blow.whom.hp == 0) return;
    if (!Has(blow.whom, kReflects) || battle.Random(kOneIn)) return;
    Show(blow.whom, kReflects);
    battle.After(1, [&battle, &shooter = blow.by, &hit = blow.whom, points = blow.points / 10] {
      battle.Hurt(shooter, hit, std::min(points, shooter.hp - 1), eDamage_Science);
    });
  });
  const auto counters = std::make_shared<Counters>();
  battle.OnHarmed([&battle, counters](const Blow& blow) {
    if (blow.whom.camp != blow.by.camp) CountHit(battle, *counters, blow.by, blow.with);
  });
  battle.OnDeath([counters](Seat& dead, Seat&) {
    std::erase_if(*counters, [&](const auto& one) {
      const auto* science = GetMetaData<StdScience>(one.first.second);
      return one.first.first == dead.id && science && science->IsDeathReset;
    });
  });
  battle.OnDeath([&battle](Seat& dead, Seat& killer) {
    if (killer.camp == dead.camp || killer.dead || !Has(killer, kSalvages)) return;
    if (battle.Heal(killer, killer, killer.maxHp / 10) > 0) Show(killer, kSalvages);
  });
}
