#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <vector>

class VehicleBase;

// Changes by the battle's server of a vehicle or of one of its parts, which may come as messages or within actions.
namespace ServerUpdates {

void Apply(const PROTO_ARENA_LOGIC::TSM_UPDATE_PROP& change);
void Apply(const PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE& change);
void ApplyFlags(VehicleBase& vehicle, const std::vector<PROTO_ARENA_LOGIC::TFlag>& flags);

}  // namespace ServerUpdates
