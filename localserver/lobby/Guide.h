#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// A new player who is still led through the lobby. Nothing may come between.
bool IsLed(const Player& player);

}  // namespace localserver
