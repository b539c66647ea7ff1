#pragma once

#include "base/Callback.h"
#include "rules/economy/Prices.h"

#include <optional>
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

// Warns if the price contains gold for missing materials, unless the player has hidden the warning for today.
void AskForGold(const std::optional<Items>& price, const std::string& work, const VoidFunctionCallback& proceed);

// Warns that ten results for this item are lost, of which the player hasn't chosen one yet. Empty: there are none.
void AskAboutResults(const std::string& item, const VoidFunctionCallback& proceed);
