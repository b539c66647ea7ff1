#pragma once

#include <cstdint>

// The item that is needed to change one's name.
inline constexpr std::uint32_t kRenameCard = 1009;
