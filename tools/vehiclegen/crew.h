#pragma once

#include "tools/vehiclegen/model.h"

#include <filesystem>

namespace vehiclegen {

// All people of data/vehicles/crew/people.txt, by their name.
std::map<std::string, Model> ReadCrew(const std::filesystem::path& folder, const PartsLibrary& vehicles);

}  // namespace vehiclegen
