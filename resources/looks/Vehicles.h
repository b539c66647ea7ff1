#pragma once

#include <string>
#include <string_view>

struct StdEquip;

// Looks of vehicle types, their equipment and their crews. Numbers are EVehicleType, EVehicleEquipmentType and
// MEMBERTYPE (tables/enums.h); results are names of sprites, unless stated otherwise, and empty if there is none.
namespace UICommonUtil {

std::string GetVehicleName(int tab);          // localised; tabs of kinds from 0, all, to 5, for a time
std::string GetVehicleTypeName(int vehicle);  // localised
std::string GetVehicleType(int vehicle, std::string_view colour = "");  // the sprite in another colour: "3"
inline std::string GetVehicleSpriteName(int vehicle) { return GetVehicleType(vehicle); }

std::string GetEquipStars(const StdEquip& equip);  // "3★"; tables can make them red
std::string GetEquipIcon(const StdEquip& equip);   // for GamePathHelper::GetIconPath: its own picture, or its model's
std::string GetEquipTypeDesc(int equipment);       // localised; "All" for those without a name of their own

std::string GetMemberType(int vehicle, int member);
std::string GetScienceIcon(int vehicle, std::string_view icon);  // path of a skill's picture

// ---- Nothing in the game calls what follows.
std::string GetVehicleBigSpriteName(int vehicle);
std::string GetWeaponSlotIcon(int equipment);

}  // namespace UICommonUtil
