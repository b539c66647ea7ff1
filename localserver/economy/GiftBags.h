#pragma once

#include "tables/enums.h"

namespace localserver {

class Player;

// Whether a gift bag that the player is offered opens this function to them, whatever their rank (GiftBagFeature.cpp).
bool BagUnlocks(const Player& player, FunctionType function);

}  // namespace localserver
