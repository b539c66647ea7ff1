#pragma once

namespace localserver {

class Player;

// Sends all funds: which of them can be bought depends on the player's rank and VIP level (FundFeature.cpp).
void SendFunds(const Player& player);

}  // namespace localserver
