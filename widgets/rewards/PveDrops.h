#pragma once

#include "widgets/items/PublicItemScrollViewControl.h"

#include <string_view>

// The finds that a row of StdPveMode names, as "1000|6,1001|0": items and their counts, 0 for as many as it may be.
// Items that the tables don't have are left out.
std::vector<PublicItemData> PveDrops(std::string_view text);

struct StdPveMode;
enum class PveVictory { First, Each };
std::vector<PublicItemData> PveDrops(const StdPveMode& mode, int difficulty, PveVictory victory);
