#pragma once

#include "tools/modelling/output.h"

namespace roomgen {

// Writes Rooms/Painted, Concrete, Bricks, Sheet (corrugated steel) and Tread (steel floors). They are bright, since the
// surfaces have their own colours.
void WriteTextures(const modelling::Output& out);

}  // namespace roomgen
