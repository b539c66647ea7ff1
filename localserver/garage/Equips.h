#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_VEHICLE.h"

// The players' weapons, mounted or in the storage. An unlocked slot always holds one. Every change is sent to the
// player.
namespace localserver::Equips {

std::vector<PROTO_VEHICLE::stEquip> All(const Player& player);
std::vector<PROTO_VEHICLE::stEquip> Of(const Player& player, std::uint32_t vehicle);  // what is mounted on it
PROTO_VEHICLE::stEquip Find(const Player& player, const std::string& id);             // refused when it isn't theirs
PROTO_VEHICLE::stEquip FindToImprove(const Player& player,
                                     const std::string& id);  // nor when it belongs to a lent vehicle
void NeedNotLent(std::uint32_t slot);

PROTO_VEHICLE::stEquip Add(const Player& player, PROTO_VEHICLE::stEquip equip);  // with an id of its own
void Set(const Player& player, const PROTO_VEHICLE::stEquip& equip);
void SetForging(const Player& player, const PROTO_VEHICLE::stEquip& equip);  // what is forged onto it, alone
void Remove(const Player& player, const PROTO_VEHICLE::stEquip& equip);      // one from the storage
std::int64_t NewId(const Player& player);  // that no weapon has or will have: for what can be broken together with them

// Puts the first weapons into the places that a vehicle of this rank has open and empty. A spare one goes before a new
// one, so that vehicles which come and go leave no heap of guns.
void Fill(const Player& player, std::uint32_t vehicle, std::uint32_t rank);
void Unmount(const Player& player, std::uint32_t vehicle);  // before it goes: they stay in the storage

}  // namespace localserver::Equips
