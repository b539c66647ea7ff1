#pragma once

namespace localserver {

class Player;

// Tells a player of the factories that their rank has opened (FactoryFeature.cpp).
void TellFactories(const Player& player);

}  // namespace localserver
