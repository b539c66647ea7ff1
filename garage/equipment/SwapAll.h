#pragma once

#include "protocol/PROTO_VEHICLE.h"

#include <vector>

class AVehicle;

// What to ask the server for, slot by slot, so that a vehicle carries the best weapons of the storage, or leaves its
// good ones to another vehicle and takes the weakest. Nothing: it does so already.
enum class SwapAll { ForTheBest, ForTheWeakest };
std::vector<PROTO_VEHICLE::TCM_REPLACE_EQUIP> SwapsOf(const AVehicle& vehicle, SwapAll way);
