#pragma once

#include "tools/modelling/output.h"

namespace roomgen {

// Rooms/Painted, Concrete, Bricks, Sheet (corrugated steel), Tread (steel to walk on). Bright: surfaces have colours.
void WriteTextures(const modelling::Output& out);

}  // namespace roomgen
