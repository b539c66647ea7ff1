#pragma once

namespace localserver {

class Player;

// Sends the factories that the player's rank has unlocked (FactoryFeature.cpp).
void TellFactories(const Player& player);

}  // namespace localserver
