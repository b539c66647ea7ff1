// Cheats with guns, shells and what they hit.
#include "tools/attacks/cheats/Cheat.h"

std::vector<Cheat> WeaponCheats() { return {}; }
