#pragma once

#include "battle/rules/Prices.h"
#include "protocol/PROTO_VEHICLE.h"

#include <functional>
#include <optional>

struct StdEquip;
struct StdEquipSlot;

// What can become of a weapon, for the screens that offer it and for the server that grants it.

// The levels of each rank begin at 1. Behind the last one comes the next rank.
struct EquipStep {
  std::uint32_t rank = 1, level = 1;
  std::optional<Items> price{};  // none: it isn't for sale
  int steps = 1;
};
std::optional<EquipStep> NextStep(const PROTO_VEHICLE::stEquip& equip);  // nothing: it is finished
// All at once, as far as what he has of each item lasts. Nothing when he can't even pay the next one.
std::optional<EquipStep> Reach(const PROTO_VEHICLE::stEquip& equip, const std::function<std::int64_t(std::uint32_t item)>& has);

int TopLevel(const StdEquip& equip, int rank);  // of this rank

// Whether a vehicle of this rank can carry it there: what the place comes with, and what is made for its vehicle or class and has
// no more stars than the vehicle ranks.
bool EquipFits(const StdEquip& equip, const StdEquipSlot& slot, int rank);
