#pragma once

#include <string_view>

// A sound of the display itself, independent of the camera.
void PlayHudSound(std::string_view name, float volume = 1);
