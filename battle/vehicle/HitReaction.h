#pragma once

#include "base/Tracked.h"

#include <cstdint>

class VehicleBase;

// The server has counted a hit: the vehicle remembers the enemy, and who looks through it feels the blow. By which
// weapon (a row of StdEquip) decides how hard; the server may add to that, in hundred-thousandths of a metre.
void OnBeHitted(VehicleBase& vehicle, const Ref<VehicleBase>& Hitter, std::int64_t HitterEquipID,
                std::uint32_t ServerAddShakeValue);
