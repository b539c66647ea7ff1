#pragma once

namespace modelling {
class Output;
}

namespace vehiclegen {

// Writes the flags and side marks of vehicles: GUI/Decal/flag_… and mark_….
void WriteDecals(const modelling::Output& out);

}  // namespace vehiclegen
