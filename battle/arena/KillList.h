#pragma once

#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/vehicle/VehicleBase.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

#include <string>

// Whether a battle tells who has destroyed whom. Races and the tower don't.
inline bool ListsKills() { return !GameArenaManager::IsPveRaceMode() && !GameArenaManager::IsPataBattleMode(); }

// In missions, enemies and what players protect are named by their role (ServerVehicles.cpp): "Enemy" doesn't say
// which.
inline std::string NameInKills(const VehicleBase& vehicle) {
  const bool role = GameArenaManager::IsPveBattleMode() &&
                    (!vehicle.IsTeam() || vehicle.GetVehicleID() == SpecialBattle::Ins().target);
  const StdVehicle* row = role ? vehicle.Data().StdVehicle() : nullptr;
  return row ? LParsed(row->name) : vehicle.Name;
}
