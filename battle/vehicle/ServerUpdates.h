#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <functional>
#include <vector>

class VehicleBase;

// Changes by the battle's server of a vehicle or of one of its parts, which may come as messages or within actions.
namespace ServerUpdates {

void Apply(const PROTO_ARENA_LOGIC::TSM_UPDATE_PROP& change);
void Apply(const PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE& change);
void ApplyFlags(VehicleBase& vehicle, const std::vector<PROTO_ARENA_LOGIC::TFlag>& flags);

// A vehicle is set up from its record once its models are loaded. What happens to it earlier is newer than the record,
// so it must follow: if the vehicle is still loading, the result is true, and `again` is called after the set-up.
//
//   if (ServerUpdates::Waits(*vehicle, [record] { ReceivePlayerDie(record); })) return;
bool Waits(VehicleBase& vehicle, std::function<void()> again);
void OnSetUp(const VehicleBase& vehicle);

}  // namespace ServerUpdates
