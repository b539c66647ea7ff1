#pragma once

#include "localserver/lobby/Player.h"
#include "rules/economy/Cards.h"

#include <string_view>

// Cards that players own, for a month or permanently. data/server/cards.tsv has the benefits of each, and charge.tsv,
// under the card's name, the price.
namespace localserver {

bool HasCard(const Player& player, std::string_view name);     // bought, and not expired
Items FirstOfCard(const Lobby& lobby, std::string_view name);  // given at the purchase; none without the card's line
void BeginCard(const Player& player, std::string_view name);   // for the card's seller

}  // namespace localserver
