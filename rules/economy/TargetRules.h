#pragma once

#include "rules/economy/Prices.h"
#include "tables/constants.h"

#include <algorithm>
#include <cstdint>

// Rules of the shooting targets. Their rewards are in data/server/draws.tsv.
namespace TargetRules {

inline std::int32_t FuelPerShot() { return Constant(OtherRow::TargetFuel); }
// Then new targets come.
inline std::int32_t ShotsPerBoard() { return std::max(Constant(OtherRow::TargetShotsPerBoard), 1); }
inline std::int32_t ShotsAtOnce() { return Constant(OtherRow::TargetShotsAtOnce); }
inline std::int32_t LogLines() { return Constant(OtherRow::TargetLogLines); }

inline constexpr int kTargets = 12;
// Boards hit by each shot; the last number repeats.
inline constexpr int kHits[] = {1, 1, 2, 1, 3};
inline constexpr int kShotsADay = 10;        // one comes with each battle
inline constexpr ItemCount kExtra{1001, 2};  // what each shot also brings

}  // namespace TargetRules
