/*
 * Connects the conditions of tasks with the statistics of a battle. The table lists which
 * statistic counts for which condition and parameter, and Counts searches it for one condition row
 * and one statistic. Several rules may share a condition and parameter, and one statistic may
 * serve several parameters.
 */
#include "rules/activities/TaskConditions.h"

#include "protocol/BATTLEPROP.h"
#include "protocol/PROTO_TASKCOND.h"
#include "tables/rows_task.h"

#include <algorithm>

using namespace BATTLEPROP;
using namespace PROTO_TASKCOND;

namespace {

// `parameter` is compared with ConditionP3, for weapon damage with ConditionP7.
struct Rule {
  ETaskCondType condition;
  int parameter;
  EBattleStat stat;
};
// Parameter 0 is a condition's total. Weapon damage has no such rule, which Counts relies on to
// accept each of its weapons when none is selected.
constexpr Rule kRules[] = {
    {ETaskCondType_AtkOut, 0, EBattleStatAtkOut},
    {ETaskCondType_Killed, 0, EBattleStatAtkKill},
    {ETaskCondType_Killed, 1, EBattleStatKillRazi},
    {ETaskCondType_Killed, 2, EBattleStatKillHelicopter},
    {ETaskCondType_Killed, 3, EBattleStatKillArmouredCar},
    {ETaskCondType_KillFirst, 0, EBattleStatKillFirst},
    {ETaskCondType_KillDouble, 0, EBattleStatKillDouble},
    {ETaskCondType_KillThird, 0, EBattleStatKillThird},
    {ETaskCondType_BreakWeapon, 0, EBattleStatBreakWeapon},
    {ETaskCondType_BreakTrack, 0, EBattleStatBreakTrack},
    {ETaskCondType_BreakSteeringBox, 0, EBattleStatBreakSteer},
    {ETaskCondType_BreakEngine, 0, EBattleStatBreakEngine},
    {ETaskCondType_BreakRotor, 0, EBattleStatBreakRotor},
    {ETaskCondType_BreakEmpennage, 0, EBattleStatBreakTail},
    {ETaskCondType_BuffFire, 0, EBattleStatBuffFire},
    {ETaskCondType_Occupy, 0, EBattleStatOccupyFlag},
    {ETaskCondType_WeaponAccuracy, 0, EBattleStatAtkHit},  // of all weapons
    // The main gun is a cannon, an autocannon or a howitzer, depending on the kind of vehicle.
    {ETaskCondType_WeaponAccuracy, 1, EBattleStatArtilleryHit},
    {ETaskCondType_WeaponAccuracy, 1, EBattleStatCannonHit},
    {ETaskCondType_WeaponAccuracy, 1, EBattleStatHJPHit},
    {ETaskCondType_WeaponAccuracy, 1, EBattleStatLDPHit},
    {ETaskCondType_WeaponAccuracy, 2, EBattleStatCannonHit},
    {ETaskCondType_WeaponAccuracy, 3, EBattleStatGunAtk},
    {ETaskCondType_WeaponAccuracy, 4, EBattleStatMissileHit},
    {ETaskCondType_WeaponAccuracy, 5, EBattleStatRocketHit},
    {ETaskCondType_WeaponAccuracy, 6, EBattleStatMineHit},
    {ETaskCondType_BattleAssists, 0, EBattleStatAssistAtk},
    {ETaskCondType_WeaponDamage, 1, EBattleStatHPAtkOut},
    {ETaskCondType_WeaponDamage, 2, EBattleStatJPAtkOut},
    {ETaskCondType_WeaponDamage, 3, EBattleStatJQAtkOut},
    {ETaskCondType_WeaponDamage, 4, EBattleStatDDAtkOut},
    {ETaskCondType_WeaponDamage, 5, EBattleStatHJDAtkOut},
    {ETaskCondType_WeaponDamage, 6, EBattleStatDLAtkOut},
    {ETaskCondType_FallDie, 0, EBattleStatFallDie},
    {ETaskCondType_StatTree, 0, EBattleStatTree},
    {ETaskCondType_Baoji, 0, EBattleStatBaoji},
    {ETaskCondType_AdvancePartDamage, 0, EBattleStatPeiJianSunHuai},
};

}  // namespace

bool TaskConditions::Counts(const StdTaskComplete& condition, std::uint32_t stat) {
  const auto parameter =
      condition.completeCondition == ETaskCondType_WeaponDamage ? condition.ConditionP7 : condition.ConditionP3;
  // Whether the table has a rule for this condition with the wanted parameter.
  const auto has = [&condition](auto wanted) {
    return std::ranges::any_of(kRules, [&](const Rule& rule) {
      return rule.condition == condition.completeCondition && rule.parameter == wanted;
    });
  };
  // A parameter without a rule selects nothing: then the total counts, or each statistic if there is no total.
  const auto selected = has(parameter) ? parameter : 0;
  // Kills with parameter 2 select helicopters alone; with 9, which has no rule, they fall back to
  // 0 and so to all kills. Weapon damage with 9 finds no rule for 0 either, so any of its six
  // statistics counts.
  const bool each = !has(selected);
  // The condition is compared even if `each` is set, so one without rules counts nothing. All
  // matching rules are tried: for accuracy with parameter 1, four statistics fit.
  return std::ranges::any_of(kRules, [&](const Rule& rule) {
    return rule.condition == condition.completeCondition && std::uint32_t(rule.stat) == stat &&
           (each || rule.parameter == selected);
  });
}

// Only names the two exceptions: every other condition gives true, even one that has no rule in
// the table.
bool TaskConditions::IsSeenInBattle(const StdTaskComplete& condition) {
  return condition.completeCondition != ETaskCondType_VehicleDemage &&
         condition.completeCondition != ETaskCondType_VehicleDestroy;
}
