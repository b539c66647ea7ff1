#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/growth/VehicleSetup.h"

#include <optional>

struct StdVehicle;

// The players' vehicles, by the ids of their rows. Every change is sent to the player.
namespace localserver::Garage {

struct Owned {
  std::uint32_t vehicle = 0, rank = 1;
  bool ownPaints = true, theme = true;  // what it shows: paints of single weapons, and a theme over all of it
  bool battle = true;                   // they take it into battle
  std::uint32_t due = 0,
                uses = 0;  // of a lent one: when it goes back, in Unix time, and how often they may still drive it
};
PROTO_VEHICLE::stVehicle RecordOf(const Owned& owned);

constexpr int kResearched = 2, kForGold = 3, kLent = 6;  // StdVehicle::have_type: how one comes by it

std::vector<Owned> All(const Player& player);
std::optional<Owned> Find(const Player& player, std::uint32_t vehicle);
// False if they have it already. Default: its initial rank.
bool Add(const Player& player, std::uint32_t vehicle, std::uint32_t rank = 0);
void AddOfRank(const Player& player, std::uint32_t rank);  // gives the vehicle of a new military rank
void Remove(const Player& player,
            std::uint32_t vehicle);  // with its parts. Refused for the last one that goes into battle
void Reset(const Player& player, std::uint32_t vehicle);  // as they once got it

// The vehicle with which they fight. Default: their first one; refused if it isn't theirs, or isn't allowed in battles.
Owned Chosen(const Player& player, std::uint32_t wish);
void SetBattle(const Player& player, std::uint32_t vehicle, bool battle);  // one that isn't lent always goes

// Everything that makes it stronger, from the player's data.
VehicleSetup SetupOf(const Player& player, const Owned& vehicle);

// Its four parts are raised apart from it, and researched before it.
void SetRank(const Player& player, std::uint32_t vehicle, std::uint32_t rank);
void SetPart(const Player& player, std::uint32_t vehicle, int part, std::uint32_t rank);  // 1 to 4
std::vector<PROTO_VEHICLE::stBasePart> PartsOf(const Player& player, std::uint32_t vehicle);
// How far its abilities have come: it has each from the first day, at level 1.
std::vector<PROTO_VEHICLE::stRemouldSkill> AbilitiesOf(const Player& player, std::uint32_t vehicle);
void SetAbility(const Player& player, const PROTO_VEHICLE::stRemouldSkill& ability);
void TellAbilities(const Player& player);  // those of all their vehicles

Owned Lasting(const Player& player, std::uint32_t vehicle);  // refused when it isn't theirs, or only lent
// For what takes a vehicle away, or makes another one of it: refused also while they fight, or wait for a battle.
Owned Spare(const Player& player, std::uint32_t vehicle);

}  // namespace localserver::Garage
