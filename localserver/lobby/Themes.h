#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// How the hall of a player's lobby looks: a row of StdTitle.
std::uint32_t ThemeOf(const Player& player);

}  // namespace localserver
