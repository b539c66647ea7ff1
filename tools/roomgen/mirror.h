#pragma once

#include "tools/roomgen/lamps.h"

namespace roomgen {

// A reflection map: the lit room as a sphere at `at` reflects it, seen from above. `turn`: the room's rotation in the
// scene, degrees around y. The colours are packed as in the surfaces; alpha is 0.
engine::Texture Mirrored(std::span<const Surface> room, engine::Vec3 at, float turn);

}  // namespace roomgen
