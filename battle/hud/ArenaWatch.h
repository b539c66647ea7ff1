#pragma once

#include "base/Tracked.h"

#include <vector>

class VehicleBase;

// Watching other vehicles, for spectators and for players who are destroyed and don't respawn.
namespace ArenaWatch {

bool IsWatching();
std::vector<Ref<VehicleBase>> Watchable();    // by id, including wrecks; for some spectators then also the other side
void Watch(const Ref<VehicleBase>& vehicle);  // watches this vehicle; ignored if it is destroyed
void Step(int way);                           // to the next living vehicle; -1: to the previous one

}  // namespace ArenaWatch
