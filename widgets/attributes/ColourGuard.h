#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Asks for confirmation before an attribute of a good colour is replaced by a new roll. The player selects the lowest
// protected colour; the selection lasts until the game ends.
namespace ColourGuard {

std::string Caption();  // caption of the button that calls Next
void Next();            // selects the next colour: purple, orange, red, purple, …
bool Guards(int colour);

// `text` has a placeholder for the colour. Without danger `proceed` runs immediately.
void Ask(bool inDanger, std::string_view text, const VoidFunctionCallback& proceed);

}  // namespace ColourGuard

// Warns that missing materials cost this much gold, unless the player has hidden the warning for today.
void AskForGold(std::int64_t gold, const std::string& work, const VoidFunctionCallback& proceed);
