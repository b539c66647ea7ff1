#pragma once

#include "base/Bytes.h"

#include <string_view>

namespace engine {

inline constexpr std::string_view kPackedMesh = ".mesh";

// The same mesh as from this text (`mesh.cpp` tells its form), without the work of reading it: for files that
// programs make.
Bytes PackMesh(std::string_view text);

}  // namespace engine
