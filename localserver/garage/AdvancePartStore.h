#pragma once

#include "localserver/lobby/Lobby.h"
#include "rules/garage/AdvanceParts.h"

// The players' advance parts, mounted or in the storage. Their ids differ from those of weapons. Every change is sent
// to the player.
namespace localserver::AdvancePartStore {

using Part = AdvanceParts::Part;

std::vector<Part> All(const Player& player);
std::vector<Part> Of(const Player& player, std::uint32_t vehicle);  // what is mounted on it
Part Find(const Player& player, const std::string& id);             // refused when it isn't theirs

Part AddNew(const Player& player, const StdEquip& row);  // of the first rank, with what it rolls
void Set(const Player& player, const Part& part);
void Remove(const Player& player, const Part& part);
void Unmount(const Player& player, std::uint32_t vehicle);  // they stay in the storage

void FillPlaces(const Player& player, Part& part);  // those that its rank has opened

}  // namespace localserver::AdvancePartStore
