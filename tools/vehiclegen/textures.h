#pragma once

namespace modelling {
class Output;
}

namespace vehiclegen {

// Writes the textures that all vehicles share: skin, tracks, paints, damage and reflections.
void WriteVehicleTextures(const modelling::Output& out);

}  // namespace vehiclegen
