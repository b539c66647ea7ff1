#pragma once

#include <string>

// Writes what a player would see in the running game, as PNG. The only call of the rigs that needs a display's driver.
void Shoot(const std::string& file);
