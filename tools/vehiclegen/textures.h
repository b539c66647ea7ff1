#pragma once

namespace modelling {
class Output;
}

namespace vehiclegen {

// What all vehicles share: their skin, tracks, paints, damage, and what mirrors in them.
void WriteVehicleTextures(const modelling::Output& out);

}  // namespace vehiclegen
