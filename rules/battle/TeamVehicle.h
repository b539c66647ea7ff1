#pragma once

#include <tuple>

// What the others in a room see of a member's vehicle, in both records that have it (PROTO_TEAM): all that a change of
// the vehicle changes. `TeamVehicle(member) = TeamVehicle(message)` copies it.
template <class Record> auto TeamVehicle(Record& record) {
  return std::tie(record.VehicleID, record.VehicleRank, record.VehicleScore);
}
