#pragma once

#include <string_view>

// A sound of the display itself, which is heard the same wherever the player looks.
void PlayHudSound(std::string_view name, float volume = 1);
