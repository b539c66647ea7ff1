// Statistics of a battle for its report, besides shots and hits: damage and kills by weapon, the kinds of destroyed
// vehicles, and who detected whom first.
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/BattleProps.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <set>
#include <utility>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

struct WeaponKind {
  EVehicleEquipmentType weapon;
  WeaponStats stats;
};
constexpr WeaponKind kWeapons[] = {
    {EVehicleEquipmentType::Equipment_MainCannon,
     {EBattleStatArtilleryAtk, EBattleStatArtilleryHit, EBattleStatHPAtkOut, EBattleStatHPHurt, EBattleStatHPKill}},
    {EVehicleEquipmentType::Equipment_CassetteCannon,
     {EBattleStatCannonAtk, EBattleStatCannonHit, EBattleStatJPAtkOut, EBattleStatJPHurt, EBattleStatJPKill}},
    {EVehicleEquipmentType::Equipment_CassetteGun,
     {EBattleStatGunAtk, EBattleStatGunHit, EBattleStatJQAtkOut, EBattleStatJQHurt, EBattleStatJQKill}},
    {EVehicleEquipmentType::Equipment_Missile,
     {EBattleStatMissileAtk, EBattleStatMissileHit, EBattleStatDDAtkOut, EBattleStatDDHurt, EBattleStatDDKill}},
    {EVehicleEquipmentType::Equipment_Rocket,
     {EBattleStatRocketAtk, EBattleStatRocketHit, EBattleStatHJDAtkOut, EBattleStatHJDHurt, EBattleStatHJDKill}},
    {EVehicleEquipmentType::Equipment_Mine,
     {EBattleStatMineAtk, EBattleStatMineHit, EBattleStatDLAtkOut, EBattleStatDLHurt, EBattleStatDLkill}},
    {EVehicleEquipmentType::Equipment_CassetteArtillery,
     {EBattleStatHJPAtk, EBattleStatHJPHit, EBattleStatHJPAtkOut, EBattleStatHJPHurt, EBattleStatHJPKill}},
    {EVehicleEquipmentType::Equipment_Artillery,
     {EBattleStatLDPAtk, EBattleStatLDPHit, EBattleStatLDPAtkOut, EBattleStatLDPHurt, EBattleStatLDPKill}},
};

// By StdVehicle::type.
constexpr std::pair<int, EBattleStat> kVictims[] = {{1, EBattleStatKillRazi},
                                                    {2, EBattleStatKillHelicopter},
                                                    {3, EBattleStatKillArmouredCar},
                                                    {8, EBattleStatKillHuoJianPaoChe}};

// A shell of the main gun has penetrated the hull at a side or the back.
bool Pierces(const Damage& damage) {
  constexpr EHitArmor kThin[] = {eHitArmor_left, eHitArmor_right, eHitArmor_back};
  return damage.points > 0 && damage.with.equipType == std::uint32_t(EVehicleEquipmentType::Equipment_MainCannon) &&
         std::ranges::find(kThin, damage.with.side) != std::end(kThin);
}

float SightOf(const Seat& seat) {  // metres
  if (const auto own = FindProp(seat.vehicle.props, VehicleProp::Sight)) return float(*own) / 1000;
  const auto* row = GetMetaData<StdVehicle>(seat.vehicle.StdVehicleID);
  return row ? float(row->view_distance) : 0;
}

// By how much closer others must come to see it, metres.
float CoverOf(const Seat& seat) {
  return float(FindProp(seat.vehicle.props, VehicleProp::Camouflage).value_or(0)) / 1000;
}

// The first player to see an enemy has detected them, once for each of the enemy's lives.
void Spot(Battle& battle, std::set<std::uint32_t>& spotted, bool& any) {
  for (Seat& enemy : battle.Seats()) {
    if (enemy.dead || spotted.contains(enemy.id)) continue;
    for (Seat& seat : battle.Seats()) {
      if (seat.dead || seat.camp == enemy.camp || Distance(seat.place, enemy.place) >= SightOf(seat) - CoverOf(enemy))
        continue;
      spotted.insert(enemy.id);
      battle.Count(seat, EBattleStatLighter);
      if (!std::exchange(any, true)) battle.Count(seat, EBattleStatFirstLight);
      break;
    }
  }
}

// Adds the metres since the last second, without those by which the game has moved a vehicle. Only the final report
// needs them, so they aren't sent before.
void CountMetres(Battle& battle, std::map<std::uint32_t, Place>& last) {
  constexpr float kFastest = 60;
  for (Seat& seat : battle.Seats()) {
    const auto [before, first] = last.try_emplace(seat.id, seat.place);
    const float metres = Distance(seat.place, before->second);
    if (metres < 1) continue;  // counted later, together with the next ones
    before->second = seat.place;
    if (!seat.dead && metres < kFastest) seat.stats[EBattleStatDriveDistance] += std::uint32_t(std::lround(metres));
  }
}

// In seconds; only for the final report, too.
void CountSurvival(Battle& battle) {
  for (Seat& seat : battle.Seats())
    if (!seat.dead) ++seat.stats[EBattleStatSurvivalTime];
}

}  // namespace

const WeaponStats* localserver::StatsOf(const HitBy& weapon) {
  const auto* kind = std::ranges::find(kWeapons, EVehicleEquipmentType(weapon.equipType), &WeaponKind::weapon);
  return kind == std::end(kWeapons) ? nullptr : &kind->stats;
}

// Counts everything before the death is reported, which may end the battle.
void ReportRules(Battle& battle) {
  battle.OnHarmed([&battle](const Damage& damage) {
    const bool deadly = damage.target.hp == 0;
    if (deadly && damage.type == eDamage_Fall) battle.Count(damage.target, EBattleStatFallDie);
    if (damage.target.camp == damage.attacker.camp) return;
    if (damage.type == eDamage_BaoJi) battle.Count(damage.attacker, EBattleStatBaoji);
    if (Pierces(damage)) battle.Count(damage.attacker, EBattleStatChuanjia);
    if (const WeaponStats* stats = StatsOf(damage.with)) {
      battle.Count(damage.attacker, stats->dealt, damage.points);
      battle.Count(damage.target, stats->taken, damage.points);
      if (deadly) battle.Count(damage.attacker, stats->kills);
    }
    const auto* row = GetMetaData<StdVehicle>(damage.target.vehicle.StdVehicleID);
    const auto* victim = std::ranges::find(kVictims, row ? row->type : 0, &std::pair<int, EBattleStat>::first);
    if (deadly && victim != std::end(kVictims)) battle.Count(damage.attacker, victim->second);
  });
  const auto spotted = std::make_shared<std::set<std::uint32_t>>();
  const auto places = std::make_shared<std::map<std::uint32_t, Place>>();
  battle.EachFrame([&battle, spotted, places, any = false]() mutable {
    if (!battle.Fighting() || battle.Frame() % Battle::kFramesPerSecond != 0) return;
    if (battle.plan.mode != EBattleMode::EBattleModeRacingRazi) Spot(battle, *spotted, any);  // racers hide from nobody
    CountSurvival(battle);
    CountMetres(battle, *places);
  });
  battle.OnDeath([spotted](Seat& dead, Seat&) { spotted->erase(dead.id); });
}
