#pragma once

#include "protocol/PROTO_VEHICLE.h"

#include <vector>

class AVehicle;

// The requests, slot by slot, that put the best weapons of the storage on a vehicle, or the weakest ones, so that
// another vehicle can use the good ones. Empty if there is nothing to change.
enum class SwapAll { ForTheBest, ForTheWeakest };
std::vector<PROTO_VEHICLE::TCM_REPLACE_EQUIP> SwapsOf(const AVehicle& vehicle, SwapAll way);
