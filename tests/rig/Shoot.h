#pragma once

#include <string>

// Saves a screenshot of the running game as PNG. The only function of the rigs that needs a graphics driver.
void Shoot(const std::string& file);
