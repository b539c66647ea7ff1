/*
 * Gives the names, sprites and icons of vehicle types, their equipment and their crews. Two
 * constant tables hold what belongs to each type, and Find falls back to their last row, so that
 * its callers have a row to read for unknown numbers too. GetVehicleName stands apart: it takes
 * the number of a tab and has a list of its own. The stars and the icon of a piece of equipment
 * come from the StdEquip row that the caller passes.
 */
#include "resources/looks/Vehicles.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "rules/garage/AdvanceParts.h"
#include "tables/enums.h"
#include "tables/rows_equip.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace UICommonUtil {
namespace {

using enum EVehicleType;
using enum EVehicleEquipmentType;

// The last line of each table is the fallback.
constexpr struct VehicleLook {
  EVehicleType type;
  // `name` is a key for L. `sprite` is, except for Vehicle_Depot, only the start of a sprite's
  // name, which GetVehicleType completes with a colour.
  std::string_view name, sprite, large;
  std::string_view crew;  // part of the names of its crew's sprites
  // GetScienceIcon calls this without a check, so each row needs one, the fallback included.
  GamePathHelper::Place skills;
} kVehicles[] = {
    {Vehicle_Depot, "ID_ALL", "tp_zaiju_quanbu", "", "", GamePathHelper::GetSkillNoTypeIcon},
    {Vehicle_Razi, "ID_Razi", "tp_zaiju_tanke", "tp_tanke_da", "t", GamePathHelper::GetSkillRaziIcon},
    {Vehicle_Helicopter, "ID_Helicopter", "tp_zaiju_feixing", "tp_feixing_da", "h",
     GamePathHelper::GetSkillHelicopterIcon},
    {Vehicle_Vavova, "ID_Vavova", "tp_zaiju_zhaungjia", "tp_zhuangjia_da", "p", GamePathHelper::GetSkillArmorIcon},
    {Vehicle_Artillery, "ID_VehicleArtillery", "tp_zaiju_daodanche", "", "r", GamePathHelper::GetSkillRocketIcon},
    {Vehicle_None, "", "", "", "", GamePathHelper::GetSkillNoTypeIcon},
};

// New rows belong above Equipment_None, which must stay last: it gives an unknown type the name
// "ID_ALL" and no slot sprite. Types may share a sprite, as the four sides of armour do.
constexpr struct EquipmentLook {
  EVehicleEquipmentType type;
  std::string_view slot, name;
} kEquipment[] = {
    {Equipment_MainCannon, "weaponslot_huopao", "ID_Artillery"},
    {Equipment_CassetteCannon, "weaponslot_jipao", "ID_Cannon"},
    {Equipment_CassetteGun, "weaponslot_jiqiang", "ID_Machine"},
    {Equipment_Missile, "weaponslot_daodan", "ID_Missile"},
    {Equipment_Rocket, "weaponslot_huojian", "ID_Rocket"},
    {Equipment_Mine, "weaponslot_dilei", "ID_Mine"},
    {Equipment_ArmorFront, "weaponslot_zhuangjia", "ID_ExtraArmour_Front"},
    {Equipment_ArmorLeft, "weaponslot_zhuangjia", "ID_ExtraArmour_Left"},
    {Equipment_ArmorRight, "weaponslot_zhuangjia", "ID_ExtraArmour_Right"},
    {Equipment_ArmorBack, "weaponslot_zhuangjia", "ID_ExtraArmour_After"},
    {Equipment_Bullet, "weaponslot_danyao", "ID_Ammunition"},
    {Equipment_CassetteArtillery, "weaponslot_daodan", "ID_RocketVehicle"},
    {Equipment_Artillery, "weaponslot_daodan", "ID_EquipSlotName_19"},
    {Equipment_ExtraArmour, "", "ID_ExtraArmour"},
    {Equipment_FireControlSystem, "weaponslot_daodan", "ID_RocketFireControl"},
    {Equipment_TrackTransducer, "weaponslot_daodan", "ID_RocketTrackControl"},
    {Equipment_ExtraPart1, "", "ID_Communication_apparatus"},
    {Equipment_ExtraPart2, "", "ID_Optical_coating"},
    {Equipment_ExtraPart3, "", "ID_armours"},
    {Equipment_ExtraPart4, "", "ID_Infrared_radar"},
    {Equipment_None, "", "ID_ALL"},
};

// The caller's number is cast to the enum of the table that is searched, so one function serves
// both. The result refers to the table itself, not to a copy, and stays valid after the call.
template <class Look, std::size_t N> constexpr const Look& Find(const Look (&looks)[N], int type) {
  const Look* look = std::ranges::find(looks, decltype(Look::type)(type), &Look::type);
  return look == std::end(looks) ? looks[N - 1] : *look;
}
constexpr const VehicleLook& LookOf(int vehicle) { return Find(kVehicles, vehicle); }

}  // namespace

std::string GetVehicleName(int tab) {
  static constexpr std::string_view kNames[] = {
      "ID_ALL", "ID_Razi", "ID_Helicopter", "ID_Vavova", "ID_VehicleArtillery", "ID_TimeLimit"};
  constexpr int kRockets = 8;
  // Tab 8 lies beyond the list, which ends at 5, and so needs a case of its own; 6 and 7 have no
  // name.
  if (tab == kRockets) return L("ID_RocketVehicle");
  return tab >= 0 && tab < int(std::size(kNames)) ? L(kNames[tab]) : "";
}

std::string GetVehicleTypeName(int vehicle) {
  const std::string_view name = LookOf(vehicle).name;
  // Only the fallback row has no name, so an empty text means an unknown vehicle.
  return name.empty() ? "" : L(name);
}

std::string GetVehicleType(int vehicle, std::string_view colour) {
  std::string sprite(LookOf(vehicle).sprite);
  // Without the test for an empty sprite, an unknown vehicle would return the bare colour as if it
  // were a sprite's name.
  if (!sprite.empty() && vehicle != int(Vehicle_Depot)) sprite += colour;  // "all" has only one
  return sprite;
}

std::string GetVehicleBigSpriteName(int vehicle) { return std::string(LookOf(vehicle).large); }
std::string GetWeaponSlotIcon(int equipment) { return std::string(Find(kEquipment, equipment).slot); }
std::string GetEquipStars(const StdEquip& equip) {
  // Equipment with no stars is shown with one: 0 gives "1★".
  const std::string stars = Format("{0}★", std::max(equip.equip_star, 1));
  // With StarColour 1 the text carries colour mark-up, so it needs a label that understands it.
  return equip.StarColour == 1 ? Inked(stars, "bad") : stars;
}
std::string GetEquipIcon(const StdEquip& equip) {
  // An icon number other than 0 goes before everything else. After it come advance parts, told
  // apart by the last digit of their type: 43 gives "advance_3".
  if (equip.icon_id) return std::to_string(equip.icon_id);
  return AdvanceParts::IsPart(equip) ? Format("advance_{0}", equip.Type % 10) : equip.resource;
}
// Each row of the table has a name, so L needs no test for an empty key here, unlike in
// GetVehicleTypeName.
std::string GetEquipTypeDesc(int equipment) { return L(Find(kEquipment, equipment).name); }

std::string GetMemberType(int vehicle, int member) {
  static constexpr std::string_view kMembers[] = {"chezhang",    "huopaoshou", "jixieshi",
                                                  "sunguanyuan", "jixieshi2",  "bujiyuan"};  // from V_Captain on
  const std::string_view crew = LookOf(vehicle).crew;
  // Members count from 1: member 2 of a Vehicle_Razi is "icon_officer_t_huopaoshou". Vehicle_Depot
  // and unknown vehicles have no crew and give an empty name.
  if (crew.empty() || member < 1 || member > int(std::size(kMembers))) return {};
  return Format("icon_officer_{0}_{1}", crew, kMembers[member - 1]);
}

// An unknown vehicle uses the same function as Vehicle_Depot, GetSkillNoTypeIcon.
std::string GetScienceIcon(int vehicle, std::string_view icon) { return LookOf(vehicle).skills(icon); }

}  // namespace UICommonUtil
