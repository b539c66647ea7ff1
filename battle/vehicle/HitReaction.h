#pragma once

#include "base/Tracked.h"

#include <cstdint>

class VehicleBase;

// The server has confirmed a hit: the vehicle remembers the enemy, and its camera shakes. The strength depends on the
// weapon (a row of StdEquip); the server can add to it, in hundred-thousandths of a metre.
void OnBeHitted(VehicleBase& vehicle, const Ref<VehicleBase>& Hitter, std::int64_t HitterEquipID,
                std::uint32_t ServerAddShakeValue);
