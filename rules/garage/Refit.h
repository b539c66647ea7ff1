#pragma once

#include "protocol/PROTO_VEHICLE.h"

#include <span>
#include <vector>

// The weapons of a vehicle that is converted to another one. Those that fit are mounted again. A gun that was made for
// the old vehicle alone becomes the new one's, and keeps its version, steps, skills and forging. Others have no slot:
// they go to the storage.
std::vector<PROTO_VEHICLE::stEquip> Refitted(std::span<const PROTO_VEHICLE::stEquip> equips, std::uint32_t vehicle,
                                             int rank);
