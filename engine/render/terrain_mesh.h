#pragma once

#include "engine/terrain.h"

namespace engine {

// A square piece of the ground in the terrain's own space: `cells` squares along each edge from the height at (x, z),
// of which it takes every `step`th height. A skirt of the given depth hides the gaps to coarser neighbours.
std::shared_ptr<Mesh> TerrainMesh(const TerrainData& data, int x, int z, int cells, int step, float skirt);

// The largest difference, in metres, between such a piece and the full ground.
float TerrainError(const TerrainData& data, int x, int z, int cells, int step);

}  // namespace engine
