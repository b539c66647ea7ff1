#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <cstdint>
#include <span>

struct StdEquip;
struct StdEquipSlot;

// Shells that leave with one shot: a place may hold several models, and a model several barrels.
int ShellsOf(const StdEquip& equip, const StdEquipSlot* place);

// What the best kind of these weapons takes from an unarmoured vehicle in a second, with all weapons of that kind on
// the target: players fire one kind at a time. Mines don't count.
float DamageASecond(std::uint32_t stdVehicle, std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons);

// What all kinds take together if the player fires each while the others reload. Battles are balanced by this value.
float DamageInTurn(std::uint32_t stdVehicle, std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons);
