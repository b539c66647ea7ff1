#pragma once

namespace localserver {

class Player;

// Sends the factories that the player's rank has unlocked (FactoryFeature.cpp).
void SendFactories(const Player& player);

}  // namespace localserver
