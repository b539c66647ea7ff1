#pragma once

#include "tools/vehiclegen/model.h"

#include <span>

namespace vehiclegen {

// Adds the nodes of a vehicle that can be derived from its shapes, unless its source defines them: colliders around the
// coarsest shapes, the point that enemies aim at, positions of track marks, dust and fire, and those of flag, mascot
// and marks. `levels`: the same vehicle from fine to coarse.
void AddMissingNodes(std::span<Model> levels);

}  // namespace vehiclegen
