#pragma once

#include "tools/roomgen/lamps.h"

namespace roomgen {

// A lit room as a ball in it mirrors it, seen from above. `turn`: how the scene turns the room, degrees around y. The
// colours are packed as in the surfaces; alpha is 0.
engine::Texture Mirrored(std::span<const Surface> room, engine::Vec3 at, float turn);

}  // namespace roomgen
