#pragma once

#include "base/Tracked.h"

#include <vector>

class VehicleBase;

// Whom the player watches while no vehicle of their own fights: as a guest, or because they are destroyed and don't
// return.
namespace ArenaWatch {

bool Watches();
std::vector<Ref<VehicleBase>> Watchable();   // by id, the dead too: their own side, and for some spectators both
void Look(const Ref<VehicleBase>& vehicle);  // through this one from now on; nothing for the dead
void Step(int way);                          // to the next living one, or with -1 the one before

}  // namespace ArenaWatch
