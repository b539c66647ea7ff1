#pragma once

#include "localserver/battle/BattlePlan.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <vector>

namespace localserver {

// The path of a vehicle that the server drives: turns and straight sections, each with its time. All clients follow it,
// and the server finds the vehicle at the same place.
struct VehiclePath {
  struct State {
    Place place;
    float speed = 0;  // metres a second
  };

  int begins = 0;  // game frame
  State start;
  std::vector<PROTO_FRAME_SyncAction::SPathMoveOpData> ops{};  // none: the vehicle stands

  State At(int frame) const;  // when this frame begins
  State End() const;
  bool IsOver(int frame) const;
};

// It turns on the spot and drives straight, from one bend to the next. If it drives already, it brakes first, unless it
// only has to turn a little. `ways`: around obstacles; null: it flies, or there are none. The path ends near a goal
// that can't be reached.
VehiclePath PathTo(const Place& goal, const VehicleInfo& vehicle, const VehiclePath::State& from, int begins,
                   const WayGrid* ways);
VehiclePath PathToStop(const VehicleInfo& vehicle, const VehiclePath::State& from, int begins);

}  // namespace localserver
