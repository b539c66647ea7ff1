#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// A new player who is still in the lobby's guide. Nothing may interrupt it.
bool IsInGuide(const Player& player);

}  // namespace localserver
