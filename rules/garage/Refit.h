#pragma once

#include "protocol/PROTO_VEHICLE.h"

#include <span>
#include <vector>

// The weapons of a vehicle that becomes another one. What fits there is mounted again. A gun that was made for the old
// vehicle alone becomes the new one's, and keeps its version, steps, skills and forging. What there is no place for has
// no slot: it goes to the storage.
std::vector<PROTO_VEHICLE::stEquip> Refitted(std::span<const PROTO_VEHICLE::stEquip> equips, std::uint32_t vehicle,
                                             int rank);
