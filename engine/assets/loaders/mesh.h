#pragma once

#include "base/Bytes.h"

#include <string_view>

namespace engine {

inline constexpr std::string_view kPackedMesh = ".mesh";

// The mesh of this text (`mesh.cpp` explains the format) in binary form, which loads faster: for generated files.
Bytes PackMesh(std::string_view text);

}  // namespace engine
