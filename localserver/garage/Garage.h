#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/growth/VehicleSetup.h"

#include <optional>

struct StdVehicle;

// The players' vehicles, by the ids of their StdVehicle rows. Every change is sent to the player.
namespace localserver::Garage {

struct Owned {
  std::uint32_t vehicle = 0, rank = 1;
  // Display settings: the paints of single weapons, and the theme over the whole vehicle.
  bool ownPaints = true, theme = true;
  bool battle = true;  // the player has selected it for battles
  // Of a lent vehicle: the expiry in Unix time, and the remaining battles.
  std::uint32_t due = 0, uses = 0;
};
PROTO_VEHICLE::stVehicle RecordOf(const Player& player, const Owned& owned);

std::vector<Owned> All(const Player& player);
std::optional<Owned> Find(const Player& player, std::uint32_t vehicle);
// False if the player has it already. Default rank: its initial one.
bool Add(const Player& player, std::uint32_t vehicle, std::uint32_t rank = 0);
void AddOfRank(const Player& player, std::uint32_t rank);  // adds the vehicle of a new military rank
// Removes the vehicle with its parts. Refuses to remove the only one for battles.
void Remove(const Player& player, std::uint32_t vehicle);
void Reset(const Player& player, std::uint32_t vehicle);  // to the state in which the player got it

// The vehicle for a battle. 0 chooses the player's first one. Refuses vehicles that they don't have or haven't selected
// for battles.
Owned Chosen(const Player& player, std::uint32_t vehicle);
void SetBattle(const Player& player, std::uint32_t vehicle, bool battle);  // lent vehicles are always selected

// Everything that increases the vehicle's strength, from the player's data.
VehicleSetup SetupOf(const Player& player, const Owned& vehicle);

// A vehicle's four parts have ranks of their own, and are researched before it.
void SetRank(const Player& player, std::uint32_t vehicle, std::uint32_t rank);
void SetPart(const Player& player, std::uint32_t vehicle, int part, std::uint32_t rank);  // 1 to 4
std::vector<PROTO_VEHICLE::stBasePart> PartsOf(const Player& player, std::uint32_t vehicle);
// The vehicle's abilities and their levels: it has all of them from the start, at level 1.
std::vector<PROTO_VEHICLE::stRemouldSkill> AbilitiesOf(const Player& player, std::uint32_t vehicle);
void SetAbility(const Player& player, const PROTO_VEHICLE::stRemouldSkill& ability);
void SendAbilities(const Player& player);  // of all vehicles of the player

// Refuses vehicles that the player doesn't have, or that are lent.
Owned FindToImprove(const Player& player, std::uint32_t vehicle);
// For changes that remove or replace a vehicle: also refuses during a battle or while the player waits for one.
Owned FindToReplace(const Player& player, std::uint32_t vehicle);

}  // namespace localserver::Garage
