/*
 * Finds the icon, background, text id and effect for the number of a statistic. Of searches the
 * table and otherwise falls back to one of two general looks, so callers get a usable row for
 * every number. All gives the table alone, without the fallbacks.
 */
#include "battle/hud/combat/BattleStatLooks.h"

#include "protocol/BATTLEPROP.h"

#include <algorithm>
#include <iterator>

using namespace BATTLEPROP;

namespace {

// Rows with an empty text make HasBadge false but still supply an icon and a background. Rows
// without a last value keep effect 0. The search takes the first match, so a second row for the
// same statistic would have no influence on Of.
constexpr BattleStatLook kLooks[] = {
    {EBattleStatDetonation, "jz_xunbao", "UI_Fight_Hit_3", "EBattleStatDetonation"},
    {EBattleStatBreakWeapon, "jz_wuqisunhuai", "UI_Fight_Hit_5", "EBattleStatBreakWeapon", 20003},
    {EBattleStatBreakTrack, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakTrack", 20004},
    {EBattleStatBreakSteer, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakSteer", 20005},
    {EBattleStatBreakEngine, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakEngine", 20006},
    {EBattleStatBreakRotor, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakRotor", 20007},
    {EBattleStatBreakTail, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakTail", 20008},
    {EBattleStatBuffFire, "jz_qihuo", "UI_Fight_Hit_5", "EBattleStatBuffFire", 20002},
    {EBattleStatBuffBroken, "jz_suijia", "UI_Fight_Hit_5", "EBattleStatBuffBroken", 20001},
    {EBattleStatArtilleryHit, "jz_huopao", "UI_Fight_Hit_1", "EBattleStatArtilleryHit"},
    {EBattleStatCannonHit, "jz_jipao", "UI_Fight_Hit_1", "EBattleStatCannonHit"},
    {EBattleStatGunHit, "jz_jiqiang", "UI_Fight_Hit_1", "EBattleStatGunHit"},
    {EBattleStatMissileHit, "jz_daodan", "UI_Fight_Hit_2", "EBattleStatMissileHit"},
    {EBattleStatRocketHit, "jz_huojian", "UI_Fight_Hit_1", "EBattleStatRocketHit"},
    {EBattleStatMineHit, "jz_dilei", "UI_Fight_Hit_2", "EBattleStatMineHit"},
    {EBattleStatAssistAtk, "jz_zhugong", "UI_Fight_Hit_1", "EBattleStatAssistAtk"},
    {EBattleStatBaoji, "jz_baoji", "UI_Fight_Hit_2", "EBattleStatBaoji"},
    {EBattleStatChuanjia, "jz_chuanjia", "UI_Fight_Hit_4", "EBattleStatChuanjia"},
    {EBattleStatLighter, "jz_dianliang", "UI_Fight_Hit_1", "EBattleStatLighter"},
    {EBattleStatOccupyFlag, "jz_duoqi", "UI_Fight_Hit_6", "EBattleStatOccupyFlag"},
    {EBattleStatDefenceFlag, "jz_fangyu", "UI_Fight_Hit_6", "EBattleStatDefenceFlag"},
    {EBattleStatAssistFlag, "jz_zhandian", "UI_Fight_Hit_6", "EBattleStatAssistFlag"},
    {EBattleStatHJPHit, "jz_daodan", "UI_Fight_Hit_1", "EBattleStatHJPHit"},
    {EBattleStatLDPHit, "jz_daodan", "UI_Fight_Hit_1", "EBattleStatLDPHit"},
    {EBattleStatJQHurt, "jz_jiqiang", "UI_Fight_Hit_5", ""},
    {EBattleStatJQAtkOut, "jz_jiqiang", "UI_Fight_Hit_5", ""},
    {EBattleStatJPHurt, "jz_jipao", "UI_Fight_Hit_5", ""},
    {EBattleStatJPAtkOut, "jz_jipao", "UI_Fight_Hit_5", ""},
    {EBattleStatHJDHurt, "jz_huojian", "UI_Fight_Hit_5", ""},
    {EBattleStatHJDAtkOut, "jz_huojian", "UI_Fight_Hit_5", ""},
    {EBattleStatDDHurt, "jz_daodan", "UI_Fight_Hit_5", ""},
    {EBattleStatDDAtkOut, "jz_daodan", "UI_Fight_Hit_5", ""},
    {EBattleStatDLHurt, "jz_dilei", "UI_Fight_Hit_5", ""},
    {EBattleStatDLAtkOut, "jz_dilei", "UI_Fight_Hit_5", ""},
    {EBattleStatFireHurt, "jz_qihuo", "UI_Fight_Hit_5", ""},
    {EBattleStatFireOut, "jz_qihuo", "UI_Fight_Hit_5", ""},
};
// Shared by many numbers: the stat in these rows is fixed and needn't be the one that was asked
// for.
constexpr BattleStatLook kSplash{EBattleStatHJPAtk, "jz_daodan", "UI_Fight_Hit_1", ""},
    kOther{0, "jz_huopao", "UI_Fight_Hit_5", ""};

}  // namespace

std::span<const BattleStatLook> BattleStatLook::All() { return kLooks; }

// The result refers to a constant of this file, so it stays valid for as long as the program runs.
const BattleStatLook& BattleStatLook::Of(std::uint32_t stat) {
  const auto* found = std::ranges::find(kLooks, stat, &BattleStatLook::stat);
  if (found != std::end(kLooks)) return *found;
  // Reached only without a row of its own, so a listed statistic within this range keeps its look.
  // Both ends belong to the range, which depends on the numeric order of the enumeration.
  return stat >= EBattleStatHJPAtk && stat <= EBattleStatLDPKill ? kSplash : kOther;
}
