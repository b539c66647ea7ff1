#pragma once

#include "tools/vehiclegen/model.h"

#include <span>

namespace vehiclegen {

// Adds the nodes of a vehicle that follow from its shapes, unless its source has them: colliders around the shapes that
// are seen from farthest away, what enemies aim at, where tracks leave marks and dust, where it burns, and the places
// of flag, mascot and pictures. `levels`: the same vehicle from fine to coarse.
void AddMissingNodes(std::span<Model> levels);

}  // namespace vehiclegen
