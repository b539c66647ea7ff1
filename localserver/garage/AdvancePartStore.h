#pragma once

#include "localserver/lobby/Lobby.h"
#include "rules/garage/AdvanceParts.h"

// The players' advance parts, mounted or in the storage. Their ids differ from those of weapons. Every change is sent
// to the player.
namespace localserver::AdvancePartStore {

using Part = AdvanceParts::Part;

std::vector<Part> All(const Player& player);
std::vector<Part> Of(const Player& player, std::uint32_t vehicle);  // mounted on this vehicle
Part Find(const Player& player, const std::string& id);             // refuses parts of other players

Part AddNew(const Player& player, const StdEquip& row);  // with the first rank and random attributes
void Set(const Player& player, const Part& part);
void Remove(const Player& player, const Part& part);
void Unmount(const Player& player, std::uint32_t vehicle);  // moves them to the storage

void FillPlaces(const Player& player, Part& part);  // adds attributes for the places that the part's rank has unlocked

}  // namespace localserver::AdvancePartStore
