#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <cstdint>
#include <span>

struct StdEquip;
struct StdEquipSlot;

// Shells that leave with one shot: a place may hold several models, and a model several barrels.
int ShellsOf(const StdEquip& equip, const StdEquipSlot* place);

// What these weapons of a vehicle take from an unarmoured one in a second, with all of them on the target. Mines don't
// count.
float DamageASecond(std::uint32_t stdVehicle, std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons);
