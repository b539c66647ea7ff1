#pragma once

#include <cstdint>

// The medals that friends give each other: items with ids in a row.
inline constexpr std::uint32_t kFirstMedal = 3001, kMedalKinds = 7;
