/*
 * Decides how the number over a hit vehicle looks, in two steps. A hit is first reduced to a tip
 * type, from the slot it changed, the sign of the change and, for losses of the hull, the damage
 * type and weapon. That type then selects a row with colour, size and optional text id. Both steps
 * are lookups in constant tables with a fallback, so an unlisted value still gives a usable look.
 */
#include "battle/hud/combat/DamageTipLooks.h"

#include "base/Format.h"
#include "tables/enums.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <string>

using enum DamageTipType;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr engine::Color kWhite{1, 1, 1, 1}, kGreen{0, 1, 0, 1}, kSkyBlue{0, 0.72f, 1, 1}, kDamage{1, 0.42f, 0.34f, 1},
    kCritical{1, 0.86f, 0.2f, 1}, kDetonation{1, 0.3f, 0.16f, 1}, kPiercing{1, 0.65f, 0.25f, 1},
    kRocket{0.78f, 0.55f, 1, 1};
constexpr float kLarge = 1.5f;

constexpr const char *kCriticalText = "ID_Damage_Type_Critical", *kDetonationText = "ID_Damage_Type_XunBao",
                     *kPiercingText = "ID_Damage_Type_ChuanJia", *kArmorText = "ID_Damage_Type_BreakingArmour";

// Found by type, so the order is free except for the first row, which Of() takes by position.
// Tip_Fire and Tip_Falldown have no row and end there. Rows without a fourth value keep the
// default size of 1.25.
constexpr DamageTipLook kLooks[] = {
    {Tip_Normal, nullptr, kDamage},  // also used for types that aren't listed
    {Tip_Crit, kCriticalText, kCritical, kLarge},
    {Tip_Miss, "ID_Damage_Type_Miss", kDetonation},
    {Tip_Xunbao, kDetonationText, kDetonation, kLarge},
    {Tip_ChuanJia, kPiercingText, kPiercing},
    {Tip_AddHP, nullptr, kGreen},
    {Tip_RocketHP, nullptr, kRocket},
    {Tip_EquipmentArmor, "ID_Damage_Type_Equip_Armor", kWhite},
    {Tip_Rocket_ChuanJia, kPiercingText, kRocket},
    {Tip_Rocket_Xunbao, kDetonationText, kRocket, kLarge},
    {Tip_Rocket_PoJia, kArmorText, kRocket},
    {Tip_Rocket_Crit, kCriticalText, kRocket, kLarge},
    {Tip_Mine_ChuanJia, kPiercingText, kRocket},
    {Tip_Mine_Xunbao, kDetonationText, kRocket, kLarge},
    {Tip_Mine_PoJia, kArmorText, kRocket},
    {Tip_Mine_Crit, kCriticalText, kRocket, kLarge},
    {Tip_Wudi, "ID_Damage_Type_WuDi", kWhite},
    {Tip_WuXiao, "ID_Damage_Type_WuXiao", kWhite},
    {Tip_Buffer, nullptr, kPiercing},
    {Tip_ShieldHp, "ID_Damage_Type_Shield", kDamage},
    {Tip_PoJia, kArmorText, kDamage},
    {Tip_Tip, nullptr, kWhite},
    {Tip_ArmorAddHP, nullptr, kSkyBlue},
};

// One damage type and its tip for each group of weapons. Where missiles and mines have no variant
// of their own, their columns hold Tip_RocketHP.
struct Kind {
  EDamageType damage;
  DamageTipType other, missile, mine;
};
constexpr Kind kKinds[] = {
    {eDamage_XunBao, Tip_Xunbao, Tip_Rocket_Xunbao, Tip_Mine_Xunbao},
    {eDamage_BaoJi, Tip_Crit, Tip_Rocket_Crit, Tip_Mine_Crit},
    {eDamage_ChuanJia, Tip_ChuanJia, Tip_Rocket_ChuanJia, Tip_Mine_ChuanJia},
    {eDamange_Miss, Tip_Miss, Tip_RocketHP, Tip_RocketHP},
    {eDamange_Invincible, Tip_Wudi, Tip_RocketHP, Tip_RocketHP},
    {eDamage_Science, Tip_Buffer, Tip_RocketHP, Tip_RocketHP},
    {eDamage_Fall, Tip_Falldown, Tip_RocketHP, Tip_RocketHP},
    {eDamage_PoJia, Tip_PoJia, Tip_Rocket_PoJia, Tip_Mine_PoJia},
};
constexpr Kind kOther{eDamage_Normal, Tip_Normal, Tip_RocketHP, Tip_RocketHP};

}  // namespace

const DamageTipLook& DamageTipLook::Of(DamageTipType type) {
  const auto* found = std::ranges::find(kLooks, type, &DamageTipLook::type);
  return found == std::end(kLooks) ? kLooks[0] : *found;
}

// The translated text serves as the format for the value; without a text id, the value appears
// with its own sign.
std::string DamageTipLook::Text(int value) const { return text ? Format(L(text), value) : std::to_string(value); }

// For example, eDamage_BaoJi gives Tip_Rocket_Crit with a missile, Tip_Mine_Crit with a mine and
// Tip_Crit with other equipment.
DamageTipType GetDamageTipType(EDamageType damageType, std::uint32_t equipType) {
  const auto* found = std::ranges::find(kKinds, damageType, &Kind::damage);
  const Kind& kind = found == std::end(kKinds) ? kOther : *found;
  switch (EVehicleEquipmentType(equipType)) {
    case EVehicleEquipmentType::Equipment_Missile: return kind.missile;
    case EVehicleEquipmentType::Equipment_Mine: return kind.mine;
    default: return kind.other;
  }
}

DamageTipType GetDamageTipType(const BattleEvents::Hit& hit) {
  // Tested before the sign, so a shield that gains points has the same look as one that loses
  // them.
  if (hit.Slot() == hit.kShield) return Tip_ShieldHp;
  const bool hull = hit.Slot() == hit.kHull;
  if (hit.change > 0) return hull ? Tip_AddHP : Tip_ArmorAddHP;
  // A change of 0 also gets here and counts as a hit, not as a repair. Slots other than hull and
  // shield ignore the damage type, so a critical hit on them isn't reported as Tip_Crit.
  return hull ? GetDamageTipType(hit.record.DamageType, hit.record.equipType) : Tip_EquipmentArmor;
}
