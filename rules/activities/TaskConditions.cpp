#include "rules/activities/TaskConditions.h"

#include "protocol/BATTLEPROP.h"
#include "tables/rows_task.h"

#include <algorithm>

using namespace BATTLEPROP;

namespace {

enum Kind { kHarm = 14, kKills = 15, kHits = 77, kHarmBy = 68 };  // of StdTaskComplete::completeCondition

// `parameter` is compared with ConditionP3, for kHarmBy with ConditionP7. 0: any, except for kKills.
struct Rule {
  int condition, parameter;
  EBattleStat stat;
};
constexpr Rule kRules[] = {
    {kHarm, 0, EBattleStatAtkOut},
    {kKills, 0, EBattleStatAtkKill},
    {kKills, 1, EBattleStatKillRazi},
    {kKills, 2, EBattleStatKillHelicopter},
    {kKills, 3, EBattleStatKillArmouredCar},
    {16, 0, EBattleStatKillFirst},
    {17, 0, EBattleStatKillDouble},
    {18, 0, EBattleStatKillThird},
    {19, 0, EBattleStatBreakWeapon},
    {20, 0, EBattleStatBreakTrack},
    {21, 0, EBattleStatBreakSteer},
    {22, 0, EBattleStatBreakEngine},
    {23, 0, EBattleStatBreakRotor},
    {24, 0, EBattleStatBreakTail},
    {25, 0, EBattleStatBuffFire},
    {26, 0, EBattleStatOccupyFlag},
    {kHits, 1, EBattleStatArtilleryHit},
    {kHits, 2, EBattleStatCannonHit},
    {kHits, 3, EBattleStatGunAtk},
    {kHits, 4, EBattleStatMissileHit},
    {kHits, 5, EBattleStatRocketHit},
    {kHits, 6, EBattleStatMineHit},
    {kHarmBy, 1, EBattleStatHPAtkOut},
    {kHarmBy, 2, EBattleStatJPAtkOut},
    {kHarmBy, 3, EBattleStatJQAtkOut},
    {kHarmBy, 4, EBattleStatDDAtkOut},
    {kHarmBy, 5, EBattleStatHJDAtkOut},
    {kHarmBy, 6, EBattleStatDLAtkOut},
    {83, 0, EBattleStatFallDie},
    {84, 0, EBattleStatTree},
    {88, 0, EBattleStatBaoji},
    {96, 0, EBattleStatPeiJianSunHuai},
};

}  // namespace

bool TaskConditions::Counts(const StdTaskComplete& condition, std::uint32_t stat) {
  const auto parameter = condition.completeCondition == kHarmBy ? condition.ConditionP7 : condition.ConditionP3;
  return std::ranges::any_of(kRules, [&](const Rule& rule) {
    const bool any = rule.parameter == 0 && rule.condition != kKills;
    return rule.condition == condition.completeCondition && std::uint32_t(rule.stat) == stat &&
           (any || rule.parameter == parameter);
  });
}

bool TaskConditions::IsSeenInBattle(const StdTaskComplete& condition) {
  return condition.completeCondition != 114 && condition.completeCondition != 115;
}
