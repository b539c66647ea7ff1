#pragma once

namespace modelling {
class Output;
}

namespace vehiclegen {

// Flags, and the pictures for the sides of vehicles: GUI/Decal/flag_… and mark_….
void WriteDecals(const modelling::Output& out);

}  // namespace vehiclegen
