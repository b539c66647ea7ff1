#pragma once

#include "tools/vehiclegen/model.h"

#include <filesystem>

namespace vehiclegen {

// The crew members of data/vehicles/crew/people.txt, by name.
std::map<std::string, Model> ReadCrew(const std::filesystem::path& folder, const PartsLibrary& vehicles);

}  // namespace vehiclegen
