#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Asks before an attribute of a good colour is rolled away. From which colour on the player chooses, for as long as the
// game runs.
namespace ColourGuard {

std::string Caption();  // of the button that calls Next
void Next();            // purple, orange, red, purple, …
bool Guards(int colour);

// `text`: with a gap for the colour. `proceed` runs at once when nothing is in danger.
void Ask(bool inDanger, std::string_view text, const VoidFunctionCallback& proceed);

}  // namespace ColourGuard

// Warns that missing materials cost this much gold, unless the player has hidden the warning for today.
void AskForGold(std::int64_t gold, const std::string& work, const VoidFunctionCallback& proceed);
