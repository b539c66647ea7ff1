#include "battle/hud/combat/BattleStatLooks.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr BattleStatLook kLooks[] = {
    {4, "jz_xunbao", "UI_Fight_Hit_3", "EBattleStatDetonation"},
    {10, "jz_wuqisunhuai", "UI_Fight_Hit_5", "EBattleStatBreakWeapon", 20003},
    {11, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakTrack", 20004},
    {12, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakSteer", 20005},
    {13, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakEngine", 20006},
    {14, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakRotor", 20007},
    {15, "jz_peijiansunhuai", "UI_Fight_Hit_5", "EBattleStatBreakTail", 20008},
    {16, "jz_qihuo", "UI_Fight_Hit_5", "EBattleStatBuffFire", 20002},
    {17, "jz_suijia", "UI_Fight_Hit_5", "EBattleStatBuffBroken", 20001},
    {19, "jz_huopao", "UI_Fight_Hit_1", "EBattleStatArtilleryHit"},
    {21, "jz_jipao", "UI_Fight_Hit_1", "EBattleStatCannonHit"},
    {22, "jz_jiqiang", "UI_Fight_Hit_1", "EBattleStatGunHit"},
    {25, "jz_daodan", "UI_Fight_Hit_2", "EBattleStatMissileHit"},
    {27, "jz_huojian", "UI_Fight_Hit_1", "EBattleStatRocketHit"},
    {29, "jz_dilei", "UI_Fight_Hit_2", "EBattleStatMineHit"},
    {38, "jz_zhugong", "UI_Fight_Hit_1", "EBattleStatAssistAtk"},
    {44, "jz_baoji", "UI_Fight_Hit_2", "EBattleStatBaoji"},
    {45, "jz_chuanjia", "UI_Fight_Hit_4", "EBattleStatChuanjia"},
    {46, "jz_dianliang", "UI_Fight_Hit_1", "EBattleStatLighter"},
    {47, "jz_duoqi", "UI_Fight_Hit_6", "EBattleStatOccupyFlag"},
    {48, "jz_fangyu", "UI_Fight_Hit_6", "EBattleStatDefenceFlag"},
    {49, "jz_zhandian", "UI_Fight_Hit_6", "EBattleStatAssistFlag"},
    {68, "jz_daodan", "UI_Fight_Hit_1", "EBattleStatHJPHit"},
    {73, "jz_daodan", "UI_Fight_Hit_1", "EBattleStatLDPHit"},
    {31, "jz_jiqiang", "UI_Fight_Hit_5", ""},
    {50, "jz_jiqiang", "UI_Fight_Hit_5", ""},
    {32, "jz_jipao", "UI_Fight_Hit_5", ""},
    {51, "jz_jipao", "UI_Fight_Hit_5", ""},
    {34, "jz_huojian", "UI_Fight_Hit_5", ""},
    {53, "jz_huojian", "UI_Fight_Hit_5", ""},
    {35, "jz_daodan", "UI_Fight_Hit_5", ""},
    {54, "jz_daodan", "UI_Fight_Hit_5", ""},
    {36, "jz_dilei", "UI_Fight_Hit_5", ""},
    {55, "jz_dilei", "UI_Fight_Hit_5", ""},
    {37, "jz_qihuo", "UI_Fight_Hit_5", ""},
    {56, "jz_qihuo", "UI_Fight_Hit_5", ""},
};
constexpr BattleStatLook kSplash{67, "jz_daodan", "UI_Fight_Hit_1", ""}, kOther{0, "jz_huopao", "UI_Fight_Hit_5", ""};

}  // namespace

const BattleStatLook& BattleStatLook::Of(std::uint32_t stat) {
  const auto* found = std::ranges::find(kLooks, stat, &BattleStatLook::stat);
  if (found != std::end(kLooks)) return *found;
  return stat >= 67 && stat <= 76 ? kSplash : kOther;
}
