#pragma once

#include <cstdint>
#include <string>

// "Another one brings 6000 silver", if the player already owns what the item turns into; otherwise empty.
std::string SecondOneBrings(std::uint32_t item);
