// What a battle counts for its report, besides shots and hits: harm and kills by weapon, and what kind of vehicle was
// destroyed.
#include "localserver/battle/WeaponStats.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

struct Kind {
  EVehicleEquipmentType weapon;
  WeaponStats stats;
};
constexpr Kind kWeapons[] = {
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

}  // namespace

const WeaponStats* localserver::StatsOf(const HitBy& weapon) {
  const auto* kind = std::ranges::find(kWeapons, EVehicleEquipmentType(weapon.equipType), &Kind::weapon);
  return kind == std::end(kWeapons) ? nullptr : &kind->stats;
}

// All of it before the death is told, which may end the battle.
void ReportRules(Battle& battle) {
  battle.OnHarmed([&battle](const Blow& blow) {
    const bool deadly = blow.whom.hp == 0;
    if (deadly && blow.type == eDamage_Fall) battle.Count(blow.whom, EBattleStatFallDie);
    if (blow.whom.camp == blow.by.camp) return;
    if (blow.type == eDamage_BaoJi) battle.Count(blow.by, EBattleStatBaoji);
    if (const WeaponStats* stats = StatsOf(blow.with)) {
      battle.Count(blow.by, stats->dealt, blow.points);
      battle.Count(blow.whom, stats->taken, blow.points);
      if (deadly) battle.Count(blow.by, stats->kills);
    }
    const auto* row = GetMetaData<StdVehicle>(blow.whom.vehicle.StdVehicleID);
    const auto* victim = std::ranges::find(kVictims, row ? row->type : 0, &std::pair<int, EBattleStat>::first);
    if (deadly && victim != std::end(kVictims)) battle.Count(blow.by, victim->second);
  });
}
