#pragma once

#include "battle/rules/VehicleSetup.h"
#include "localserver/battle/BattlePlan.h"

struct StdEquip;
struct StdEquipSlot;

namespace localserver {

// The battle's record of a vehicle: what it fights with, by all that makes it strong.
VehicleInfo VehicleOf(const VehicleSetup& setup);
inline VehicleInfo VehicleOf(std::uint32_t stdVehicle, int rank = 1) { return VehicleOf(Factory(stdVehicle, rank)); }

// Shells that leave with one shot: a place may hold several models, and a model several barrels.
int ShellsOf(const StdEquip& equip, const StdEquipSlot* place);

// What its weapons take from an unarmoured vehicle in a second, with all of them on the target.
float DamageASecond(const VehicleInfo& vehicle);
// How good it is in a fight: twice as much wins against twice as many. Sides are made even by it.
float StrengthOf(const VehicleInfo& vehicle);

}  // namespace localserver
