#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"
#include "rules/growth/VehicleSetup.h"

#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <vector>

struct StdEquip;
struct StdEquipSlot;
struct StdItem;

// The upgrades of weapons, for the screens that offer them and for the server that grants them.

// The levels of each rank begin at 1. After the last one comes the next rank.
struct EquipStep {
  std::uint32_t rank = 1, level = 1;
  std::optional<Items> price{};  // none: it isn't for sale
  int steps = 1;
};
std::optional<EquipStep> NextStep(const PROTO_VEHICLE::stEquip& equip);  // nothing: it is finished
// As many steps at once as the player's items pay for. Nothing if they can't pay for the next one.
std::optional<EquipStep> Reach(const PROTO_VEHICLE::stEquip& equip,
                               const std::function<std::int64_t(std::uint32_t item)>& has);

// After the last step of a version comes the next version, with more stars. The weapon keeps its skills and what is
// forged onto it.
struct EquipVersion {
  std::uint32_t kind = 0;  // StdEquip
  std::optional<Items> price{};
  std::string button{};  // text of the button that makes it
};
// The next one, whichever step it is at; nothing after the last.
std::optional<EquipVersion> NextVersion(const PROTO_VEHICLE::stEquip& equip);

// The refund for breaking a weapon or an advance part, by one of the two plans: 1 materials, 2 parts.
std::optional<Items> BreakReturns(const StdEquip& row, int rank, int level, int plan);

int TopLevel(const StdEquip& equip, int rank);  // of this rank

int EquipQuality(int rank);   // in whose colour a rank is shown, from 1
bool IsPlate(int equipType);  // armour in front, at the sides or at the rear

// Ammunition, fire control and sensors serve all weapons of their vehicle. They have ranks alone.
bool ServesAllWeapons(int equipType);
bool ServesAllWeapons(const StdEquip& equip);
// What it improves, each as a word of rules/growth/Improvements.h with ten-thousandths.
std::vector<FightShare> ImprovementsOf(const PROTO_VEHICLE::stEquip& equip);

// Additional effects of a weapon's ranks: such words too, each from its rank on. They apply to this weapon alone.
struct RankBonus {
  int rank = 1;
  FightShare share{};
};
std::vector<RankBonus> RankBonuses(const StdEquip& equip);

// What an item brings: the weapon at the item's rank and level, or EquipStdID 0.
PROTO_VEHICLE::stEquip EquipIn(const StdItem& item);

// Whether a weapon can transfer its skills and forged properties to another one: it is in the storage and of the same
// sort.
bool CanTransfer(const PROTO_VEHICLE::stEquip& from, const PROTO_VEHICLE::stEquip& to);

constexpr int kAnyVehicleRank = std::numeric_limits<int>::max();
// Whether a vehicle of this rank can carry the weapon in this slot: the slot's first weapon, or one that is made for
// the vehicle or its class and doesn't need a higher rank.
bool EquipFits(const StdEquip& equip, const StdEquipSlot& slot, int rank);
