#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_VEHICLE.h"

// The players' weapons, mounted or in the storage. An unlocked slot always holds one. Every change is sent to the
// player.
namespace localserver::Equips {

std::vector<PROTO_VEHICLE::stEquip> All(const Player& player);
std::vector<PROTO_VEHICLE::stEquip> Of(const Player& player, std::uint32_t vehicle);  // mounted on this vehicle
PROTO_VEHICLE::stEquip Find(const Player& player, const std::string& id);  // refuses weapons of other players
// Also refuses weapons of lent vehicles.
PROTO_VEHICLE::stEquip FindToImprove(const Player& player, const std::string& id);
void NeedNotLent(std::uint32_t slot);

PROTO_VEHICLE::stEquip Add(const Player& player, PROTO_VEHICLE::stEquip equip);  // with a new id
void Set(const Player& player, const PROTO_VEHICLE::stEquip& equip);
void SetForging(const Player& player, const PROTO_VEHICLE::stEquip& equip);  // only the forged attributes
void Remove(const Player& player, const PROTO_VEHICLE::stEquip& equip);      // from the storage
// Unique among weapons too, for parts that can be dismantled together with them.
std::int64_t NewId(const Player& player);

// Fills the empty places that this rank of the vehicle has unlocked, with spare weapons first, then with new ones. So
// borrowed vehicles don't leave more and more weapons.
void Fill(const Player& player, std::uint32_t vehicle, std::uint32_t rank);
// Before the vehicle is removed: moves the weapons to the storage.
void Unmount(const Player& player, std::uint32_t vehicle);

}  // namespace localserver::Equips
