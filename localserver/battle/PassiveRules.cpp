// What parts do by themselves: StdEquip names it as its first passive skill, and StdScience tells the players.
#include "localserver/battle/Plates.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kReflects = 64001, kSalvages = 64002;  // StdScience

int PassiveOf(const TWEAPON_INFO& part) {
  const auto* equip = GetMetaData<StdEquip>(part.stdid);
  return equip ? int(equip->passive_skill1) : 0;
}
bool Has(const Seat& seat, int science) { return std::ranges::find(seat.vehicle.weapons, science, PassiveOf) != seat.vehicle.weapons.end(); }
void Show(const Seat& on, int science) { on.battle.ToAll(TSM_SKILL{.SkillId = std::uint32_t(science), .remoteID = on.id}); }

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
    MendPlate(seat, part, PlateHp(seat.maxHp) / 2);
    Show(seat, int(equip->passive_skill1));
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
  battle.OnDeath([&battle](Seat& dead, Seat& killer) {
    if (killer.camp == dead.camp || killer.dead || !Has(killer, kSalvages)) return;
    if (battle.Heal(killer, killer, killer.maxHp / 10) > 0) Show(killer, kSalvages);
  });
}
