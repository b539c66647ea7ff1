#pragma once

#include <cstdint>

// The item that a change of one's name takes.
inline constexpr std::uint32_t kRenameCard = 1009;
